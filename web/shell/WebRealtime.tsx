import { usePathname } from 'expo-router';
import { type ReactNode, useSyncExternalStore } from 'react';

import { appState } from '@/device/app-state';
import { KeltoDriverRealtimeProvider } from '@/driver/dispatch/realtime/KeltoDriverRealtimeProvider';

/**
 * The driver's channel in a browser. While it is open, the service counts the driver as present,
 * and a vehicle that sends no positions as parked. But a hidden page sends none even if the vehicle
 * is moving, and passengers would go on waiting for a vehicle that seems to stand still. So the
 * channel is closed while the operation screen is hidden. That screen loads nothing then, so it
 * misses nothing.
 */
export function WebRealtime({ children }: { children: ReactNode }) {
  const isHidden = useSyncExternalStore(appState.subscribe, appState.current) === 'background';
  const isClosed = usePathname() === '/operation' && isHidden;
  return <KeltoDriverRealtimeProvider isClosed={isClosed}>{children}</KeltoDriverRealtimeProvider>;
}
