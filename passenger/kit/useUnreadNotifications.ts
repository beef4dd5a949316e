import { useQuery } from '@tanstack/react-query';

import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { resolvePassengerNotificationPath } from '@/core/push/pushTargets';
import { objectRows } from '@/core/tools/rows';
import type { Notification } from '@/domain/messages';

/**
 * Keeps asking on every screen while the app is open, since the badge on the app's icon depends on
 * it.
 */
export function useUnreadNotifications() {
  const query = useQuery({
    queryKey: passengerKeys.notifications,
    queryFn: () => read<Notification[] | null>('/client/notifications'),
    staleTime: 10_000,
    refetchInterval: 30_000,
  });
  const rows = objectRows<Notification>(query.data);
  return { ...query, unreadCount: rows.filter(({ readAt }) => !readAt).length };
}

/** The path that a row of the notification centre opens. */
export function notificationTarget({ data, ...row }: Notification): string {
  return resolvePassengerNotificationPath({
    ...data,
    type: data?.type || row.type,
    notificationCategory: data?.notificationCategory || row.category,
    actionPath: row.actionPath || data?.actionPath,
  });
}

export { resolvePassengerNotificationPath as resolveNotificationPath };
