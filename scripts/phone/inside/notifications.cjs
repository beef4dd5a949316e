/** The notices that the phone shows, and the one whose tap opened the app. */

const { comeBack, leave } = require('./front');
const { memory, uuid, later } = outer;

const DEFAULT_ACTION = 'expo.modules.notifications.actions.DEFAULT';

// What opened the app stays with its window. Each run is handed it anew, and can forget its own copy.
let lastTap = memory.openedBy && JSON.parse(memory.openedBy);

/** As from Android 13 on: who was never asked is told the same as who has refused. */
const permission = () => {
  const granted = memory.mayNotify === 'yes';
  const status = granted ? 'granted' : 'denied';
  return { granted, status, canAskAgain: memory.mayNotify !== 'never', expires: 'never' };
};

exports.answers = {
  ExpoNotificationPermissionsModule: {
    getPermissionsAsync: async () => permission(),
    // The app is paused for each question, also for one that the system doesn't show any more.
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
    getPresentedNotificationsAsync: async () =>
      Array.from(memory.notices.values(), (notice) => JSON.parse(notice)),
    dismissAllNotificationsAsync: async () => memory.notices.clear(),
  },
  ExpoNotificationsEmitter: {
    getLastNotificationResponse: () => lastTap,
    clearLastNotificationResponse: () => void (lastTap = null),
  },
  NotificationsServerRegistrationModule: { getInstallationIdAsync: async () => 'this-phone' },
  ExpoPushTokenManager: { getDevicePushTokenAsync: async () => 'device-token' },
};

/** A push comes while the app isn't open: the system shows it, and the script hears nothing. */
exports.arrive = ({ title, body = '', data = {} }) => {
  const identifier = uuid();
  const content = { title, body, dataString: JSON.stringify(data) };
  const notice = { date: Date.now(), request: { identifier, trigger: null, content } };
  memory.notices.set(identifier, JSON.stringify(notice));
  return identifier;
};

/** Opens the app, or brings it to the front. */
exports.tap = (identifier) => {
  const notification = JSON.parse(memory.notices.get(identifier));
  memory.notices.delete(identifier);
  lastTap = { actionIdentifier: DEFAULT_ACTION, notification };
  memory.openedBy = JSON.stringify(lastTap);
  const { ExpoNotificationsEmitter } = global.expo.modules;
  outer.run(() => ExpoNotificationsEmitter.emit('onDidReceiveNotificationResponse', lastTap));
};
