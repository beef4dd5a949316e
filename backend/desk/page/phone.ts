import type { appStateControls } from '@/device/app-state/index.simulated';
import type { backButtonControls } from '@/device/back-button/index.simulated';
import type { biometricsControls } from '@/device/biometrics/index.simulated';
import type { locationControls } from '@/device/location/index.simulated';
import type { motionControls } from '@/device/motion/index.simulated';
import type { notificationsControls } from '@/device/notifications/index.simulated';
import type { reachabilityControls } from '@/device/reachability/index.simulated';
import type { secureStoreControls } from '@/device/secure-store/index.simulated';
import type { app as appControls } from '@/device/simulated/app';

/** The controls of the simulated phone, which the app publishes in its own window. */
interface Controls {
  app: typeof appControls;
  appState: typeof appStateControls;
  backButton: typeof backButtonControls;
  biometrics: typeof biometricsControls;
  location: typeof locationControls;
  motion: typeof motionControls;
  notifications: typeof notificationsControls;
  reachability: typeof reachabilityControls;
  secureStore: typeof secureStoreControls;
}

const READ_MS = 500;
const LOAD_MS = 20;

const screen = document.querySelector('iframe') as HTMLIFrameElement;

/** Whether this page controls the browser build, and not a simulated phone. */
export const isBrowser = document.querySelector('main')?.className === 'browser';

/**
 * Whether the service is unavailable. The frame then shows the browser's own page, which scripts
 * can't reach.
 */
export const isWithoutApp = () => screen.contentDocument === null;

const app = () =>
  isWithoutApp()
    ? null
    : (screen.contentWindow as (Window & { keltoPhone?: Partial<Controls> }) | null);

/** The controls of one capability. Undefined while the app is starting. */
export const controls = <Name extends keyof Controls>(name: Name): Controls[Name] | undefined =>
  app()?.keltoPhone?.[name] as Controls[Name] | undefined;

/** Waits for the controls of a capability, which exist only once the app has loaded its code. */
export async function loadedControls<Name extends keyof Controls>(name: Name) {
  for (;;) {
    const loaded = controls(name);
    if (loaded) return loaded;
    await new Promise((resolve) => setTimeout(resolve, LOAD_MS));
  }
}

/** Calls `callback` at every start of the app, to set again what the app forgets when it ends. */
export function onStart(callback: () => void): void {
  screen.addEventListener('load', callback);
}

/** Keeps a part of this page up to date with the phone, which also changes by itself. */
export function follow(show: () => void): void {
  setInterval(() => document.hidden || show(), READ_MS);
}

export function switchOff(isOff: boolean): void {
  screen.classList.toggle('off', isOff);
}

/**
 * The address at which the app starts when this page opens. The browser build's page has an address
 * of its own. The others have that of the app's last screen (`showAddress`).
 */
export const firstAddress = () =>
  isBrowser ? '/' : location.pathname + location.search + location.hash;

export function startApp(address = '/'): void {
  // Setting the frame's `src` would add a step to this page's history.
  screen.contentWindow?.location.replace(address);
}

/** Makes the phone as good as new: without a session, stored data or permissions. */
export function forgetEverything(): void {
  for (const key of Object.keys(localStorage)) {
    if (!key.startsWith('desk.')) localStorage.removeItem(key);
  }
  sessionStorage.clear();
  startApp();
}

/** Gives this page the address of the app's screen, so that a reload comes back to it. */
export function showAddress(): void {
  const follow = () => {
    const { pathname, search, hash } = app()?.location ?? location;
    history.replaceState(null, '', pathname + search + hash);
  };
  onStart(() => {
    follow();
    const { navigation } = (app() ?? {}) as { navigation?: EventTarget };
    navigation?.addEventListener('currententrychange', follow);
  });
}
