import { useRouter } from 'expo-router';
import { useState } from 'react';

import { useAuth } from '@/core/session/AuthProvider';
import { useAction } from '@/core/tools/useAction';

import { tellFailure } from '../kit/useDeed';

/** Asks for a confirmation and then signs out. */
export function useLogout() {
  const { signOut } = useAuth();
  const router = useRouter();
  const [isAsked, setIsAsked] = useState(false);
  const { busy, run } = useAction();
  return {
    isAsked,
    busy,
    ask: () => setIsAsked(true),
    cancel: () => !busy && setIsAsked(false),
    confirm: () =>
      void run(async () => {
        try {
          await signOut({ forgetDevice: true });
        } catch (failure) {
          tellFailure(failure);
          return;
        }
        setIsAsked(false);
        router.replace('/');
      }),
  };
}
