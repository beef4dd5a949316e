import { type QueryClient, type QueryKey, useQueryClient } from '@tanstack/react-query';

import { passengerKeys } from '@/core/data/keys';
import { useAuth } from '@/core/session/AuthProvider';
import type { ClientProfile } from '@/domain/passengers';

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

/** What was saved of the profile, for all screens that show it. Used like `keepAnswer`. */
export function useProfileChange() {
  const cache = useQueryClient();
  const { updateUser } = useAuth();
  return () => {
    const keep = keepAnswer<ClientProfile | null>(cache, passengerKeys.profile);
    return async (patch: Partial<ClientProfile>) => {
      keep((profile) => (profile ? { ...profile, ...patch } : null));
      await updateUser(patch);
    };
  };
}
