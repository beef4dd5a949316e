import { useQueryClient } from '@tanstack/react-query';
import { type Href, useRouter } from 'expo-router';
import { useState } from 'react';

import { tell } from '@/core/api/tell';
import { passengerKeys } from '@/core/data/keys';
import { objectRows } from '@/core/tools/rows';
import type { Notification } from '@/domain/messages';
import { notificationTarget, useUnreadNotifications } from '@/passenger/kit/useUnreadNotifications';

import { isServiceNotice, matchesFilter, type NotificationFilter } from './notificationRules';

const CENTRE = '/passenger/(tabs)/profile/notifications';

/** Whether a tap opens anything, beyond marking the row as read. */
export const leadsOn = (row: Notification) =>
  isServiceNotice(row) || notificationTarget(row) !== CENTRE;

export function useNotifications() {
  const router = useRouter();
  const query = useUnreadNotifications();
  const [filter, setFilter] = useState<NotificationFilter>('ALL');
  const [unreadOnly, setUnreadOnly] = useState(false);
  const [notice, setNotice] = useState<Notification | null>(null);
  const { markRead, readAll, remove, clearRead } = useNotificationChanges();

  const rows = objectRows<Notification>(query.data);
  const visible = rows.filter((row) => matchesFilter(row, filter) && !(unreadOnly && row.readAt));

  function open(row: Notification) {
    if (!row.readAt) markRead(row.id);
    if (isServiceNotice(row)) setNotice(row);
    else if (leadsOn(row)) router.push(notificationTarget(row) as Href);
  }

  return {
    query,
    rows,
    visible,
    filter,
    setFilter,
    unreadOnly,
    toggleUnreadOnly: () => setUnreadOnly(!unreadOnly),
    notice,
    closeNotice: () => setNotice(null),
    open,
    readAll,
    remove,
    clearRead,
  };
}

/**
 * Changes appear once the list has been loaded again, both here and on the badge. Failures aren't
 * reported, since the next load shows the actual state.
 */
function useNotificationChanges() {
  const cache = useQueryClient();
  const change = (method: 'PATCH' | 'DELETE', path: string) =>
    void tell(`/client/notifications/${path}`, {}, { method }).then(
      () => cache.invalidateQueries({ queryKey: passengerKeys.notifications }),
      () => undefined,
    );
  return {
    markRead: (id: string) => change('PATCH', `${encodeURIComponent(id)}/read`),
    readAll: () => change('PATCH', 'read-all'),
    remove: (id: string) => change('DELETE', encodeURIComponent(id)),
    clearRead: () => change('DELETE', 'read'),
  };
}
