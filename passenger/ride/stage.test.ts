import { moneyUsd, moneyVes } from './money';
import { finiteLatLng, regionFor, regionForPoints, safeMapRegion, shortAddress } from './places';
import { isCompletedRide, isLiveRideRequest, type LooseRide, stageForRide } from './stage';

const NOW = Date.parse('2026-12-24T12:00:00Z');
const at = (seconds: number) => new Date(NOW + seconds * 1000).toISOString();

test.each<[LooseRide, string, boolean]>([
  [{ status: 'MATCHED', ridePhase: 'driver_near' }, 'DRIVER_NEAR', true],
  [{ status: 'PICKED_UP' }, 'IN_PROGRESS', true],
  [{ status: 'PICKED_UP', ridePhase: 'NEAR_DESTINATION' }, 'NEAR_DESTINATION', true],
  [{ status: 'completed' }, 'READY', false],
  [{ status: 'IN_PROGRESS' }, 'READY', true],
  [{ status: 'SEARCHING', expiresAt: at(-1) }, 'SEARCHING', false],
  [{ status: 'SEARCHING' }, 'SEARCHING', true],
  [{ status: 'MATCHED', ridePhase: 'CANCELLED' }, 'MATCHED', false],
  [{ status: 'COMPLETED', ridePhase: 'IN_PROGRESS' }, 'COMPLETED', false],
])('the ride %j has the stage %s and is live: %s', (ride, stage, isLive) => {
  expect(stageForRide({ id: '1', ...ride })).toBe(stage);
  expect(isLiveRideRequest({ id: '1', ...ride }, NOW)).toBe(isLive);
  expect(isLiveRideRequest(ride, NOW)).toBe(false);
  expect(isCompletedRide({ id: '1', ...ride })).toBe(stage === 'COMPLETED');
});

test('missing and invalid values never become places or amounts', () => {
  expect(finiteLatLng(null, null)).toBeNull();
  expect(finiteLatLng('10.5', -63.2)).toEqual({ latitude: 10.5, longitude: -63.2 });
  expect(finiteLatLng(95, 10)).toBeNull();
  expect(safeMapRegion({ ...regionFor(null), latitudeDelta: 5, longitudeDelta: 0 })).toMatchObject({
    latitudeDelta: 1,
    longitudeDelta: 0.045,
  });
  const [here, there] = [finiteLatLng(9.5, -63), finiteLatLng(10, -63)];
  expect(regionFor(here, there)).toMatchObject({ latitudeDelta: 0.25, longitudeDelta: 0.025 });
  expect(regionForPoints([here, null], null).latitudeDelta).toBe(0.012);
  expect([moneyUsd('3'), moneyUsd(null), moneyVes(1234567.891), moneyVes(undefined)]).toEqual([
    '$3.00',
    '—',
    'Bs 1.234.567,89',
    'Bs —',
  ]);
  expect(shortAddress('', 'Tu ubicación actual')).toBe('Tu ubicación actual');
});
