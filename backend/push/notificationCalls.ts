import { Type } from '@sinclair/typebox';

import { Id } from '../http/schemas';
import type { Api } from '../http/server';
import { notFound } from '../refusal';
import { notificationRecord } from './notifications';
import type { Notifications } from './notifications';

const ById = { schema: { params: Type.Object({ id: Id }) } };

export function notificationCalls(api: Api, notifications: Notifications): void {
  api.get('/client/notifications', async ({ account }) =>
    notifications.of(account.id).map(notificationRecord),
  );

  api.patch('/client/notifications/read-all', async ({ account }) => {
    notifications.markRead(account.id, () => true);
    return {};
  });

  api.patch('/client/notifications/:id/read', ById, async ({ account, params }) => {
    const isMeant = ({ id }: { id: string }) => id === params.id;
    if (!notifications.of(account.id).some(isMeant)) throw notFound('Ese aviso ya no existe.');
    notifications.markRead(account.id, isMeant);
    return {};
  });

  api.delete('/client/notifications/read', async ({ account }) => {
    notifications.remove(account.id, ({ readAt }) => readAt !== null);
    return {};
  });

  // A double tap deletes twice, so deleting a notification that no longer exists succeeds.
  api.delete('/client/notifications/:id', ById, async ({ account, params }) => {
    notifications.remove(account.id, ({ id }) => id === params.id);
    return {};
  });
}
