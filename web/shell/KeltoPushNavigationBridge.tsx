import { usePathname } from 'expo-router';
import { useEffect } from 'react';

import { normalizePassengerActionPath } from '@/core/push/pushTargets';
import { listenWebPush } from '@/core/push/webPush';
import { isDriverCapable, isPassengerCapable } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import { useOpenScreen } from '@/core/tools/useOpenScreen';
import { useKeltoDriverRealtime } from '@/driver/dispatch/realtime/KeltoDriverRealtimeProvider';

const PLANNER = '/passenger/(tabs)/routes';
const RESERVATIONS = '/passenger/(tabs)/profile/scheduled-rides';
/** Rides with a vehicle that was chosen on the map have a planner of their own. */
const OTHER_PLANNER = '/passenger/quick-request';
const PLANNERS = /^\/passenger\/(routes|quick-request)/;

/**
 * Updates an open driver's screen after each push notification for the driver. A tap on a
 * notification opens the driver's home, the passenger's planner or their reservations, but doesn't
 * leave the operation screen.
 */
export function KeltoPushNavigationBridge() {
  const { user, loading } = useAuth();
  const { resync } = useKeltoDriverRealtime();
  const path = usePathname();
  const { open } = useOpenScreen();

  useEffect(
    () =>
      listenWebPush(({ userId, targetMode, interaction, actionPath }) => {
        if (loading || !user || String(userId) !== String(user.id)) return;
        const isOpened = interaction === 'opened';
        if (targetMode === 'driver') {
          if (!isDriverCapable(user)) return;
          if (!path.startsWith('/passenger')) resync();
          if (!isOpened || path === '/operation' || path === '/home') return;
          open('/home');
        } else if (isOpened && isPassengerCapable(user) && path !== '/operation') {
          const address = normalizePassengerActionPath(actionPath);
          if (address?.startsWith(RESERVATIONS)) {
            open(address);
          } else if (address?.startsWith(`${PLANNER}?`)) {
            // An open planner stays as it is, and shows the rating that the notification asks for.
            open(path === OTHER_PLANNER ? address.replace(PLANNER, path) : address);
          } else if (!PLANNERS.test(path)) open(PLANNER);
        }
      }),
    [user, loading, path, resync, open],
  );

  return null;
}
