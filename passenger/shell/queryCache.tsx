import {
  focusManager,
  onlineManager,
  QueryClient,
  QueryClientProvider,
} from '@tanstack/react-query';
import type { ReactNode } from 'react';

import { onAccountLeft } from '@/core/session/session';
import { appState } from '@/device/app-state';
import { reachability } from '@/device/reachability';

/** The answers that the passenger's screens share. It outlives their layout. */
export const queryCache = new QueryClient({
  defaultOptions: {
    queries: {
      staleTime: 20_000,
      gcTime: 600_000,
      refetchOnReconnect: true,
      retry: shouldRetry,
      retryDelay: (failures) => (failures === 0 ? 1000 : 2000),
    },
    mutations: { retry: false },
  },
});

/** A refusal stays a refusal; what never arrived, or met a busy service, gets two more tries. */
export function shouldRetry(failures: number, error: unknown): boolean {
  const status = Number((error as { status?: unknown } | null)?.status ?? 0);
  return !(status >= 400 && status <= 499) && failures < 2;
}

// An answer that doesn't know counts as offline: a held request costs less than a failing one.
const setOnline = (reachable: boolean | null) => onlineManager.setOnline(reachable === true);
reachability.subscribe(setOnline);
void reachability.current().then(setOnline, () => undefined);
appState.subscribe((activity) => focusManager.setFocused(activity === 'active'));

// The keys carry no account: whoever signs in next must not meet the former one's name or balance.
onAccountLeft(() => queryCache.clear());

export function QueryProvider({ children }: { children: ReactNode }) {
  return <QueryClientProvider client={queryCache}>{children}</QueryClientProvider>;
}
