/*
 * Checks, for sample notification data, which cached answers become outdated and in which order.
 */
import { staleKeys } from './invalidation';

const RIDE = ['shared-ride/active', 'completed-trips', 'scheduled-rides', 'home'];

// The third row matches two rules at once. The last shows that `notificationCategory` hides
// `category`: OTHER is used, so RIDE isn't seen.
test.each([
  [{}, []],
  [{ type: 'recharge_paid' }, ['access-wallet', 'transactions']],
  [{ category: 'SHARED_RIDE_REFUND' }, ['access-wallet', 'transactions', ...RIDE]],
  [{ type: 'UNIT_APPROACHING' }, ['home', 'tracking', 'proximity-alerts']],
  [{ type: 'SUPPORT' }, ['support-tickets', 'support-ticket']],
  [{ notificationCategory: 'OTHER', category: 'RIDE' }, []],
])('a notification with %j makes these answers outdated: %j', (data, expected) => {
  expect(staleKeys(data).map((key) => key.join('/'))).toEqual(['notifications', ...expected]);
});
