import * as ExpoNotifications from 'expo-notifications';

import type {
  NotificationChannel,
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

export const notifications: Notifications = {
  async permission() {
    const { granted, canAskAgain, status } = await ExpoNotifications.getPermissionsAsync();
    return { granted, canAskAgain, status };
  },
  async requestPermission() {
    const { granted, canAskAgain, status } = await ExpoNotifications.requestPermissionsAsync();
    return { granted, canAskAgain, status };
  },

  async createChannel(channel) {
    await ExpoNotifications.setNotificationChannelAsync(channel.id, {
      name: channel.name,
      ...(channel.description && { description: channel.description }),
      importance: IMPORTANCE[channel.importance],
      enableVibrate: channel.vibrationPattern !== null,
      ...(channel.vibrationPattern && { vibrationPattern: channel.vibrationPattern }),
      // Left out, the system's own sound plays; a name would be looked for among the app's files.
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

  async showLocal({ title, body, data }) {
    await ExpoNotifications.scheduleNotificationAsync({
      content: { title, body, data, sound: 'default' },
      trigger: null,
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

  async setBadge(count) {
    // Android's half takes a count of 0 for the wish to remove every notice of the app.
    if (count === 0 && (await ExpoNotifications.getPresentedNotificationsAsync()).length > 0)
      return;
    await ExpoNotifications.setBadgeCountAsync(count);
  },
};

function toReceived({ request }: ExpoNotifications.Notification): ReceivedNotification {
  const { title, body, data } = request.content;
  return { id: request.identifier, title, body, data: data ?? {} };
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
