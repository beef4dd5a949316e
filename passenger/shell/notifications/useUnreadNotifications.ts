/*
 * Reads the passenger's notifications, counts the unread ones and works out where a row leads. The
 * count is derived from the cached list on each drawing, so it changes as soon as the list is
 * fetched again.
 */
import { useQuery } from '@tanstack/react-query';

import { api } from '@/core/api/passengerApi';
import { passengerKeys } from '@/core/data/keys';
import { resolvePassengerNotificationPath } from '@/core/push/pushTargets';

import { objectRows } from '../rows';

export interface PassengerNotification {
  id: string;
  title?: string;
  message?: string;
  body?: string;
  category?: string;
  type?: string;
  /** Empty while unread. */
  readAt?: string | null;
  createdAt?: string;
  actionPath?: string;
  data?: Record<string, unknown> | null;
}

export function useUnreadNotifications() {
  // A component mounted within 10 seconds of an answer reuses it; while in use, the list is asked
  // for every 30 seconds.
  const query = useQuery({
    queryKey: passengerKeys.notifications,
    queryFn: () => api<PassengerNotification[] | null>('/client/notifications'),
    staleTime: 10_000,
    refetchInterval: 30_000,
  });
  const rows = objectRows<PassengerNotification>(query.data);
  // Null, missing and empty `readAt` all count as unread.
  return { ...query, unreadCount: rows.filter(({ readAt }) => !readAt).length };
}

/** Where a row of the notification centre leads. */
export function notificationTarget({ data, ...row }: PassengerNotification): string {
  // The inner data wins for type and category, but the row wins for the path: with `/a` on the row
  // and `/b` in the data, `/a` is used. `||` lets an empty text fall through to the other source.
  return resolvePassengerNotificationPath({
    ...data,
    type: data?.type || row.type,
    notificationCategory: data?.notificationCategory || row.category,
    actionPath: row.actionPath || data?.actionPath,
  });
}

export { resolvePassengerNotificationPath as resolveNotificationPath };
