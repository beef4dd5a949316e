import { focusManager, onlineManager, QueryClient } from '@tanstack/react-query';

import { onClockPutBack } from '@/core/api/serviceTime';
import { onAccountLeft } from '@/core/session/session';
import { appState } from '@/device/app-state';
import { reachability } from '@/device/reachability';
import type { Reachable } from '@/device/reachability/types';

// The library's own listeners only work in browsers, and the first one believes a computer that
// calls itself offline, although the service may run on that same computer.
onlineManager.setEventListener((setOnline) => {
  const report = (connected: Reachable) => setOnline(connected === true);
  void reachability.current().then(report, () => undefined);
  return reachability.subscribe(report);
});
focusManager.setEventListener((setFocused) => {
  setFocused(appState.current() === 'active');
  return appState.subscribe((activity) => setFocused(activity === 'active'));
});

/** The answers that passengers' screens share. They reach it through their layout's provider. */
export const passengerQueries = createQueryClient();

/**
 * The answers that drivers' screens share. They pass this client themselves:
 * `useScreenQuery(question, driverQueries)`.
 */
export const driverQueries = createQueryClient();

function createQueryClient() {
  const client = new QueryClient({
    defaultOptions: {
      queries: {
        staleTime: 20_000,
        gcTime: 600_000,
        // By default, queries that also run without a connection aren't repeated when it returns.
        refetchOnReconnect: true,
        retry: shouldRetry,
        retryDelay: (failures) => (failures === 0 ? 1000 : 2000),
      },
      // Without a connection, an action fails at once. Otherwise, a ride or a payment could be sent
      // later, when nobody wants it any more.
      mutations: { retry: false, networkMode: 'always' },
    },
  });
  client.mount(); // listens to connection and focus, even while no screen is open
  // Most keys contain no account. Without this, the next user would see the previous one's name or
  // balance.
  onAccountLeft(() => client.clear());
  // Otherwise, answers from before the clock was put back would count as fresh until it reaches
  // that time again.
  onClockPutBack(() => void client.invalidateQueries());
  return client;
}

/**
 * Whether to try again. A refusal (4xx) is final. After any other failure there are two more tries.
 */
export function shouldRetry(failures: number, error: unknown): boolean {
  const status = Number((error as { status?: unknown } | null)?.status ?? 0);
  return !(status >= 400 && status <= 499) && failures < 2;
}
