import { isPassengerAwaitingPickup } from './awaitingPickup';

test.each([
  ['MATCHED', 'MATCHED', true],
  ['matched', undefined, true],
  ['SEARCHING', 'DRIVER_NEAR', true],
  ['SEARCHING', 'SEARCHING', false],
  ['DRIVER_EN_ROUTE', undefined, true],
  ['SEARCHING', 'DRIVER_EN_ROUTE', false],
  ['MATCHED', 'BOARDING_SUGGESTED', true],
  ['MATCHED', 'IN_PROGRESS', false],
  ['PICKED_UP', 'DRIVER_ARRIVED', false],
  ['MATCHED', 'CANCELLED', false],
  ['EXPIRED', 'MATCHED', false],
])(
  'with the status %s and the phase %s, a ride awaits its pickup: %s',
  (status, ridePhase, isAwaited) => {
    expect(isPassengerAwaitingPickup({ id: 'viaje-1', status, ridePhase })).toBe(isAwaited);
  },
);

test('without a ride, no pickup is awaited', () => {
  expect(isPassengerAwaitingPickup(null)).toBe(false);
  expect(isPassengerAwaitingPickup({ id: '', status: 'MATCHED' })).toBe(false);
});
