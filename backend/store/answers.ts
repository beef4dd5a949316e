import type { Api } from '../http/server';
import { Refusal } from '../refusal';
import type { Journal } from './journal';

declare module 'fastify' {
  interface FastifyContextConfig {
    /** Changes only what a restart may forget: while the database is silent it is answered like a read. */
    forgettable?: boolean;
  }
}

const NOT_WRITTEN = 'No pudimos guardar los cambios. Inténtalo nuevamente en unos segundos.';

/** No call is answered before what it changed is written down. Covers the calls that follow. */
export function answerWhenSaved(api: Api, journal: Journal): void {
  api.addHook('onRoute', (route) => {
    const { handler } = route;
    route.handler = async function answer(request, reply) {
      const work = async () => handler.call(this, request, reply);
      // Whoever only reads gets the answer all the same.
      const isRead =
        request.method === 'GET' || request.method === 'HEAD' || route.config?.forgettable === true;
      const { result, isSaved } = await journal.follow(work, isRead);
      if (!isSaved) throw new Refusal(503, NOT_WRITTEN);
      return result;
    };
  });
}
