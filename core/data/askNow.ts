import type { QueryClient, QueryKey } from '@tanstack/react-query';

/**
 * The newest answer, for a deed that can't go on without it. Without a connection it fails at once, where a
 * question of a screen would wait for one: the deed would hang, and be done when nobody wants it any more.
 */
export async function askNow<Answer>(
  client: QueryClient,
  queryKey: QueryKey,
  ask: () => Promise<Answer>,
): Promise<Answer> {
  const answer = await ask();
  // What was asked before knows less.
  await client.cancelQueries({ queryKey, exact: true });
  client.setQueryData(queryKey, answer);
  return answer;
}
