import { Type } from '@sinclair/typebox';

import { Word } from '../http/schemas';
import type { Api } from '../http/server';
import { notNow } from '../refusal';
import type { Browsers } from './browsers';

const Subscription = Type.Object({
  endpoint: Type.String({ pattern: '^https://[!-~]+$', maxLength: 2000 }),
  keys: Type.Object({
    p256dh: Type.String({ pattern: '^[\\w-]{87}=?$' }),
    auth: Type.String({ pattern: '^[\\w-]{22}={0,2}$' }),
  }),
  accountId: Type.Optional(Type.Union([Word, Type.Null()])),
});

export function webPushCalls(api: Api, browsers: Browsers): void {
  api.get('/web-push/key', async ({ account }) => ({
    publicKey: browsers.publicKey,
    accountId: account.id,
  }));

  const subscription = { schema: { body: Subscription } };
  api.post('/web-push/subscription', subscription, async ({ account, sessionId, body }) => {
    if (body.accountId && body.accountId !== account.id) {
      throw notNow('La cuenta cambió. Inténtalo nuevamente.');
    }
    browsers.subscribe({ accountId: account.id, sessionId }, body);
    return {};
  });

  api.delete('/web-push/subscription', subscription, async ({ account, body }) => {
    browsers.unsubscribe(account.id, body);
    return {};
  });
}
