import {
  ACTIVE_RIDE_TRACKING_KEY,
  PASSENGER_LAST_PUBLISH_KEY,
  PICKUP_TRACKING_DECLINED_KEY,
} from '@/core/storage/keys';
import { storage } from '@/core/storage/secureItems';
import { agreesTo } from '@/core/tools/agreesTo';
import { backgroundLocation } from '@/device/background-location';
import type { BackgroundUpdateOptions, LocationBatch } from '@/device/background-location/types';
import { location } from '@/device/location';
import type { Fix } from '@/device/location/types';
import { isOnEarth } from '@/domain/coordinates';

import {
  capturedAt,
  ensureUpdates,
  isRecent,
  letGoOf,
  postPosition,
  stopUpdates,
} from './backgroundPositions';

/**
 * Shows the driver where the passenger is waiting, even while the screen is off. The task posts for
 * the ride that is stored under `ACTIVE_RIDE_TRACKING_KEY`, and does nothing if there is none.
 */
export const PASSENGER_LOCATION_TASK = 'kelto-passenger-pickup-location';
export { ACTIVE_RIDE_TRACKING_KEY };

type Refusal =
  /** There is no ride to track. */
  | 'web'
  | 'foreground-denied'
  /** The passenger declined our explanation, or has already refused for this ride. */
  | 'background-declined'
  /** The system no longer asks: only the phone's settings can change this. */
  | 'background-unavailable'
  /** The passenger refused the system's request. */
  | 'background-denied'
  /** It was stopped while it was starting. */
  | 'cancelled'
  | 'task-error';

export type PickupTrackingResult =
  | { background: true; permission: 'granted' }
  | { background: false; permission: Refusal };

const UPDATES: BackgroundUpdateOptions = {
  intervalMs: 8000,
  distanceMeters: 10,
  notice: {
    title: 'Tu Kelto va por ti',
    body: 'Compartiendo ubicación solo durante la recogida',
    color: '#B6F000',
  },
};

/** The session is over, or the ride no longer needs a position. */
const RIDE_REFUSED = new Set([401, 403, 404, 409]);

/** Increases with every stop. A start that finds it changed gives up. */
let pickupTrackingGeneration = 0;

export async function startPassengerPickupTracking(
  rideRequestId: string,
): Promise<PickupTrackingResult> {
  if (!rideRequestId) return without('web');
  const generation = pickupTrackingGeneration;
  const isCancelled = () => generation !== pickupTrackingGeneration;

  if (!(await location.foregroundPermission()).granted) return without('foreground-denied');
  const refusal = await refusalOfBackground(rideRequestId);
  if (refusal) return without(refusal);
  if (isCancelled()) return without('cancelled');

  try {
    // With location off, the system would accept the start but report no positions.
    if (!(await location.servicesEnabled())) return without('task-error');
    await ensureUpdates(PASSENGER_LOCATION_TASK, UPDATES);
    if (isCancelled()) {
      await stopUpdates(PASSENGER_LOCATION_TASK).catch(() => undefined);
      return without('cancelled');
    }
    await storage.setItemAsync(ACTIVE_RIDE_TRACKING_KEY, rideRequestId);
    if (isCancelled()) {
      await stopPassengerPickupTracking();
      return without('cancelled');
    }
    return { background: true, permission: 'granted' };
  } catch {
    return without('task-error');
  }
}

const without = (permission: Refusal): PickupTrackingResult => ({ background: false, permission });

/**
 * Null if positions may be read in the background. Doesn't ask again after a refusal for the same
 * ride.
 */
async function refusalOfBackground(rideRequestId: string): Promise<Refusal | null> {
  const { granted, canAskAgain } = await backgroundLocation.permission();
  if (granted) return null;
  if ((await stored(PICKUP_TRACKING_DECLINED_KEY)) === rideRequestId) return 'background-declined';
  if (!canAskAgain) return 'background-unavailable';

  const isExplained = await explainBackgroundLocation();
  if (isExplained && (await backgroundLocation.requestPermission()).granted) return null;
  await storage.setItemAsync(PICKUP_TRACKING_DECLINED_KEY, rideRequestId).catch(() => undefined);
  return isExplained ? 'background-denied' : 'background-declined';
}

const explainBackgroundLocation = () =>
  agreesTo(
    'Ubicación durante la recogida',
    'Cuando tengas un conductor asignado, Kelto puede compartir tu ubicación con él para coordinar el punto de encuentro, incluso con la pantalla apagada o mientras utilizas otra app. El seguimiento se detiene al abordar, cancelar o terminar la recogida. Puedes continuar sin este permiso, pero el seguimiento solo funcionará mientras Kelto esté abierto.',
    { no: 'Solo mientras uso Kelto', yes: 'Permitir durante recogida' },
  );

/** Also cancels a start that is still running. Never rejects. */
export async function stopPassengerPickupTracking(): Promise<void> {
  pickupTrackingGeneration += 1;
  await forget(ACTIVE_RIDE_TRACKING_KEY);
  await forget(PASSENGER_LAST_PUBLISH_KEY);
  await stopUpdates(PASSENGER_LOCATION_TASK).catch(() => undefined);
}

export const hasRecentPassengerBackgroundPublish = (maxAgeMs = 9000) =>
  isRecent(PASSENGER_LAST_PUBLISH_KEY, maxAgeMs);

const stored = (key: string) => storage.getItemAsync(key).catch(() => null);
const forget = (key: string) => storage.deleteItemAsync(key).catch(() => undefined);

backgroundLocation.defineTask(PASSENGER_LOCATION_TASK, publishLastFix);

async function publishLastFix(batch: LocationBatch): Promise<void> {
  if ('error' in batch) return;
  const rideRequestId = await stored(ACTIVE_RIDE_TRACKING_KEY);
  const fix = batch.fixes.at(-1);
  if (!rideRequestId || !fix || !isOnEarth(fix)) return;

  // A missed position isn't worth a second try: the next one follows in seconds.
  const posted = publishLocation(rideRequestId, fix).then(async (result) => {
    if (result?.ok) {
      await storage
        .setItemAsync(PASSENGER_LAST_PUBLISH_KEY, String(Date.now()))
        .catch(() => undefined);
    } else if (result && RIDE_REFUSED.has(result.status)) {
      await stopTaskIfCurrent(rideRequestId);
    }
  });
  await letGoOf(PASSENGER_LOCATION_TASK, posted);
}

const publishLocation = (rideRequestId: string, fix: Fix) =>
  postPosition(`/client/ride-requests/${encodeURIComponent(rideRequestId)}/location`, {
    lat: fix.latitude,
    lng: fix.longitude,
    ...(Number.isFinite(fix.speed) && { speed: fix.speed }),
    ...(Number.isFinite(fix.accuracy) && { accuracy: fix.accuracy }),
    capturedAt: capturedAt(fix),
  });

/** Stops the task, unless the passenger has another ride by now. */
async function stopTaskIfCurrent(rideRequestId: string): Promise<void> {
  if ((await stored(ACTIVE_RIDE_TRACKING_KEY)) !== rideRequestId) return;
  await forget(ACTIVE_RIDE_TRACKING_KEY);
  await stopUpdates(PASSENGER_LOCATION_TASK).catch(() => undefined);
}
