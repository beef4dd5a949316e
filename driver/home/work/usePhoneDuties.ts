import { useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useRef } from 'react';

import { recoverBackgroundTracking, startBackgroundTracking } from '@/core/location/driverTracking';
import { flushOfflineQueue } from '@/core/location/offlineQueue';
import { registerDriverPushToken, subscribeDriverNotifications } from '@/core/push/driverPush';
import { messageOf } from '@/core/tools/useAction';
import { appState } from '@/device/app-state';
import { haptics } from '@/device/haptics';
import { reachability } from '@/device/reachability';
import { getStoredWorkZone } from '@/driver/dispatch/workZones';

import { loadAccount } from './homeAnswers';
import type { HomeStore } from './homeStore';

/** What the phone sees to while the home is open, and anew each time the driver comes back to it. */
export function usePhoneDuties(home: HomeStore, runningUnitId: string): void {
  useEffect(() => {
    getStoredWorkZone().then(
      (direction) => direction && !home.getState().direction && home.set({ direction }),
      () => undefined,
    );
    seeToPhone(home);
    const stops = [
      appState.subscribe((activity) => {
        if (activity !== 'active') return;
        seeToPhone(home);
        void loadAccount();
      }),
      subscribeDriverNotifications((event) => {
        home.receive(event);
        if (event.interaction === 'received') haptics.warning();
      }),
    ];
    return () => stops.forEach((stop) => stop());
  }, [home]);

  // The operation's screen may have paused or ended the day. It sends what waits by itself.
  const wasCovered = useRef(false);
  useFocusEffect(
    useCallback(() => {
      if (wasCovered.current) void loadAccount();
      const stop = reachability.subscribe((reachable) => reachable !== false && sendWhatWaits());
      return () => {
        wasCovered.current = true;
        stop();
      };
    }, []),
  );

  useEffect(() => {
    if (!runningUnitId) return;
    startBackgroundTracking(runningUnitId).catch((failure) =>
      console.warn(
        '[KeltoTracking] No pudimos mantener el rastreo en segundo plano:',
        messageOf(failure),
      ),
    );
  }, [runningUnitId]);
}

function seeToPhone(home: HomeStore): void {
  registerDriverPushToken().then(
    ({ enabled, reason, message }) => {
      home.set({ hearsAlerts: enabled });
      if (!enabled) console.warn('[KeltoPush] registro pendiente:', reason, message);
    },
    (failure) => {
      home.set({ hearsAlerts: false });
      console.warn('[KeltoPush] registro falló:', messageOf(failure));
    },
  );
  recoverBackgroundTracking().catch(() => undefined);
  sendWhatWaits();
}

/** What the driver did without a connection: a pause must not wait until the app is opened again. */
function sendWhatWaits(): void {
  flushOfflineQueue().then(
    ({ processed }) => processed > 0 && void loadAccount(),
    () => undefined,
  );
}
