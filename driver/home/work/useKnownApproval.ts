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
  // Asking while the app is locked would renew the session that was just closed.
  const isUntold = isApproved && user !== null && !isDriverCapable(user);
  const ask = useEffectEvent(() => void refreshAccount(user?.id, updateUser));
  useEffect(() => {
    if (!isUntold) return undefined;
    ask();
    const timer = setInterval(() => ask(), AGAIN_MS);
    return () => clearInterval(timer);
  }, [isUntold]);
}
