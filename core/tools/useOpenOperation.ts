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
 * Opens the operation screen of a running unit. If it is already open, it is brought back from
 * wherever it is. With a second one on top, both would report the same things to the service and
 * the driver.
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
