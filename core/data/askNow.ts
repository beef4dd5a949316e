import type { QueryClient, QueryKey } from '@tanstack/react-query';

import { keepAnswer } from './keepAnswer';

/**
 * The newest answer, for a deed that can't go on without it. Without a connection it fails at once, where a
 * question of a screen would wait for one: the deed would hang, and be done when nobody wants it any more.
 */
export async function askNow<Answer>(
  client: QueryClient,
  queryKey: QueryKey,
  ask: () => Promise<Answer>,
): Promise<Answer> {
  const keep = keepAnswer<Answer>(client, queryKey);
  const answer = await ask();
  // An answer that is still on its way is older than this one, and must not replace it.
  await client.cancelQueries({ queryKey, exact: true });
  keep(() => answer);
  return answer;
}
