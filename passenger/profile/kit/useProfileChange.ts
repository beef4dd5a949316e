import { useQueryClient } from '@tanstack/react-query';

import { keepAnswer } from '@/core/data/keepAnswer';
import { driverKeys, passengerKeys } from '@/core/data/keys';
import { driverQueries } from '@/core/data/queryClient';
import { useAuth } from '@/core/session/AuthProvider';
import type { ClientProfile } from '@/domain/passengers';

/** Shows a saved change of the profile on all screens, in both modes. Use it like `keepAnswer`. */
export function useProfileChange() {
  const cache = useQueryClient();
  const { updateUser } = useAuth();
  return () => {
    const keep = keepAnswer<ClientProfile | null>(cache, passengerKeys.profile);
    return async (patch: Partial<ClientProfile>) => {
      keep((profile) => (profile ? { ...profile, ...patch } : null));
      void driverQueries.invalidateQueries({ queryKey: driverKeys.me });
      await updateUser(patch);
    };
  };
}
