import { useCallback, useEffect, useRef, useState } from 'react';

import {
  enableWebPush,
  prepareWebPush,
  webPushPermission,
  webPushSupported,
} from '@/core/push/webPush';
import { messageOf } from '@/core/tools/useAction';
import { showKeltoAlert } from '@/core/ui/dialogs';
import { appState } from '@/device/app-state';
import { reachability } from '@/device/reachability';

/** Whether this browser receives the account's pushes, and what the user can do about it. */
export type WebPushStripState =
  | 'hidden'
  | 'preparing'
  | 'enabled'
  | 'available'
  | 'error'
  | 'blocked';

/** `ownerId` is "" while nobody is signed in. */
export function useWebPushState(ownerId: string) {
  const [state, setState] = useState<WebPushStripState>('hidden');
  // Only the result of the last call counts, and only for the user who was signed in then.
  const last = useRef(0);
  const isEnabling = useRef(false);

  const settle = useCallback(async (outcome: Promise<WebPushStripState>) => {
    last.current += 1;
    const own = last.current;
    const next = await outcome;
    if (own === last.current) setState(next);
  }, []);

  const prepare = useCallback(
    () =>
      settle(
        prepareWebPush(ownerId).then(
          (receives) => (receives ? 'enabled' : 'available'),
          () => 'error' as const,
        ),
      ),
    [ownerId, settle],
  );

  useEffect(() => {
    if (!ownerId || !webPushSupported()) return undefined;
    async function check() {
      const isAway = (await reachability.current()) === false;
      if (hasEnded || isAway || isEnabling.current || appState.current() !== 'active') return;
      if (webPushPermission() === 'denied') return void settle(Promise.resolve('blocked'));
      setState((now) => (now === 'enabled' ? now : 'preparing'));
      await prepare();
    }
    let hasEnded = false;
    void check();
    const stops = [
      appState.subscribe(() => void check()),
      reachability.subscribe((reachable) => reachable !== false && void check()),
    ];
    return () => {
      hasEnded = true;
      last.current += 1;
      isEnabling.current = false;
      stops.forEach((stop) => stop());
      setState('hidden');
    };
  }, [ownerId, prepare, settle]);

  return {
    state,
    retry() {
      setState('preparing');
      void prepare();
    },
    /**
     * This must run directly when the user presses the button. Only then may the browser ask for
     * the permission.
     */
    enable() {
      isEnabling.current = true;
      setState('preparing');
      const outcome = enableWebPush(ownerId).then(
        () => 'enabled' as const,
        (failure) => {
          void showKeltoAlert({
            title: 'Alertas KELTO',
            message: messageOf(failure, 'No se pudieron activar las notificaciones.'),
            icon: 'notifications-outline',
          });
          return webPushPermission() === 'denied' ? 'blocked' : 'available';
        },
      );
      void settle(outcome).finally(() => {
        isEnabling.current = false;
      });
    },
  };
}
