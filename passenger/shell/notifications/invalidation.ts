import type { QueryClient } from '@tanstack/react-query';

import type { PushNotificationData } from '@/core/push/pushTargets';

const RULES: { type?: RegExp; category?: RegExp; keys: string[][] }[] = [
  {
    type: /RECHARGE|WALLET|FINANCING|FARE|PAYMENT|REFUND/,
    category: /RECHARGES|SHARED_RIDE_PAYMENT|SHARED_RIDE_REFUND/,
    keys: [['access-wallet'], ['transactions']],
  },
  {
    type: /RIDE/,
    category: /RIDE/,
    keys: [['shared-ride', 'active'], ['completed-trips'], ['home']],
  },
  { type: /ROUTE|UNIT|PROXIMITY/, keys: [['home'], ['tracking'], ['proximity-alerts']] },
  { type: /SUPPORT/, keys: [['support-tickets'], ['support-ticket']] },
];

/** The answers that a notification makes old. */
export function staleKeys(data: PushNotificationData): string[][] {
  const type = String(data.type ?? '').toUpperCase();
  const category = String(data.notificationCategory || data.category || '').toUpperCase();
  const concerned = RULES.filter((rule) => rule.type?.test(type) || rule.category?.test(category));
  return [['notifications'], ...concerned.flatMap(({ keys }) => keys)];
}

export function invalidateFromNotification(cache: QueryClient, data: PushNotificationData): void {
  for (const queryKey of staleKeys(data)) void cache.invalidateQueries({ queryKey });
}
