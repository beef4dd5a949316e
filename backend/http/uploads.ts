import type { FastifyRequest } from 'fastify';

import { BODY_LIMIT } from './server';
import type { Api } from './server';

/** The app sends one long call at a time. The others may be from before the phone lost its network. */
const MOST_AT_ONCE = 4;

/**
 * Limits how many long calls, such as those with photos, an account sends at the same time. Each
 * stays in memory until it has arrived, and somebody could begin hundreds and never finish them.
 * The oldest ones are closed, since a phone that sends a photo again has given up the first try.
 */
export function limitUploads(api: Api): void {
  const uploads = new Map<string, Set<FastifyRequest['raw']>>();
  api.addHook('onRequest', (request, _reply, done) => {
    const { account, raw, routeOptions } = request;
    if (routeOptions.bodyLimit > BODY_LIMIT) {
      const own = uploads.get(account.id) ?? new Set();
      uploads.set(account.id, own.add(raw));
      raw.once('close', () => {
        own.delete(raw);
        if (own.size === 0) uploads.delete(account.id);
      });
      for (const oldest of [...own].slice(0, -MOST_AT_ONCE)) oldest.destroy();
    }
    done();
  });
}
