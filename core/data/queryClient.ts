import { focusManager, onlineManager, QueryClient } from '@tanstack/react-query';

import { onClockPutBack } from '@/core/api/serviceTime';
import { onAccountLeft } from '@/core/session/session';
import { appState } from '@/device/app-state';
import { reachability } from '@/device/reachability';
import type { Reachable } from '@/device/reachability/types';

// Both take the place of the library's own listeners, which believe a machine that calls itself
// offline although the service runs on it.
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

/** The answers that drivers' screens share. They name it: `useScreenQuery(question, driverQueries)`. */
export const driverQueries = createQueryClient();

function createQueryClient() {
  const client = new QueryClient({
    defaultOptions: {
      queries: {
        staleTime: 20_000,
        gcTime: 600_000,
        // By default the library leaves out questions that are asked even without a connection.
        refetchOnReconnect: true,
        retry: shouldRetry,
        retryDelay: (failures) => (failures === 0 ? 1000 : 2000),
      },
      // Without a connection an action fails at once. Held back, a ride or a payment would go out
      // when nobody wants it any more.
      mutations: { retry: false, networkMode: 'always' },
    },
  });
  client.mount(); // listens to connection and focus, also while no screen is open
  // The keys carry no account: whoever signs in next must not meet the former one's name or balance.
  onAccountLeft(() => client.clear());
  // Answers that the clock dated before it was put back would count as fresh until that time comes again.
  onClockPutBack(() => void client.invalidateQueries());
  return client;
}

/** A refusal stays a refusal; what never arrived, or met a busy service, gets two more tries. */
export function shouldRetry(failures: number, error: unknown): boolean {
  const status = Number((error as { status?: unknown } | null)?.status ?? 0);
  return !(status >= 400 && status <= 499) && failures < 2;
}
