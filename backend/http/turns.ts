import type { Account } from '../accounts/account';
import { Refusal } from '../refusal';
import type { Api } from './server';
import { BODY_LIMIT } from './server';

/** Enough for a whole class with one account. Each call that waits takes some memory. */
const MOST_WAITING = 1000;

/**
 * Begins only one call of an account at a time, and reads everybody else's calls before the next
 * one. Otherwise, everybody would have to wait until thousands of calls from one account are done.
 */
export function takeTurns(api: Api): void {
  /** The calls that wait for their turn, by account. */
  const lines = new Map<Account['id'], (() => void)[]>();

  function endTurn(id: Account['id']): void {
    setImmediate(() => {
      const begin = lines.get(id)?.shift();
      if (!begin) {
        lines.delete(id);
        return;
      }
      endTurn(id);
      begin();
    });
  }

  api.addHook('preHandler', (request, reply, done) => {
    const { account, routeOptions } = request;
    // Long calls are already limited, and must not wait here with their photos.
    if (routeOptions.config.public || routeOptions.bodyLimit > BODY_LIMIT) {
      done();
      return;
    }
    const line = lines.get(account.id);
    if (!line) {
      lines.set(account.id, []);
      endTurn(account.id);
      done();
    } else if (line.length < MOST_WAITING) {
      // Without a schema, nobody reads the body, and it may be large.
      if (!routeOptions.schema?.body) request.body = undefined;
      line.push(done);
    } else {
      void reply.header('connection', 'close');
      done(new Refusal(503, 'Hay demasiadas solicitudes. Inténtalo nuevamente en unos segundos.'));
    }
  });
}
