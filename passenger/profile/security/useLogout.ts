import { useRouter } from 'expo-router';
import { useState } from 'react';

import { useAuth } from '@/core/session/AuthProvider';
import { useAction } from '@/core/tools/useAction';

import { tellFailure } from '../kit/useActionWithAlert';

/** Asks for a confirmation and then signs out. */
export function useLogout() {
  const { signOut } = useAuth();
  const router = useRouter();
  const [isConfirming, setIsConfirming] = useState(false);
  const { busy, run } = useAction();
  return {
    isConfirming,
    busy,
    ask: () => setIsConfirming(true),
    cancel: () => !busy && setIsConfirming(false),
    confirm: () =>
      void run(async () => {
        try {
          await signOut({ forgetDevice: true });
        } catch (failure) {
          tellFailure(failure);
          return;
        }
        setIsConfirming(false);
        router.replace('/');
      }),
  };
}
