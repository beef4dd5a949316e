import type { FastifyRequest } from 'fastify';

import type { Api } from '../http/server';
import { Refusal } from '../refusal';
import type { Account } from './account';
import type { Accounts } from './accounts';
import type { Presence } from './presence';
import type { Sessions } from './sessions';

declare module 'fastify' {
  interface FastifyContextConfig {
    /** Answers without a token, and ignores one that comes along. */
    public?: boolean;
  }
  interface FastifyRequest {
    /** The signed-in caller. Only calls that are not public have one. */
    account: Account;
    sessionId: string;
  }
}

export const PUBLIC = { config: { public: true } };

interface Parts {
  accounts: Accounts;
  presence: Presence;
  sessions: Sessions;
}

export const SIGNED_OUT = 'Inicia sesión para continuar.';

/** Lets a call through for a good access token only. 401 means the token and nothing else. */
export function guard(api: Api, { accounts, presence, sessions }: Parts): void {
  api.decorateRequest('account');
  api.decorateRequest('sessionId', '');
  api.addHook('onRequest', async (request: FastifyRequest) => {
    if (request.routeOptions.config.public) return;
    const token = request.headers.authorization?.replace(/^Bearer /, '');
    const claims = token ? sessions.verify(token) : undefined;
    const account = claims && accounts.person(claims.accountId);
    if (!account) throw new Refusal(401, SIGNED_OUT);
    request.account = account;
    request.sessionId = claims.sessionId;
    presence.hear(account.id, claims.sessionId);
  });

  // Looks again once the whole call has come: a photo may be on its way for a minute, and its sender signed
  // out or gone meanwhile. Nothing can come between this and the call itself.
  api.addHook('preHandler', (request, _reply, done) => {
    const { account, sessionId, routeOptions } = request;
    const isThere =
      routeOptions.config.public || (accounts.person(account.id) && sessions.isAlive(sessionId));
    done(isThere ? undefined : new Refusal(401, SIGNED_OUT));
  });
}
