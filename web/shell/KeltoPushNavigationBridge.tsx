import { usePathname, useRouter } from 'expo-router';
import { useEffect } from 'react';

import { listenWebPush } from '@/core/push/webPush';
import { isDriverCapable, isPassengerCapable } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import { useKeltoDriverRealtime } from '@/driver/dispatch/realtime/KeltoDriverRealtimeProvider';

/** Lets the open page catch up with each push, and leads on from an opened one. */
export function KeltoPushNavigationBridge() {
  const { user, loading } = useAuth();
  const { resync } = useKeltoDriverRealtime();
  const path = usePathname();
  const router = useRouter();

  useEffect(
    () =>
      listenWebPush(({ userId, targetMode, interaction }) => {
        if (loading || !user || String(userId) !== String(user.id)) return;
        const isOpened = interaction === 'opened';
        if (targetMode === 'driver') {
          if (!isDriverCapable(user)) return;
          if (!path.startsWith('/passenger')) resync();
          if (!isOpened || path === '/operation' || path === '/home') return;
          // Back to the home that lies below, but not over a ride that is being planned: it would be lost.
          if (path.startsWith('/passenger')) router.push('/home');
          else router.dismissTo('/home');
        } else if (
          isOpened &&
          isPassengerCapable(user) &&
          path !== '/operation' &&
          !path.startsWith('/passenger/routes')
        ) {
          router.push('/passenger/(tabs)/routes');
        }
      }),
    [user, loading, path, resync, router],
  );

  return null;
}
