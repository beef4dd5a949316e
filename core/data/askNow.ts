import type { QueryClient, QueryKey } from '@tanstack/react-query';

import { keepAnswer } from './keepAnswer';

/**
 * Reads the newest answer, for an action that can't go on without it. Without a connection it fails
 * at once. A screen's query would wait for one, so the action would hang, and run when nobody wants
 * it any more.
 */
export async function askNow<Answer>(
  client: QueryClient,
  queryKey: QueryKey,
  ask: () => Promise<Answer>,
): Promise<Answer> {
  const keep = keepAnswer<Answer>(client, queryKey);
  const answer = await ask();
  // An answer that is still being loaded is older than this one, and must not replace it.
  await client.cancelQueries({ queryKey, exact: true });
  keep(() => answer);
  return answer;
}
