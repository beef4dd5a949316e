import { paced } from './pace';
import { toFix } from './toFix';
import type { Fix, Location, PositionPermission } from './types';

const FIND_WITHIN_MS = 20_000;

export const location: Location = {
  servicesEnabled: async () => 'geolocation' in navigator,
  foregroundPermission: permission,

  // Browsers have no question of their own for the permission: they ask when a position is wanted.
  async requestForegroundPermission() {
    const before = await permission();
    if (before.granted || !before.canAskAgain) return before;
    try {
      await position({ maximumAge: Infinity, timeout: FIND_WITHIN_MS });
      return { granted: true, canAskAgain: true, precise: true };
    } catch (error) {
      // A position that wasn't found shows as well that the page may ask for one.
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
      // Without time to look for a new position, the browser answers only one that it remembers.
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
    // How exact a browser is shows in its fixes alone.
    return { granted, canAskAgain: state !== 'denied', precise: granted };
  } catch {
    // Some browsers don't tell the permission before they are asked for a position.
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
