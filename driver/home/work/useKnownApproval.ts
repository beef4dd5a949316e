import { useEffect, useEffectEvent } from 'react';

import { isDriverCapable } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import { refreshAccount } from '@/driver/account/knownApplication';

const AGAIN_MS = 5000;

/**
 * Loads the session's account again if the driver has just been approved. Until the session knows
 * of the approval, no offer reaches them.
 */
export function useKnownApproval(isApproved: boolean): void {
  const { user, updateUser } = useAuth();
  // Don't ask while the app is locked, which would renew the session that was just closed.
  const isUntold = isApproved && user !== null && !isDriverCapable(user);
  const ask = useEffectEvent(() => void refreshAccount(user?.id, updateUser));
  useEffect(() => {
    if (!isUntold) return undefined;
    ask();
    const timer = setInterval(() => ask(), AGAIN_MS);
    return () => clearInterval(timer);
  }, [isUntold]);
}
