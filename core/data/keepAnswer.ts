import type { QueryClient, QueryKey } from '@tanstack/react-query';

/**
 * Call it before a deed, and call its result to write the service's answer into the shared one. When the
 * account has signed out meanwhile, nothing changes: the shared answer may be somebody else's by now.
 */
export function keepAnswer<Answer>(cache: QueryClient, queryKey: QueryKey) {
  const current = () => cache.getQueryCache().find({ queryKey, exact: true });
  const own = current();
  return (change: (answer: Answer | undefined) => Answer) => {
    if (own && own === current()) cache.setQueryData<Answer>(queryKey, change);
  };
}
