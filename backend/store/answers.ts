import type { Api } from '../http/server';
import { Refusal } from '../refusal';
import type { Journal } from './journal';

declare module 'fastify' {
  interface FastifyContextConfig {
    /** The call changes only what a restart may forget: it is answered even while the database is silent. */
    forgettable?: boolean;
  }
}

const NOT_WRITTEN = 'No pudimos guardar los cambios. Inténtalo nuevamente en unos segundos.';

/** Holds back each answer until what the call has changed is written, for all calls that are added after this. */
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
