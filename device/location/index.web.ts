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
      () => undefined,
      { enableHighAccuracy: options.accuracy === 'high' },
    );
    return () => {
      navigator.geolocation.clearWatch(id);
      feed.stop();
    };
  },
};

async function permission(): Promise<PositionPermission> {
  const none = { granted: false, canAskAgain: false, precise: false };
  if (!('geolocation' in navigator)) return none;
  try {
    const { state } = await navigator.permissions.query({ name: 'geolocation' });
    const granted = state === 'granted';
    // Only its fixes show how precise a browser is.
    return { granted, canAskAgain: state !== 'denied', precise: granted };
  } catch {
    // Some browsers don't report the permission before a position has been requested.
    return { ...none, canAskAgain: true };
  }
}

function position(options: PositionOptions): Promise<GeolocationPosition> {
  return new Promise((resolve, reject) => {
    if ('geolocation' in navigator) {
      navigator.geolocation.getCurrentPosition(resolve, reject, options);
    } else {
      reject(new Error('This browser has no position.'));
    }
  });
}

const isRefusal = (error: unknown) =>
  !(error instanceof Object && 'code' in error) || error.code === 1;
