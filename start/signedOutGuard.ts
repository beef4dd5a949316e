import { useNavigationContainerRef, useRouter, useSegments } from 'expo-router';
import { useEffect, useRef } from 'react';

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

  const account = loading ? undefined : (user?.id ?? null);
  useCoveredScreensGo(account);
}

interface Screens {
  key: string;
  routes: readonly object[];
}

/**
 * When an account signs out, closes the screens behind the one in front. They would otherwise go on
 * working for the next account. The screen in front has its own guard.
 */
function useCoveredScreensGo(account: string | null | undefined): void {
  const navigation = useNavigationContainerRef();
  const last = useRef(account);
  useEffect(() => {
    const hasLeft = Boolean(last.current) && account !== last.current;
    last.current = account;
    if (!hasLeft) return;
    // The router keeps all screens of the app in the state of its first route.
    const screens = navigation.getRootState()?.routes[0]?.state as Screens | undefined;
    const front = screens?.routes.at(-1);
    if (!screens || !front || screens.routes.length < 2) return;
    navigation.dispatch({
      type: 'RESET',
      payload: { index: 0, routes: [front] },
      target: screens.key,
    });
  }, [account, navigation]);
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

/**
 * On phones, the guard also covers the application form. In browsers, the form itself sends a
 * signed-out user to the sign-in.
 */
export const DRIVER_SCREENS = [...WEB_DRIVER_SCREENS, 'register'] as const;
