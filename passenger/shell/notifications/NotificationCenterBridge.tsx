/*
 * Draws nothing and works through three hooks. One registers the phone once the passenger's
 * preferences are known, one marks cached answers as outdated when a notification arrives or is
 * tapped, and one copies the unread count to the badge. Loading the module also adds a listener
 * that clears the badge when an account leaves, whether or not the component is mounted.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';

import { passengerKeys } from '@/core/data/keys';
import { markNoticeRead } from '@/core/push/markNoticeRead';
import { type PushNotificationData, resolveKeltoPushTarget } from '@/core/push/pushTargets';
import { useAuth } from '@/core/session/AuthProvider';
import { onAccountLeft } from '@/core/session/session';
import { appState } from '@/device/app-state';
import { notifications } from '@/device/notifications';
import { useUnreadNotifications } from '@/passenger/kit/useUnreadNotifications';

import { invalidateFromNotification } from './invalidation';
import { usePassengerPreferences } from './preferences';
import { syncPushRegistration } from './pushRegistration';

/**
 * Keeps the push registration, the shown answers, the read marks and the badge in step with the
 * passenger's notifications. `KeltoPushNavigationBridge` opens the screen for a tapped one.
 */
export function NotificationCenterBridge() {
  usePushRegistration();
  useFreshAnswers();
  useBadge();
  return null;
}

function usePushRegistration() {
  const userId = useAuth().user?.id;
  const { isSuccess, preferences } = usePassengerPreferences(userId);
  const { alerts, quiet } = preferences;

  useEffect(() => {
    // Until the query succeeds, `preferences` holds the defaults; registering then could go
    // against the passenger's own choice.
    if (!userId || !isSuccess) return;
    const sync = () => void syncPushRegistration({ userId, alerts, quiet });
    sync();
    // Tries again whenever the app becomes active, which picks up a permission that was changed in
    // the system's settings. The returned unsubscribe function is the cleanup.
    return appState.subscribe((activity) => activity === 'active' && sync());
  }, [userId, isSuccess, alerts, quiet]);
}

/**
 * Data that resolves to no target counts as not concerning the passenger.
 */
const concernsPassenger = (data: PushNotificationData) =>
  resolveKeltoPushTarget(data, 'passenger', true, true)?.mode === 'passenger';

function useFreshAnswers() {
  const cache = useQueryClient();
  useEffect(() => {
    const stopReceiving = notifications.onReceived(({ data }) => {
      if (concernsPassenger(data)) invalidateFromNotification(cache, data);
    });
    const stopTaps = notifications.onTapped(({ notification: { data } }) => {
      if (!concernsPassenger(data)) return;
      invalidateFromNotification(cache, data);
      // The notifications are made outdated a second time, because the request started by the line
      // above may have read the notice while it was still unread.
      void markNoticeRead(data).then(() =>
        cache.invalidateQueries({ queryKey: passengerKeys.notifications }),
      );
    });
    return () => {
      stopReceiving();
      stopTaps();
    };
  }, [cache]);
}

function useBadge() {
  const { unreadCount } = useUnreadNotifications();
  // `setBadge` returns undefined, so the effect has no cleanup.
  useEffect(() => setBadge(unreadCount), [unreadCount]);
}

/**
 * A failure is swallowed: the badge is an extra, and nobody waits for this promise.
 */
const setBadge = (count: number) => void notifications.setBadge(count).catch(() => undefined);
// Otherwise, the former account's count would stay on the app's icon.
onAccountLeft(() => setBadge(0));
