import type { FastifyRequest } from 'fastify';

import type { Api } from '../http/server';
import { Refusal } from '../refusal';
import type { Account } from './account';
import type { Accounts } from './accounts';
import type { Presence } from './presence';
import type { Sessions } from './sessions';

declare module 'fastify' {
  interface FastifyContextConfig {
    /** Whether the call works without a token. A token that is sent anyway is ignored. */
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

/**
 * Lets calls through only with a valid access token, unless they are public. Others get a 401, and
 * the app then renews its token. So no call that needs a token may answer 401 for another reason.
 */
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

  // Check again once the whole call has arrived. A photo may take a minute, and in the meantime its
  // sender may have signed out or deleted the account. Nothing can happen between this check and
  // the call itself.
  api.addHook('preHandler', (request, _reply, done) => {
    const { account, sessionId, routeOptions } = request;
    const isThere =
      routeOptions.config.public || (accounts.person(account.id) && sessions.isAlive(sessionId));
    done(isThere ? undefined : new Refusal(401, SIGNED_OUT));
  });
}
