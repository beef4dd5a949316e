import * as ExpoNotifications from 'expo-notifications';

import { plainStore } from '@/device/plain-store';

import type {
  NotificationChannel,
  NotificationPermission,
  Notifications,
  NotificationTap,
  ReceivedNotification,
} from './types';

const { AndroidImportance, AndroidNotificationVisibility } = ExpoNotifications;

const IMPORTANCE: Record<NotificationChannel['importance'], ExpoNotifications.AndroidImportance> = {
  max: AndroidImportance.MAX,
  high: AndroidImportance.HIGH,
  default: AndroidImportance.DEFAULT,
  low: AndroidImportance.LOW,
};

/** "1" once the user has been asked. */
const ASKED_KEY = 'kelto_notifications_asked_v1';

export const notifications: Notifications = {
  permission: async () => toPermission(await ExpoNotifications.getPermissionsAsync()),
  async requestPermission() {
    const current = await notifications.permission();
    // Android pauses the app for the question, even if it no longer shows it.
    if (current.granted || !current.canAskAgain) return current;
    const answer = await ExpoNotifications.requestPermissionsAsync();
    await plainStore.setItem(ASKED_KEY, '1');
    return toPermission(answer);
  },

  async createChannel(channel) {
    await ExpoNotifications.setNotificationChannelAsync(channel.id, {
      name: channel.name,
      ...(channel.description && { description: channel.description }),
      importance: IMPORTANCE[channel.importance],
      enableVibrate: channel.vibrationPattern !== null,
      ...(channel.vibrationPattern && { vibrationPattern: channel.vibrationPattern }),
      // `null` is silence. Without the field, the system's own sound plays.
      ...(!channel.sound && { sound: null }),
      enableLights: channel.lightColor !== undefined,
      ...(channel.lightColor && { lightColor: channel.lightColor }),
      showBadge: channel.showBadge,
      lockscreenVisibility: channel.publicOnLockScreen
        ? AndroidNotificationVisibility.PUBLIC
        : AndroidNotificationVisibility.PRIVATE,
    });
  },

  presentInForeground() {
    ExpoNotifications.setNotificationHandler({
      handleNotification: async () => ({
        shouldShowBanner: true,
        shouldShowList: true,
        shouldPlaySound: true,
        shouldSetBadge: true,
      }),
    });
  },

  async devicePushToken() {
    const { type, data } = await ExpoNotifications.getDevicePushTokenAsync();
    return { type, data: typeof data === 'string' ? data : '' };
  },
  relayPushToken: async (projectId) =>
    (await ExpoNotifications.getExpoPushTokenAsync({ projectId })).data,

  async showLocal({ title, body, data, channelId, tag }) {
    await ExpoNotifications.scheduleNotificationAsync({
      ...(tag && { identifier: tag }),
      content: { title, body, data, sound: 'default' },
      // Shown at once. Without a channel's id, Expo's module would use a channel of its own, called
      // "Miscellaneous".
      trigger: { channelId },
    });
  },

  onReceived(listener) {
    const subscription = ExpoNotifications.addNotificationReceivedListener((notification) =>
      listener(toReceived(notification)),
    );
    return () => subscription.remove();
  },
  onTapped(listener) {
    const subscription = ExpoNotifications.addNotificationResponseReceivedListener((response) =>
      listener(toTap(response)),
    );
    return () => subscription.remove();
  },
  async lastTap() {
    const response = ExpoNotifications.getLastNotificationResponse();
    return response && toTap(response);
  },
  async clearLastTap() {
    ExpoNotifications.clearLastNotificationResponse();
  },
  async shown() {
    // Android returns them in no particular order. While the app is closed, it shows pushes by
    // itself. Such a notification has no data here, and its id is an address that contains its tag.
    // A push that arrives while the app is open has its data, but its id may be any text.
    const shown = await ExpoNotifications.getPresentedNotificationsAsync();
    return shown
      .sort((a, b) => b.date - a.date)
      .map(({ request: { identifier: id, content } }) => ({
        id,
        tag: String(content.data?.tag ?? id),
      }));
  },
  async removeShown(ids) {
    await Promise.all(ids.map((id) => ExpoNotifications.dismissNotificationAsync(id)));
  },
  clearShown: () => ExpoNotifications.dismissAllNotificationsAsync(),

  // Android counts the notifications that it shows by itself. A number set here would stay on the
  // icon: nothing can remove it again, and 0 removes every notification of the app.
  setBadge: async () => undefined,
};

/** Since Android 13, an app that has never asked gets "denied", as after a refusal. */
async function toPermission({
  granted,
  canAskAgain,
  status,
}: ExpoNotifications.NotificationPermissionsStatus): Promise<NotificationPermission> {
  const isUndecided =
    !granted && canAskAgain && (await plainStore.getItem(ASKED_KEY).catch(() => null)) !== '1';
  return { granted, canAskAgain, status: isUndecided ? 'undetermined' : status };
}

function toReceived({ request, date }: ExpoNotifications.Notification): ReceivedNotification {
  const { title, body, data } = request.content;
  return { id: request.identifier, sentAt: date, title, body, data: data ?? {} };
}

function toTap({
  notification,
  actionIdentifier,
}: ExpoNotifications.NotificationResponse): NotificationTap {
  return {
    notification: toReceived(notification),
    isDefaultAction: actionIdentifier === ExpoNotifications.DEFAULT_ACTION_IDENTIFIER,
  };
}
