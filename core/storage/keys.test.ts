/*
 * Pins three ways an account id becomes part of a key: replaced characters, hexadecimal code
 * points, trimmed blanks.
 */
import { autopilotKey, lastRidePaymentKey, tourKey } from './keys';

test.each([
  [tourKey('a:b'), 'kelto_passenger_tour_v4_a_b'],
  [lastRidePaymentKey('a:b'), 'kelto.lastRidePayment.61-3a-62'],
  [autopilotKey('  '), 'kelto:driver:autopilot:default'],
])('a key made from an account id: %s', (key, expected) => {
  expect(key).toBe(expected);
});
