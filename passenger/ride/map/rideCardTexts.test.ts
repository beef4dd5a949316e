import type { DirectionsRoute } from '@/domain/directions';
import type { RideRequest } from '@/domain/rides';

import { matchedRide } from '../walk/fixtures';
import { dropoffRow, meetingGuide, pickupHead, tripHead } from './rideCardTexts';

const told = (ride: Partial<RideRequest>, more: object = {}) => ({
  ride: matchedRide(500, 0, ride),
  eta: null,
  walk: { meetingPointLabel: '' },
  tripRoute: null,
  isLive: true,
  ...more,
});
const eta = { km: 1.24, minutes: 3 };
const way = {
  legs: [{ distance: { value: 900 }, duration: { value: 61 } }],
} as unknown as DirectionsRoute;
const flexible = { quickTarget: { flexibleDropoff: true } as RideRequest['quickTarget'] };

test.each([
  [told({ riderCount: 1 }), 'Calculando llegada · 1 puesto reservado'],
  [told({ partySize: 3 }, { eta }), '3 min · 1.2 km · 3 puestos reservados'],
  [
    told({ riderCount: 4, exclusiveRide: true }, { eta }),
    '3 min · 1.2 km · vehículo reservado para ti',
  ],
])('the card of a vehicle on its way says what is reserved (%#)', (state, text) => {
  expect(pickupHead(state as never).text).toBe(text);
});

test.each([
  [
    told({}, { walk: { meetingPointLabel: 'Plaza', route: way } }),
    'Camina 2 min al punto de encuentro',
    '900 m a pie · Plaza',
  ],
  [told({ pickupSnapDistanceMeters: 41.6 }), 'Dirígete al punto marcado', '≈ 42 m · Av. Bolívar'],
])('the way to the meeting point is described as far as it is known (%#)', (state, title, text) => {
  expect(meetingGuide(state)).toEqual({ title, text });
});

test('the card of a trip says where it ends, or that the passenger chooses the stop', () => {
  const direct = told(
    { arrivalMode: 'DIRECT_DESTINATION', destinationLabel: 'Casa' },
    { tripRoute: way },
  );
  expect(tripHead(direct)).toMatchObject({ title: 'Vas hacia Casa', minutes: 2 });
  expect(dropoffRow(direct)).toMatchObject({
    title: 'Casa',
    text: '0.9 km restantes · ubicación en vivo',
  });
  const onTrack = told({ arrivalMode: 'CORRIDOR', destinationLabel: 'Casa' });
  expect(dropoffRow(onTrack).title).toBe('Bajada cerca de Casa');
  expect(tripHead(told(flexible)).minutes).toBeNull();
  expect(dropoffRow(told(flexible, { isLive: false })).text).toBe(
    'Bajada dentro del trayecto · actualizando ubicación',
  );
});
