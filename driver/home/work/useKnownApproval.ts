import { useEffect, useEffectEvent } from 'react';

import { isDriverCapable } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import { refreshAccount } from '@/driver/account/knownApplication';

const AGAIN_MS = 5000;

/**
 * Who has just been approved may stand at the home before the session knows: until it does, no offer would
 * reach them.
 */
export function useKnownApproval(isApproved: boolean): void {
  const { user, updateUser } = useAuth();
  const isUntold = isApproved && !isDriverCapable(user);
  const ask = useEffectEvent(() => void refreshAccount(user?.id, updateUser));
  useEffect(() => {
    if (!isUntold) return undefined;
    ask();
    const timer = setInterval(() => ask(), AGAIN_MS);
    return () => clearInterval(timer);
  }, [isUntold]);
}
