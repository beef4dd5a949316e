import { api } from '@/core/api/client';

import { isValidId, type PushNotificationData } from './pushTargets';

/** Nobody waits for this call, but it must end, since a phone sends only five at once. */
const ANSWER_MS = 20_000;

/** Marks the message of a tapped notification as read, if it has one. Ignores failures. */
export async function markNoticeRead(data: PushNotificationData): Promise<void> {
  const id = String(data.notificationId ?? '').trim();
  if (!isValidId(id)) return;
  const path = `/client/notifications/${encodeURIComponent(id)}/read`;
  await api(path, { method: 'PATCH', timeout: ANSWER_MS }, false).catch(() => undefined);
}
