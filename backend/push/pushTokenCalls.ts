import { Type } from '@sinclair/typebox';

import type { Api } from '../http/server';
import type { Phones } from './phones';

const TokenBody = Type.Object({ token: Type.String({ pattern: '^[!-~]{20,500}$' }) });

const withToken = { schema: { body: TokenBody } };

export function pushTokenCalls(api: Api, phones: Phones): void {
  api.post('/client/push-token', withToken, async ({ account, sessionId, body }) => {
    phones.register({ ...body, mode: 'passenger', accountId: account.id, sessionId });
    return {};
  });

  api.delete('/client/push-token', withToken, async ({ account, body }) => {
    phones.forget({ ...body, mode: 'passenger', accountId: account.id });
    return {};
  });
}

export function driverPushTokenCalls(api: Api, phones: Phones): void {
  api.post('/driver/push-token', withToken, async ({ account, sessionId, body }) => {
    phones.register({ ...body, mode: 'driver', accountId: account.id, sessionId });
    return {};
  });
}
