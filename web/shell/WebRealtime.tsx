import { usePathname } from 'expo-router';
import { type ReactNode, useSyncExternalStore } from 'react';

import { appState } from '@/device/app-state';
import { KeltoDriverRealtimeProvider } from '@/driver/dispatch/realtime/KeltoDriverRealtimeProvider';

/**
 * The driver's channel in a browser. A driver whose channel is open counts as heard, and a vehicle that tells no
 * positions as parked. But a hidden page tells none while its driver drives on: passengers would go on waiting
 * for a vehicle that seems to stand there. The operation reads nothing while it is hidden, so it misses nothing.
 */
export function WebRealtime({ children }: { children: ReactNode }) {
  const isHidden = useSyncExternalStore(appState.subscribe, appState.current) === 'background';
  const isClosed = usePathname() === '/operation' && isHidden;
  return <KeltoDriverRealtimeProvider isClosed={isClosed}>{children}</KeltoDriverRealtimeProvider>;
}
