import type { QueryClient, QueryKey } from '@tanstack/react-query';

/**
 * Call it before something is done, and the result with what the service has answered. When the account has
 * left meanwhile the answers were cleared, and nothing changes: what is there now is somebody else's.
 */
export function keepAnswer<Answer>(cache: QueryClient, queryKey: QueryKey) {
  const current = () => cache.getQueryCache().find({ queryKey, exact: true });
  const own = current();
  return (change: (answer: Answer | undefined) => Answer) => {
    if (own && own === current()) cache.setQueryData<Answer>(queryKey, change);
  };
}
