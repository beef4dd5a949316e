import { useRouter, useSegments } from 'expo-router';
import { useEffect } from 'react';

import { useAuth } from '@/core/session/AuthProvider';

/** Sends a signed-out user from a screen that needs an account back to the entry. */
export function useSignedOutGuard(guarded: readonly string[]): void {
  const { user, loading } = useAuth();
  const router = useRouter();
  const [first = ''] = useSegments() as string[];
  const mustLeave = !loading && !user && guarded.includes(first);

  useEffect(() => {
    if (mustLeave) router.replace('/');
  }, [mustLeave, router]);
}

/** Passenger screens have guards of their own. */
export const WEB_DRIVER_SCREENS = [
  'home',
  'application',
  'operation',
  'agenda',
  'reputation',
  'support',
  'whatsapp',
] as const;

/** On the phone the application form needs an account as well. */
export const DRIVER_SCREENS = [...WEB_DRIVER_SCREENS, 'register'] as const;
