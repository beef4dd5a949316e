import { useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useRef } from 'react';

import {
  keepTracking,
  recoverBackgroundTracking,
  startBackgroundTracking,
} from '@/core/location/driverTracking';
import {
  type DriverPushRegistration,
  refreshDriverPushToken,
  registerDriverPushToken,
  subscribeDriverNotifications,
} from '@/core/push/driverPush';
import { messageOf } from '@/core/tools/useAction';
import { appState } from '@/device/app-state';
import { haptics } from '@/device/haptics';
import { openPage } from '@/device/open-page';
import { areNews } from '@/driver/dispatch/offerNews';

import type { HomeStore } from '../ways';
import { loadAccount } from './homeAnswers';
import { useStoredDirection } from './useStoredDirection';

/** What the phone does when the home opens, and again whenever the driver returns to it. */
export function usePhoneDuties(home: HomeStore, runningUnitId: string): void {
  useStoredDirection(home);
  useEffect(() => {
    seeToPhone(home, registerDriverPushToken());
    const stops = [
      appState.subscribe((activity) => {
        if (activity !== 'active') return;
        seeToPhone(home, refreshDriverPushToken());
        void loadAccount();
      }),
      subscribeDriverNotifications((event) => {
        home.receive(event);
        const { requestId } = event.data;
        // The notification has announced this request, so the screen that it opens doesn't have to.
        if (typeof requestId === 'string') areNews([requestId]);
        if (event.interaction === 'received') haptics.warning();
      }),
    ];
    return () => stops.forEach((stop) => stop());
  }, [home]);

  // The operation screen may have changed more than the unit's status.
  const wasCovered = useRef(false);
  useFocusEffect(
    useCallback(() => {
      if (wasCovered.current) void loadAccount();
      return () => {
        wasCovered.current = true;
      };
    }, []),
  );

  useEffect(() => {
    if (!runningUnitId) return undefined;
    startBackgroundTracking(runningUnitId).catch((failure) =>
      console.warn(
        '[KeltoTracking] No pudimos mantener el rastreo en segundo plano:',
        messageOf(failure),
      ),
    );
    return keepTracking(runningUnitId);
  }, [runningUnitId]);

  // Requests also appear over this screen, where many drivers wait for them.
  const isRunning = runningUnitId !== '';
  useEffect(() => (isRunning ? openPage.keepAwake(() => undefined) : undefined), [isRunning]);
}

function seeToPhone(home: HomeStore, registration: Promise<DriverPushRegistration>): void {
  registration.then(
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
}
