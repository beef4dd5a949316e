/** The modules of Expo that do real work. All others answer with null. */

const { needResource } = require('./engine');
const { finish, isInFront } = require('./front');
const notifications = require('./notifications');
const { natives, memory, UNREADABLE } = outer;

const granted = async () => ({
  granted: true,
  canAskAgain: true,
  status: 'granted',
  expires: 'never',
});

/** With the permission "while in use", there is no position in the background. */
const position = async () => {
  if (isInFront()) return fix();
  throw new Error('Current location is unavailable');
};
/** Its time comes from the satellites, whatever the phone's clock says. */
const fix = () => ({
  coords: { altitude: 40, altitudeAccuracy: 3, ...memory.place },
  timestamp: outer.trueNow(),
});
exports.fix = fix;

/** The ids of those who watch the position while the app is open. */
const watches = new Set();
exports.watches = watches;

/** The answers by module. A value that isn't a function is a constant. */
exports.answers = {
  ...notifications.answers,
  ExponentConstants: {
    executionEnvironment: 'bare',
    manifest: natives.appConfig,
    statusBarHeight: 24,
    systemFonts: [],
  },
  ExpoApplication: {
    applicationId: 've.kelto.app',
    nativeApplicationVersion: '1.0.0',
    nativeBuildVersion: '1',
  },
  ExpoDevice: { isDevice: true, osName: 'Android', osVersion: '14', platformApiLevel: 34 },
  ExpoSecureStore: {
    async getValueWithKeyAsync(key) {
      if (memory.secure.get(key) === UNREADABLE) throw new Error(`Could not decrypt "${key}"`);
      return memory.secure.get(key) ?? null;
    },
    setValueWithKeyAsync: async (value, key) => void memory.secure.set(key, value),
    deleteValueWithKeyAsync: async (key) => void memory.secure.delete(key),
  },
  ExpoTaskManager: {
    EVENT_NAME: 'TaskManager.executeTask',
    isTaskRegisteredAsync: async (name) => memory.tasks.has(name),
    unregisterTaskAsync: async (name) => void memory.tasks.delete(name),
    notifyTaskFinishedAsync: async (_name, { eventId }) => finish(eventId),
  },
  ExpoLocation: {
    getForegroundPermissionsAsync: granted,
    requestForegroundPermissionsAsync: granted,
    getBackgroundPermissionsAsync: granted,
    requestBackgroundPermissionsAsync: granted,
    hasServicesEnabledAsync: async () => true,
    getProviderStatusAsync: async () => ({ locationServicesEnabled: true, gpsAvailable: true }),
    getCurrentPositionAsync: position,
    getLastKnownPositionAsync: async () => (isInFront() ? fix() : null),
    watchPositionImplAsync: async (id) => void watches.add(id),
    removeWatchAsync: async (id) => void watches.delete(id),
    startLocationUpdatesAsync: async (name, options) => void memory.tasks.set(name, options),
    stopLocationUpdatesAsync: async (name) => void memory.tasks.delete(name),
    hasStartedLocationUpdatesAsync: async (name) => memory.tasks.has(name),
  },
  ExpoFontLoader: { getLoadedFonts: () => [] },
  ExpoAsset: {
    async downloadAsync(url) {
      needResource(url);
      return `file:///cache/${url}`;
    },
  },
  ExpoLinking: { getLinkingURL: () => outer.launchUrl },
};

for (const [name, own] of Object.entries(outer.expoAnswers)) {
  Object.assign((exports.answers[name] ??= {}), own);
}
