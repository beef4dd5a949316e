import type { QueryClient, QueryKey } from '@tanstack/react-query';

/**
 * Call this before an action. It returns a function that writes the service's answer into the
 * shared one. Nothing changes if the account has signed out in the meantime, since the shared
 * answer may be somebody else's by then.
 */
export function keepAnswer<Answer>(cache: QueryClient, queryKey: QueryKey) {
  const current = () => cache.getQueryCache().find({ queryKey, exact: true });
  const own = current();
  return (change: (answer: Answer | undefined) => Answer) => {
    if (own && own === current()) cache.setQueryData<Answer>(queryKey, change);
  };
}
