import { quickParams, quickSelection } from '@/passenger/ride/quickParams';

import { NOW, unit } from '../state/fixtures';
import { nearestQuickPoint, quickPath, quickRequestRegion } from './quickPath';

const vehicle = unit('unidad-0042', -500, { code: '', driverName: '', seatsAvailable: 2 });
const origin = { latitude: 9.751, longitude: -63.17 };

const asked = (changes: Partial<Parameters<typeof quickParams>[0]>) =>
  quickParams(
    {
      selection: quickSelection(vehicle),
      comfort: vehicle.comfort,
      mode: 'CORRIDOR',
      origin,
      originLabel: 'Calle Azcúe',
      destination: quickPath(vehicle).at(-1),
      ...changes,
    },
    NOW,
  );

test('the planner receives the vehicle with its journey and direction, and the passenger’s place', () => {
  expect(asked({})).toMatchObject({
    quickUnitId: 'unidad-0042',
    quickJourneyId: 'jornada-unidad-0042',
    quickTargetZoneId: 'zona-juncal',
    quickDriverName: 'Conductor KELTO',
    quickUnitCode: '0042',
    quickFlexible: '1',
    quickNonce: String(NOW),
    originMapLat: '9.751',
    destinationMapLat: '9.75',
    destinationMapLabel: 'Parada a indicar al conductor',
  });
  const ownPlace = { latitude: 9.76, longitude: -63.16 };
  expect(asked({ mode: 'DIRECT', destination: ownPlace })).toMatchObject({
    quickFlexible: '',
    destinationMapLat: '9.76',
    destinationMapLabel: 'Destino elegido en el mapa',
  });
  expect(asked({ mode: 'DIRECT', destination: undefined })).toMatchObject({
    destinationMapLat: '',
    destinationMapLabel: '',
  });
});

test('an alert’s number of seats is used for the vehicle that it found, up to its free seats', () => {
  expect(quickSelection(vehicle).seats).toBe(1);
  expect(quickSelection(vehicle, { unitId: vehicle.id, seats: 3 }).seats).toBe(2);
  expect(quickSelection(vehicle, { unitId: 'another', seats: 3 }).seats).toBe(1);
});

test('the nearest point of the line is where the passenger and the vehicle meet', () => {
  const path = quickPath(vehicle);
  const near = nearestQuickPoint(origin, path);
  expect(near?.meters).toBeCloseTo(111.3, 0);
  expect(near?.point.latitude).toBeCloseTo(9.75, 5);
  expect(nearestQuickPoint({ latitude: 9.75, longitude: -63 }, path)?.point).toEqual(path.at(-1));
  expect(nearestQuickPoint(origin, path.slice(1))).toBeUndefined();
  expect(quickRequestRegion(origin, path).latitudeDelta).toBe(0.009);
});
