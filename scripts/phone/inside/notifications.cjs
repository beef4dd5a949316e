/** The notifications that the phone shows, and the one whose tap opened the app. */

const { comeBack, leave } = require('./front');
const { memory, uuid, later } = outer;

const DEFAULT_ACTION = 'expo.modules.notifications.actions.DEFAULT';

// The window keeps the tap that opened the app. Each run gets a new copy, which it can clear.
let lastTap = memory.openedBy && JSON.parse(memory.openedBy);

/**
 * As on Android 13 and newer: the answer is the same whether the user has refused or was never
 * asked.
 */
const permission = () => {
  const granted = memory.mayNotify === 'yes';
  const status = granted ? 'granted' : 'denied';
  return { granted, status, canAskAgain: memory.mayNotify !== 'never', expires: 'never' };
};

exports.answers = {
  ExpoNotificationPermissionsModule: {
    getPermissionsAsync: async () => permission(),
    // The app is paused for each request, even if the system no longer asks the user.
    requestPermissionsAsync: () =>
      new Promise((resolve) => {
        leave();
        later(() => {
          if (memory.mayNotify !== 'never') memory.mayNotify = memory.willAllow;
          resolve(permission());
          comeBack();
        }, 100);
      }),
  },
  ExpoBadgeModule: {
    async setBadgeCountAsync(count) {
      if (count === 0) memory.notices.clear();
      memory.badge = count;
      return true;
    },
  },
  ExpoNotificationPresenter: {
    // Those that the system has shown without the app have lost their data, and their id isn't the
    // one that a tap reports.
    getPresentedNotificationsAsync: async () =>
      Array.from(memory.notices.values(), (notice) => {
        const { date, shownAs, request } = JSON.parse(notice);
        const { title, body } = request.content;
        const isByApp = shownAs === request.identifier;
        const lost = JSON.stringify({ 'android.title': title });
        const content = { title, body, dataString: isByApp ? request.content.dataString : lost };
        return { date, request: { identifier: shownAs, trigger: null, content } };
      }),
    async dismissNotificationAsync(identifier) {
      for (const [id, notice] of memory.notices)
        if (JSON.parse(notice).shownAs === identifier) memory.notices.delete(id);
    },
    dismissAllNotificationsAsync: async () => memory.notices.clear(),
  },
  ExpoNotificationsEmitter: {
    getLastNotificationResponse: () => lastTap,
    clearLastNotificationResponse: () => void (lastTap = null),
  },
  NotificationsServerRegistrationModule: { getInstallationIdAsync: async () => 'this-phone' },
  ExpoPushTokenManager: { getDevicePushTokenAsync: async () => 'device-token' },
};

/**
 * Delivers a push while the app isn't open. The system shows it, and the script isn't told. With
 * `isByApp`, it is one that the app has shown while it was open.
 */
exports.arrive = ({ title, body = '', data = {}, tag, isByApp = false }) => {
  const identifier = uuid();
  const content = { title, body, dataString: JSON.stringify(data) };
  const shownTag = encodeURIComponent(tag ?? `FCM-Notification:${uuid()}`);
  const shownAs = isByApp
    ? identifier
    : `expo-notifications://foreign_notifications?tag=${shownTag}&id=0`;
  const notice = { date: Date.now(), shownAs, request: { identifier, trigger: null, content } };
  memory.notices.set(identifier, JSON.stringify(notice));
  return identifier;
};

/** Taps a notification, which opens the app or brings it to the front. */
exports.tap = (identifier) => {
  const notification = JSON.parse(memory.notices.get(identifier));
  memory.notices.delete(identifier);
  lastTap = { actionIdentifier: DEFAULT_ACTION, notification };
  memory.openedBy = JSON.stringify(lastTap);
  const { ExpoNotificationsEmitter } = global.expo.modules;
  outer.run(() => ExpoNotificationsEmitter.emit('onDidReceiveNotificationResponse', lastTap));
};
