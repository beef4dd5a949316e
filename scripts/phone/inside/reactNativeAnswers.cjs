/**
 * The modules of React Native that do real work. Others answer with the simplest value of the right
 * type.
 */

const { emit } = require('./engine');
const { isInFront } = require('./front');
const navigator = require('./navigator');
const connection = require('./network');
const { natives, diary, memory, network, later } = outer;

/** The size of the window in points, which is what layouts and touches use. */
const FRAME = { x: 0, y: 0, width: 360, height: 760 };
const SCALE = 3;
/** The window and the screen as Android describes them: in pixels, which the script converts. */
const PIXELS = {
  width: FRAME.width * SCALE,
  height: FRAME.height * SCALE,
  scale: SCALE,
  fontScale: 1,
  densityDpi: SCALE * 160,
};

const ALERT_BUTTONS = { buttonPositive: -1, buttonNegative: -2, buttonNeutral: -3 };
let alert = null;

/** The answers by module. A value that isn't a function is a constant. */
const answers = {
  ...connection,
  ...navigator.answers,
  PlatformConstants: {
    Version: 34,
    Release: '14',
    uiMode: 'normal',
    reactNativeVersion: { major: 0, minor: 86, patch: 0, prerelease: null },
  },
  DeviceInfo: {
    Dimensions: { windowPhysicalPixels: PIXELS, screenPhysicalPixels: PIXELS },
  },
  SourceCode: { scriptURL: 'assets://index.android.bundle' },
  RNCSafeAreaContext: {
    initialWindowMetrics: { insets: { top: 24, right: 0, bottom: 16, left: 0 }, frame: FRAME },
  },
  AppState: {
    initialAppState: 'active',
    getCurrentAppState: (onSuccess) => onSuccess({ app_state: 'active' }),
  },
  Appearance: { getColorScheme: () => 'light' },
  AccessibilityInfo: { isReduceMotionEnabled: (tell) => later(() => tell(false)) },
  IntentAndroid: { getInitialURL: async () => outer.launchUrl, canOpenURL: async () => true },
  ExceptionsManager: {
    reportException(data) {
      diary.crashes.push(
        Object.assign(new Error(data.message), { isFatal: data.isFatal, frames: data.stack }),
      );
    },
  },
  // There is no layout, so everything is as large as the window.
  NativeDOMCxx: {
    isConnected: () => true,
    measure: (_node, tell) => later(() => tell(0, 0, FRAME.width, FRAME.height, 0, 0)),
    measureInWindow: (_node, tell) => later(() => tell(0, 0, FRAME.width, FRAME.height)),
    measureLayout: (_node, _other, _fail, tell) =>
      later(() => tell(0, 0, FRAME.width, FRAME.height)),
    getBoundingClientRect: () => [0, 0, FRAME.width, FRAME.height],
  },
  NativeMicrotasksCxx: {
    queueMicrotask: (work) => void Promise.resolve().then(() => outer.run(work)),
  },
  NativeIdleCallbacksCxx: {
    requestIdleCallback: (work) =>
      later(() => work({ didTimeout: false, timeRemaining: () => 10 })),
  },
  RNCNetInfo: { getCurrentState: async () => reachability() },
  RNCAsyncStorage: {
    multiGet: (keys, tell) =>
      later(() =>
        tell(
          null,
          keys.map((key) => [key, memory.plain.get(key) ?? null]),
        ),
      ),
    multiSet(pairs, tell) {
      for (const [key, value] of pairs) memory.plain.set(key, value);
      later(() => tell(null));
    },
    multiRemove(keys, tell) {
      for (const key of keys) memory.plain.delete(key);
      later(() => tell(null));
    },
    getAllKeys: (tell) => later(() => tell(null, [...memory.plain.keys()])),
  },
  // Each animation ends as soon as it starts.
  NativeAnimatedModule: {
    startAnimatingNode: (id, _node, _config, tell) =>
      later(() => tell({ finished: true, animationId: id })),
    getValue: (_node, tell) => later(() => tell(0)),
    queueAndExecuteBatchedOperations: undefined,
  },
  DialogManagerAndroid: {
    buttonClicked: 'buttonClicked',
    dismissed: 'dismissed',
    ...ALERT_BUTTONS,
    // While the app is paused, the alert is dropped and nobody is told.
    showAlert: (config, _fail, tell) => void (isInFront() && (alert = { config, tell })),
  },
  WorkletsModule: {
    installTurboModule() {
      global.__workletsModuleProxy = opaque('worklets');
      return true;
    },
  },
  ReanimatedModule: {
    installTurboModule() {
      global.__reanimatedModuleProxy = opaque('reanimated');
      return true;
    },
  },
};

const reachability = () => ({
  type: network.isConnected() ? 'cellular' : 'none',
  isConnected: network.isConnected(),
  isInternetReachable: network.isConnected(),
  details: network.isConnected() ? { isConnectionExpensive: true } : {},
});
network.onChange(() => emit('netInfo.networkStatusDidChange', reachability()));

/** Stands for a native object whose results the script only passes on. */
const opaque = (name) =>
  new Proxy(
    {},
    {
      get: (_target, method) =>
        typeof method === 'symbol' ? undefined : () => ({ [name]: method }),
    },
  );

answers.NativeReactNativeFeatureFlagsCxx = Object.fromEntries(
  Object.entries(natives.flags).map(([name, value]) => [name, () => value]),
);

exports.alert = () => alert?.config ?? null;
exports.answerAlert = (text) => {
  const { config, tell } = alert;
  const button = Object.keys(ALERT_BUTTONS).find((name) => config[name] === text);
  if (!button) throw new Error(`The alert has no button "${text}": ${JSON.stringify(config)}`);
  alert = null;
  outer.run(() => tell('buttonClicked', ALERT_BUTTONS[button]));
};

exports.answers = answers;
exports.FRAME = FRAME;
