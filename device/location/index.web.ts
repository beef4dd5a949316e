import { paced } from './pace';
import { toFix } from './toFix';
import type { Fix, Location, PositionPermission } from './types';

const FIND_WITHIN_MS = 20_000;

export const location: Location = {
  servicesEnabled: async () => 'geolocation' in navigator,
  foregroundPermission: permission,

  // Browsers can't be asked for the permission alone: they ask when a position is requested.
  async requestForegroundPermission() {
    const before = await permission();
    if (before.granted || !before.canAskAgain) return before;
    try {
      await position({ maximumAge: Infinity, timeout: FIND_WITHIN_MS });
      return { granted: true, canAskAgain: true, precise: true };
    } catch (error) {
      // Even if no position was found, the page may ask for one.
      return isRefusal(error)
        ? { ...(await permission()), granted: false, precise: false }
        : { granted: true, canAskAgain: true, precise: true };
    }
  },

  currentFix: async (accuracy) =>
    toFix(await position({ enableHighAccuracy: accuracy === 'high', timeout: FIND_WITHIN_MS })),

  async lastKnownFix({ maxAgeMs, requiredAccuracyMeters }) {
    // Without the permission the browser would ask for it, which only a request may do.
    if (!(await permission()).granted) return null;
    try {
      // With a time limit of 0, the browser returns only a position that it remembers.
      const fix = toFix(await position({ maximumAge: maxAgeMs, timeout: 0 }));
      return (fix.accuracy ?? Infinity) <= requiredAccuracyMeters ? fix : null;
    } catch {
      return null;
    }
  },

  async watch(options, listener) {
    if (!('geolocation' in navigator)) throw new Error('This browser has no position.');
    let last: Fix | null = null;
    const feed = paced(options, { read: () => last, write: (fix) => (last = fix) }, listener);
    const id = navigator.geolocation.watchPosition(
      (found) => feed.offer(toFix(found)),
      // When the browser loses the position, the same watch goes on once it is found again.
      (error) => {
        if (isRefusal(error)) isAllowed = false;
      },
      { enableHighAccuracy: options.accuracy === 'high' },
    );
    return () => {
      navigator.geolocation.clearWatch(id);
      feed.stop();
    };
  },
};

/**
 * Whether the browser's last answer shows that this page may have positions. Up to iOS 18, Safari
 * reports "prompt" even then, and the oldest versions report nothing.
 */
let isAllowed = false;

/**
 * Whether the browser doesn't ask again on a page that may have positions. Firefox, for example,
 * may ask each time, so only the reported permission counts there. All browsers on iPhones use
 * Safari's engine.
 */
const asksOnce = () => navigator.vendor === 'Apple Computer, Inc.';

async function permission(): Promise<PositionPermission> {
  if (!('geolocation' in navigator)) return { granted: false, canAskAgain: false, precise: false };
  const state = await reportedState();
  const granted = state === 'granted' || (state === 'prompt' && isAllowed && asksOnce());
  // Only its fixes show how precise a browser is.
  return { granted, canAskAgain: state !== 'denied', precise: granted };
}

async function reportedState(): Promise<PermissionState> {
  try {
    return (await navigator.permissions.query({ name: 'geolocation' })).state;
  } catch {
    // Some browsers don't report the permission.
    return 'prompt';
  }
}

function position(options: PositionOptions): Promise<GeolocationPosition> {
  return new Promise((resolve, reject) => {
    if (!('geolocation' in navigator)) {
      reject(new Error('This browser has no position.'));
      return;
    }
    navigator.geolocation.getCurrentPosition(
      (found) => {
        isAllowed = true;
        resolve(found);
      },
      (error) => {
        isAllowed = !isRefusal(error);
        reject(error);
      },
      options,
    );
  });
}

const isRefusal = (error: unknown) =>
  !(error instanceof Object && 'code' in error) || error.code === 1;
