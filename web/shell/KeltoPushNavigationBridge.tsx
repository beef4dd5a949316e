import { usePathname } from 'expo-router';
import { useEffect } from 'react';

import { normalizePassengerActionPath } from '@/core/push/pushTargets';
import { listenWebPush } from '@/core/push/webPush';
import { isDriverCapable, isPassengerCapable } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import { useOpenScreen } from '@/core/tools/useOpenScreen';
import { useKeltoDriverRealtime } from '@/driver/dispatch/realtime/KeltoDriverRealtimeProvider';

const PLANNER = '/passenger/(tabs)/routes';
const PLANNERS = /^\/passenger\/(routes|quick-request)/;

/** Lets the open page catch up with each push, and leads on from an opened one. */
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
        } else if (
          isOpened &&
          isPassengerCapable(user) &&
          path !== '/operation' &&
          !PLANNERS.test(path)
        ) {
          const address = normalizePassengerActionPath(actionPath);
          open(address?.startsWith(`${PLANNER}?`) ? address : PLANNER);
        }
      }),
    [user, loading, path, resync, open],
  );

  return null;
}
