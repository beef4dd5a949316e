import { useRootNavigationState, useSegments } from 'expo-router';
import { useEffect, useState } from 'react';

import { isDriverCapable, isPassengerCapable } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import { onAccountLeft } from '@/core/session/session';
import { useOpenOperation } from '@/core/tools/useOpenOperation';
import { useOpenScreen } from '@/core/tools/useOpenScreen';
import { appState } from '@/device/app-state';
import { notifications } from '@/device/notifications';
import {
  notificationKey,
  type NotificationTap,
  type ReceivedNotification,
} from '@/device/notifications/types';

import { useHandledTaps } from './handledTaps';
import { isOperationHeld } from './heldOperation';
import { markNoticeRead } from './markNoticeRead';
import { resolveKeltoPushTarget } from './pushTargets';

/**
 * Screens that send a signed-in user on by themselves. They replace whatever is on top at that
 * moment, so they would close a screen that was opened from here.
 */
const ENTRANCES = new Set(['', 'login', 'passenger', 'passenger/login', 'passenger/register']);

/** Plans a ride with a vehicle that was chosen on the map, and shows the current ride as well. */
const OTHER_PLANNER = '/passenger/quick-request';

interface PendingTap {
  notification: ReceivedNotification;
  isMarkedElsewhere: boolean;
}

/** Opens the screen that a tapped notification points to, once, as soon as the app can show it. */
export function KeltoPushNavigationBridge() {
  const { user, loading } = useAuth();
  const { open, bringBack } = useOpenScreen();
  const openOperation = useOpenOperation();
  const place = (useSegments() as string[]).join('/');
  const isNavigatorReady = Boolean(useRootNavigationState()?.key);
  const handledTaps = useHandledTaps();
  const canOpen = !loading && user !== null && isNavigatorReady && !ENTRANCES.has(place);
  const [memory] = useState<{ pending: PendingTap | null }>(() => ({ pending: null }));

  useEffect(() => {
    let isCurrent = true;
    const isPassengerArea = place.split('/')[0] === 'passenger';

    function receive(tap: NotificationTap | null) {
      if (!isCurrent || !tap?.isDefaultAction) return;
      const { notification } = tap;
      const known = memory.pending && notificationKey(memory.pending.notification);
      if (known !== notificationKey(notification)) {
        // An open passenger screen also gets the tap, and marks the message as read itself.
        memory.pending = { notification, isMarkedElsewhere: canOpen && isPassengerArea };
      }
      openPending();
    }

    function openPending() {
      if (!memory.pending || !canOpen || !handledTaps) return;
      const { notification, isMarkedElsewhere } = memory.pending;
      memory.pending = null;
      const key = notificationKey(notification);
      if (handledTaps.has(key)) return;
      handledTaps.add(key);
      void notifications.clearLastTap().catch(() => undefined);

      const target = resolveKeltoPushTarget(
        notification.data,
        isPassengerArea ? 'passenger' : 'driver',
        isDriverCapable(user),
        isPassengerCapable(user),
      );
      if (!target) return;
      if (isOperationHeld() && (place === 'operation' || target.mode === 'driver')) {
        bringBack('/operation');
        return;
      }
      if (target.mode === 'passenger' && !isMarkedElsewhere) void markNoticeRead(notification.data);
      if (target.params) openOperation(target.params);
      else if (`/${place}` !== OTHER_PLANNER) open(target.pathname);
      else open(target.pathname.replace(/^\/passenger\/\(tabs\)\/routes(?=\?|$)/, OTHER_PLANNER));
    }

    const askForLastTap = () => void notifications.lastTap().then(receive, () => undefined);

    openPending();
    askForLastTap();
    const stops = [
      notifications.onTapped(receive),
      appState.subscribe((activity) => {
        if (activity === 'active') askForLastTap();
      }),
    ];
    return () => {
      isCurrent = false;
      stops.forEach((stop) => stop());
    };
  }, [canOpen, user, place, open, bringBack, openOperation, memory, handledTaps]);

  // A tap belongs to its account: the next user must not be led to a screen for somebody else.
  useEffect(
    () =>
      onAccountLeft(() => {
        memory.pending = null;
        void notifications.clearLastTap().catch(() => undefined);
        void notifications.clearShown().catch(() => undefined);
      }),
    [memory],
  );

  return null;
}
