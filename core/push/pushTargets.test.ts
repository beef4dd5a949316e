/*
 * Feeds notification data to the functions in `pushTargets` and compares the address that comes
 * out. The first table covers addresses taken from the data, the second the passenger's screen
 * when kind and category may have to decide, and the last one the choice between driver and
 * passenger mode, which comes before any screen. One test also looks on disk for the screen behind
 * each kind in `PASSENGER_SCREENS`, so it needs the folder that holds `screens` as the working
 * directory.
 */
import { existsSync } from 'node:fs';

import {
  type AppMode,
  normalizePassengerActionPath,
  PASSENGER_SCREENS,
  type PushNotificationData,
  resolveKeltoPushTarget,
  resolvePassengerNotificationPath,
} from './pushTargets';

const TABS = '/passenger/(tabs)';

// The last two `/qr/` rows mark the limit of 320 characters: 4 for `/qr/` plus 316 pass, one more
// is refused. `/constructor` gives null because the short addresses are in a Map, which has no
// inherited names. The object in the last row would turn into a good address as a string, but only
// real strings are accepted.
test.each([
  ['/passenger/(tabs)/index', TABS],
  ['/passenger/(tabs)/index?from=push', `${TABS}?from=push`],
  ['/(tabs)/profile/index', `${TABS}/profile`],
  ['/passenger/(tabs)/routes/r-1', `${TABS}/routes/r-1`],
  ['/wallet/card?tab=movements', `${TABS}/profile/wallet?tab=movements`],
  ['/stops/s-1', `${TABS}/activity`],
  ['/shared?pay=1', `${TABS}/routes?pay=1`],
  [' /profile/support/t-1 ', `${TABS}/profile/support/t-1`],
  ['/tracking?routeId=r&unitId=u', `${TABS}/tracking?routeId=r&unitId=u`],
  ['/routes?a=1?b=2', `${TABS}/routes?a=1`],
  ['/routes?', `${TABS}/routes`],
  // No screens that a passenger's notification may open
  ['/walletx', null],
  ['/home', null],
  ['/constructor', null],
  ['/passenger/login', null],
  ['/passenger/(tabs)/routesx', null],
  // Not safe
  ['routes', null],
  ['//evil.example/routes', null],
  ['https://evil.example/routes', null],
  ['/passenger/(tabs)/../../home', null],
  ['/profile/./wallet', null],
  ['/profile\\wallet', null],
  ['/profile\twallet', null],
  ['/profile#wallet', null],
  ['/profile/a%2Fb', null],
  ['/profile/support/%2e%2E', null],
  ['/profile/support/%252e%252e%252fme', null],
  [`/qr/${'x'.repeat(317)}`, null],
  [`/qr/${'x'.repeat(316)}`, `${TABS}/qr/${'x'.repeat(316)}`],
  [undefined, null],
  [{ toString: (): string => '/routes' }, null],
])('the action path %j opens %s', (value, path) => {
  expect(normalizePassengerActionPath(value)).toBe(path);
});

// An address wins over the kind: `fare_charge` alone would open `/qr`. An unsafe one is dropped,
// and the kind decides again. The order of the checks matters, too: `PAYMENT` with a refund
// category reaches the refund check before the one for payments, and `FARE_CHARGE_PAID` fails the
// check for a charge at the end of the name, so it falls through to `/activity`.
test.each<[PushNotificationData, string]>([
  [{ type: 'fare_charge', actionPath: '/wallet' }, '/profile/wallet'],
  [{ type: 'PAYMENT', category: 'SHARED_RIDE_REFUND' }, '/profile/wallet?tab=movements'],
  [{ type: 'RIDE_MATCHED', actionPath: '/profile/../home' }, '/routes?view=live'],
  [{ type: 'FARE_CHARGE' }, '/qr'],
  [{ type: 'FARE_CHARGE_PAID' }, '/activity'],
  [{ type: 'RIDE_PAYMENT_PENDING' }, '/qr'],
  [{ type: 'RECHARGE_PAID' }, '/profile/wallet'],
  [{ category: 'PAYMENTS' }, '/activity'],
  [{ notificationCategory: 'SUPPORT', category: 'PAYMENTS' }, '/profile/support'],
  [{ type: 'REFERRAL_QUALIFIED' }, '/routes'],
  // For passengers, only `type` tells the kind of a notification.
  [{ event: 'FARE_CHARGE' }, '/profile/notifications'],
  [{}, '/profile/notifications'],
])('%j leads the passenger to %s', (data, path) => {
  expect(resolvePassengerNotificationPath(data)).toBe(TABS + path);
});

test.each(Object.keys(PASSENGER_SCREENS))('the screen that %s opens exists', (type) => {
  // Files have no query, so `/routes?view=live` is looked up as `/routes`.
  const [path] = resolvePassengerNotificationPath({ type }).split('?');
  const places = [`screens${path}.tsx`, `screens${path}/index.tsx`];
  // Exactly one: none means a dead address, and two would claim the same address.
  expect(places.filter((place) => existsSync(place))).toHaveLength(1);
});

const operation = (unitId: string, zoneName = '') => ({
  pathname: '/operation',
  params: { unitId, zoneName },
});
const home = { pathname: '/home' };

// The unit comes from the data and not from the address, so `unitId=u-9` loses to `u-1`. An id
// with a space or with 101 characters is invalid and leads home. `event` helps to choose the mode
// but not the passenger's screen, which is why `RIDE_MATCHED` as an event ends in the notification
// centre.
test.each<[PushNotificationData, AppMode, object]>([
  [
    { targetMode: 'conductor', unitId: 'u-1', zoneName: 'é'.repeat(150) },
    'passenger',
    operation('u-1', 'é'.repeat(100)),
  ],
  [{ targetMode: 'DRIVER', driverUnitId: ' u_2 ' }, 'driver', operation('u_2')],
  [{ targetMode: 'DRIVER', unitId: 'u 1' }, 'driver', home],
  [{ targetMode: 'DRIVER', unitId: 'u'.repeat(101) }, 'driver', home],
  [{ targetMode: 'DRIVER', type: 'GPS_WEAK' }, 'driver', home],
  [{ actionPath: '/home', unitId: 'u-1' }, 'passenger', home],
  [{ actionPath: '/operation?unitId=u-9', unitId: 'u-1' }, 'passenger', operation('u-1')],
  [{ event: 'KELTO_CANDIDATE', unitId: 'u-1' }, 'passenger', operation('u-1')],
  // A role or an address decides before the kind of the notification does.
  [
    { role: 'CLIENT', type: 'DRIVER_OFFER' },
    'driver',
    { pathname: `${TABS}/profile/notifications` },
  ],
  [{ actionPath: '/tracking', type: 'CANDIDATE' }, 'driver', { pathname: `${TABS}/tracking` }],
  [{ event: 'RIDE_MATCHED' }, 'driver', { pathname: `${TABS}/profile/notifications` }],
  [{ category: 'WALLET' }, 'driver', { pathname: `${TABS}/profile/notifications` }],
  [{}, 'driver', home],
  [{}, 'passenger', { pathname: `${TABS}/profile/notifications` }],
])('%j, tapped in the %s mode, opens %j', (data, mode, target) => {
  // `toMatchObject` lets the rows leave out `mode`, which each target also carries.
  expect(resolveKeltoPushTarget(data, mode, true, true)).toMatchObject(target);
});

// The data names the mode in both cases, so the resolver doesn't fall back to the mode that the
// account does have.
test('nothing opens for an account that lacks the mode', () => {
  expect(resolveKeltoPushTarget({ targetMode: 'DRIVER' }, 'passenger', false, true)).toBeNull();
  expect(resolveKeltoPushTarget({ type: 'REFUND' }, 'driver', true, false)).toBeNull();
});
