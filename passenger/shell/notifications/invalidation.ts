/*
 * Decides from a notification's type and category which cached answers are outdated, and has the
 * query cache fetch them again. The list of notifications is always among them; a table of
 * patterns adds the rest.
 */
import type { QueryClient, QueryKey } from '@tanstack/react-query';

import { passengerKeys } from '@/core/data/keys';
import type { PushNotificationData } from '@/core/push/pushTargets';

/**
 * The patterns match anywhere in upper-case text, and each matching rule adds its keys. A type
 * such as RIDE_ROUTE meets two rules, so `home` is listed twice.
 */
const RULES: { type?: RegExp; category?: RegExp; keys: QueryKey[] }[] = [
  {
    type: /RECHARGE|WALLET|FINANCING|FARE|PAYMENT|REFUND/,
    category: /RECHARGES|SHARED_RIDE_PAYMENT|SHARED_RIDE_REFUND/,
    keys: [passengerKeys.accessWallet, passengerKeys.transactions],
  },
  {
    type: /RIDE/,
    category: /RIDE/,
    keys: [
      passengerKeys.activeRide,
      passengerKeys.completedTrips,
      passengerKeys.scheduledRides,
      passengerKeys.home,
    ],
  },
  {
    type: /ROUTE|UNIT|PROXIMITY/,
    keys: [passengerKeys.home, passengerKeys.tracking, passengerKeys.proximityAlerts],
  },
  { type: /SUPPORT/, keys: [passengerKeys.supportTickets, passengerKeys.supportTicket] },
];

/** The keys of the answers that a notification makes outdated. */
export function staleKeys(data: PushNotificationData): QueryKey[] {
  // A missing type becomes an empty string, which none of the patterns matches.
  const type = String(data.type ?? '').toUpperCase();
  // `||` also passes over an empty `notificationCategory` and goes on to `category`.
  const category = String(data.notificationCategory || data.category || '').toUpperCase();
  const concerned = RULES.filter((rule) => rule.type?.test(type) || rule.category?.test(category));
  return [passengerKeys.notifications, ...concerned.flatMap(({ keys }) => keys)];
}

/**
 * Doesn't wait for the new answers. A key also covers longer keys that begin with it, as the query
 * library matches by prefix.
 */
export function invalidateFromNotification(cache: QueryClient, data: PushNotificationData): void {
  for (const queryKey of staleKeys(data)) void cache.invalidateQueries({ queryKey });
}
