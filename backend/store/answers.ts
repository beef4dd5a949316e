import type { Api } from '../http/server';
import { Refusal } from '../refusal';
import type { Journal } from './journal';

declare module 'fastify' {
  interface FastifyContextConfig {
    /**
     * Whether the call changes only data that a restart may lose. It is then answered even while
     * the database is unavailable.
     */
    forgettable?: boolean;
  }
}

const NOT_WRITTEN = 'No pudimos guardar los cambios. Inténtalo nuevamente en unos segundos.';

/**
 * Holds back the answer of each call that is added after this, until the call's changes are saved.
 */
export function answerWhenSaved(api: Api, journal: Journal): void {
  api.addHook('onRoute', (route) => {
    const { handler } = route;
    route.handler = async function answer(request, reply) {
      const work = async () => handler.call(this, request, reply);
      // A call that only reads is answered even when nothing can be written.
      const isRead =
        request.method === 'GET' || request.method === 'HEAD' || route.config?.forgettable === true;
      const { result, isSaved } = await journal.follow(work, isRead);
      if (!isSaved) throw new Refusal(503, NOT_WRITTEN);
      return result;
    };
  });
}
