import { ACTIVE_UNIT_KEY, DRIVER_LAST_PUBLISH_KEY } from '@/core/storage/keys';
import { deleteStoredItem, getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { agreesTo } from '@/core/tools/agreesTo';
import { backgroundLocation } from '@/device/background-location';
import type { BackgroundUpdateOptions, LocationBatch } from '@/device/background-location/types';
import { location } from '@/device/location';
import type { Fix, LocationPermission } from '@/device/location/types';
import { isOnEarth } from '@/domain/coordinates';

import {
  capturedAt,
  ensureUpdates,
  isRecent,
  letGoOf,
  postPosition,
  stopEarlierUpdates,
  stopUpdates,
} from './backgroundPositions';
import { enqueueOffline } from './offlineQueue';

/**
 * Posts the position of the unit at work, even while the app is closed. The task posts for the unit
 * that is stored under `ACTIVE_UNIT_KEY`, and posts nothing if there is none.
 */
export const LOCATION_TASK = 'kelto-driver-background-location';
export { ACTIVE_UNIT_KEY };

export interface LocationSample {
  lat: number;
  lng: number;
  /** Degrees from north. */
  heading: number | null;
  /** Metres per second. */
  speed: number | null;
  /** Metres. */
  accuracy: number | null;
  /** ISO 8601. */
  capturedAt: string;
}

const UPDATES: BackgroundUpdateOptions = {
  intervalMs: 8000,
  distanceMeters: 15,
  notice: {
    title: 'Kelto en recorrido',
    body: 'Tu unidad está compartiendo ubicación en tiempo real',
    color: '#B6F000',
  },
};

const AGAIN_MS = 10_000;

/** The service accepts no more positions of this unit: it isn't at work, or isn't this driver's. */
const UNIT_REFUSED = new Set([403, 404, 409]);

/**
 * The last positions that came before there was a unit. The newest one is posted once the unit is
 * known, because a phone that doesn't move reports no others.
 */
let early: LocationBatch | null = null;

/** A permission was refused. If the system no longer asks, only the phone's settings help. */
export class TrackingRefused extends Error {}

/** Asks for missing permissions. Rejects with a message for the driver if one is refused. */
async function allowTracking(): Promise<void> {
  const { granted, precise } = await location.requestForegroundPermission();
  if (!granted) throw new TrackingRefused('Debes permitir la ubicación para activar tu unidad.');
  if (!precise) {
    throw new TrackingRefused(
      'Permite la ubicación precisa para que los pasajeros encuentren tu unidad.',
    );
  }
  // With location off, the system would accept the start but report no positions.
  if (!(await location.servicesEnabled())) {
    throw new Error('Activa la ubicación del teléfono para activar tu unidad.');
  }
  if (!(await requestBackgroundLocationPermission()).granted) {
    throw new TrackingRefused(
      'Activa la ubicación en segundo plano para mantener la unidad visible durante la jornada.',
    );
  }
}

/**
 * Asks for the permissions and starts the updates before there is a unit to post for. The driver
 * may put the phone away while the workday starts, and the system lets no app in the background
 * start updates.
 */
export async function prepareTracking(): Promise<void> {
  await allowTracking();
  // `startBackgroundTracking` tries again, and reports a failure.
  await ensureUpdates(LOCATION_TASK, UPDATES).catch(() => undefined);
}

export async function startBackgroundTracking(unitId: string): Promise<{ background: true }> {
  await allowTracking();
  await setStoredItem(ACTIVE_UNIT_KEY, unitId);
  await ensureUpdates(LOCATION_TASK, UPDATES);
  if (early) void publishLastFix(early).catch(() => undefined);
  early = null;
  return { background: true };
}

async function requestBackgroundLocationPermission(): Promise<LocationPermission> {
  const current = await backgroundLocation.permission();
  if (current.granted) return current;
  if (!(await showBackgroundLocationDisclosure())) {
    throw new Error(
      'Necesitas permitir la ubicación en segundo plano para mantener tu unidad visible durante la jornada.',
    );
  }
  return backgroundLocation.requestPermission();
}

const showBackgroundLocationDisclosure = () =>
  agreesTo(
    'Ubicación durante tu jornada',
    'Kelto recopila y usa la ubicación de tu dispositivo para mantener tu unidad visible, actualizar tu recorrido y permitir que los pasajeros sigan tu llegada, incluso cuando la app está cerrada o no está en uso. Esta ubicación se usa mientras tu unidad está activa.',
    { no: 'Ahora no', yes: 'Continuar' },
  );

/** Starts the updates again if they ended without being stopped. Never asks the driver anything. */
export async function recoverBackgroundTracking(): Promise<{
  recovered: boolean;
  unitId: string | null;
}> {
  const unitId = await trackedUnit();
  if (!unitId) return { recovered: false, unitId: null };
  return { recovered: (await mayTrack()) && (await ensureUpdates(LOCATION_TASK, UPDATES)), unitId };
}

/** Whether updates would arrive if they were started now. Never asks the driver anything. */
const mayTrack = async () =>
  (await location.foregroundPermission()).granted &&
  (await backgroundLocation.permission()).granted &&
  (await location.servicesEnabled());

/**
 * Starts to track a unit that is already at work, as soon as the phone allows it: location may be
 * switched off. Never asks the driver anything. Returns a function that stops trying.
 */
export function keepTracking(unitId: string): () => void {
  let isWanted = true;
  const timer = setInterval(() => void tryAgain().catch(() => undefined), AGAIN_MS);
  async function tryAgain() {
    if (!(await mayTrack()) || !isWanted) return;
    await setStoredItem(ACTIVE_UNIT_KEY, unitId);
    await ensureUpdates(LOCATION_TASK, UPDATES);
    clearInterval(timer);
  }
  return () => {
    isWanted = false;
    clearInterval(timer);
  };
}

export async function stopBackgroundTracking(): Promise<void> {
  await stopUpdates(LOCATION_TASK);
  await deleteStoredItem(ACTIVE_UNIT_KEY);
  await deleteStoredItem(DRIVER_LAST_PUBLISH_KEY).catch(() => undefined);
}

export const hasRecentBackgroundPublish = (maxAgeMs = 12_000) =>
  isRecent(DRIVER_LAST_PUBLISH_KEY, maxAgeMs);

/** The unit whose position this phone posts, or null. */
export const trackedUnit = () => getStoredItem(ACTIVE_UNIT_KEY).catch(() => null);

backgroundLocation.defineTask(LOCATION_TASK, publishLastFix);

async function publishLastFix(batch: LocationBatch): Promise<void> {
  if ('error' in batch) return;
  const unitId = await trackedUnit();
  if (!unitId) early = batch;
  const fix = batch.fixes.at(-1);
  if (!unitId || !fix || !isOnEarth(fix)) return;

  const sample = toSample(fix);
  const posted = publishBackgroundLocation(unitId, sample).then(async (result) => {
    if (!result) return; // a newer position has been sent
    if (result.ok) {
      await setStoredItem(DRIVER_LAST_PUBLISH_KEY, String(Date.now())).catch(() => undefined);
    } else if (UNIT_REFUSED.has(result.status)) {
      await endTrackingOf(unitId).catch(() => undefined);
    } else {
      await enqueueOffline('LOCATION', unitId, sample).catch(() => undefined);
    }
  });
  await letGoOf(LOCATION_TASK, posted);
}

const toSample = (fix: Fix): LocationSample => ({
  lat: fix.latitude,
  lng: fix.longitude,
  heading: fix.heading,
  speed: fix.speed,
  accuracy: fix.accuracy,
  capturedAt: capturedAt(fix),
});

const publishBackgroundLocation = (unitId: string, sample: LocationSample) =>
  postPosition('/driver/location', { unitId, ...sample });

/**
 * Stops tracking the unit, unless the driver has switched to another one in the meantime. Updates
 * may also run without a unit, if they were started to end a break and that failed. An empty id
 * stops only those.
 */
export async function endTrackingOf(unitId: string): Promise<void> {
  const tracked = await trackedUnit();
  if (tracked && tracked !== unitId) return;
  await deleteStoredItem(ACTIVE_UNIT_KEY).catch(() => undefined);
  await stopUpdates(LOCATION_TASK);
}

/**
 * Stops updates without a unit, which are left if the app was closed while a workday was starting.
 * Doesn't stop those of this run, since a workday may be starting now.
 */
export const endLeftoverTracking = () => stopEarlierUpdates(LOCATION_TASK);
