import { type Href, useNavigationContainerRef, useRouter } from 'expo-router';
import { useCallback } from 'react';

interface Routes {
  routes: readonly { name: string; state?: object }[];
}

const PATH = '/operation';

const holds = ({ routes }: Routes, name: string): boolean =>
  routes.some(
    (route) => route.name === name || (route.state && holds(route.state as Routes, name)),
  );

/**
 * Opens the operation of a running unit. One that is open already is brought back, wherever it lies: a
 * second one would run above it, and both would tell the service and the driver the same things.
 */
export function useOpenOperation() {
  const router = useRouter();
  const navigation = useNavigationContainerRef();
  return useCallback(
    (params?: Record<string, string | undefined>) => {
      const href = { pathname: PATH, params } as Href;
      const state = navigation.getRootState() as Routes | undefined;
      if (state && holds(state, PATH.slice(1))) router.dismissTo(href);
      else router.push(href);
    },
    [router, navigation],
  );
}
