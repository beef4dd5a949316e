import { ageOfFix } from '@/core/location/backgroundPositions';
import { within } from '@/core/tools/within';
import { appState } from '@/device/app-state';
import { location } from '@/device/location';
import type { Fix, LocationAccuracy } from '@/device/location/types';
import { type Coordinates, isOnEarth } from '@/domain/coordinates';

import { resolvePlaceLabel } from './resolvePlaceLabel';

/**
 * The passenger's position, for most passenger screens. A search never throws: its result says what
 * went wrong.
 */

export interface FoundLocation {
  status: 'ready';
  coords: Coordinates;
  label: string;
  /** Radius of uncertainty in metres, when the phone knows it. */
  accuracy: number | null;
  /** Time of the fix by this phone's clock, milliseconds since the epoch. */
  timestamp: number;
  /** Set if this isn't a fresh fix, but the last one that the phone or the app remembers. */
  cached?: true;
}

export interface MissingLocation {
  status: 'denied' | 'disabled' | 'error';
  /** Tells the passenger what is missing. */
  label: string;
  coords?: undefined;
}

export type LocationResult = FoundLocation | MissingLocation;

interface Search {
  /** Asks for the precise position if the passenger shares only an approximate one. */
  needsPrecise: boolean;
  accuracy: LocationAccuracy;
  waitMs: number;
  /** A fresh fix that is less accurate than this doesn't count. */
  vaguestMeters: number;
  lastKnown: { maxAgeMs: number; requiredAccuracyMeters: number };
}

const GENERAL: Search = {
  needsPrecise: false,
  accuracy: 'balanced',
  waitMs: 12_000,
  vaguestMeters: Infinity,
  lastKnown: { maxAgeMs: 600_000, requiredAccuracyMeters: 2000 },
};

// The driver comes to this place, so no position is better than a wrong one.
const RIDE: Search = {
  needsPrecise: true,
  accuracy: 'high',
  waitMs: 10_000,
  vaguestMeters: 150,
  lastKnown: { maxAgeMs: 45_000, requiredAccuracyMeters: 120 },
};

/** As long as a price is valid: the passenger has agreed to the pickup that it was made for. */
const POCKETED_MS = 300_000;
const LABEL_WAIT_MS = 2500;
const HERE = 'Tu ubicación actual';
const UNKNOWN_PLACE = 'Ubicación actual';

/**
 * Accurate enough to show where the passenger is. If the permission is missing, it asks for it only
 * when the passenger wants their position now (`isWanted`).
 */
export async function getLocationResult({ isWanted = true } = {}): Promise<LocationResult> {
  const failure = { status: 'error', label: 'No pudimos obtener tu ubicación' } as const;
  try {
    return (await obstacle(GENERAL, isWanted)) ?? (await find(GENERAL)) ?? failure;
  } catch {
    return failure;
  }
}

/** Accurate enough for a pickup. Asks for the permission if it is missing. */
export async function getRideLocationResult(): Promise<LocationResult> {
  const failure = { status: 'error', label: 'No pudimos confirmar tu ubicación exacta' } as const;
  try {
    return (await obstacle(RIDE)) ?? (await findForRide()) ?? rememberedForRide() ?? failure;
  } catch {
    return failure;
  }
}

export const getCurrentCoordinates = async (): Promise<Coordinates | undefined> =>
  (await getLocationResult()).coords;

async function obstacle({ needsPrecise }: Search, mayAsk = true): Promise<MissingLocation | null> {
  if (!(await location.servicesEnabled())) {
    return { status: 'disabled', label: 'Activa la ubicación del teléfono' };
  }
  const { granted, precise } = await location.foregroundPermission();
  if (granted && (precise || !needsPrecise)) return null;
  if (mayAsk && (await location.requestForegroundPermission()).granted) return null;
  return { status: 'denied', label: 'Permiso de ubicación pendiente' };
}

async function find({ accuracy, waitMs, vaguestMeters, lastKnown }: Search) {
  const fresh = await within(waitMs, location.currentFix(accuracy)).catch(() => null);
  if (fresh && !isVaguer(fresh, vaguestMeters)) return labelled(found(fresh, HERE));

  const old = await location.lastKnownFix(lastKnown);
  return old && labelled({ ...found(old, 'Última ubicación disponible'), cached: true });
}

/** Whether a fix is accurate enough to follow the passenger's steps. */
export const isExact = ({ accuracy }: Pick<FoundLocation, 'accuracy'>): boolean =>
  (accuracy ?? Infinity) <= RIDE.vaguestMeters;

/**
 * In the background, the app gets no new positions, and its time limits never run out. If the
 * passenger pockets the phone after asking for a ride, use their last known position. Otherwise the
 * request would never be sent, and they would wait in vain.
 */
function findForRide(): Promise<FoundLocation | null> {
  let stop = () => {};
  const pocketed = new Promise<FoundLocation>((resolve) => {
    const look = () => {
      const known = appState.current() === 'background' && rememberedForRide(POCKETED_MS);
      if (known) resolve(known);
    };
    stop = appState.subscribe(look);
    look();
  });
  return Promise.race([pocketed, find(RIDE)]).finally(stop);
}

const isVaguer = ({ accuracy }: Fix, meters: number) =>
  accuracy !== null && Number.isFinite(accuracy) && accuracy > meters;

function found(fix: Fix, label: string): FoundLocation {
  const { latitude, longitude, accuracy } = fix;
  const timestamp = Date.now() - ageOfFix(fix);
  return { status: 'ready', coords: { latitude, longitude }, label, accuracy, timestamp };
}

/** Remembers the fix before its label is known, so that other screens needn't wait for it. */
async function labelled(result: FoundLocation): Promise<FoundLocation> {
  rememberGpsLocation(result);
  const named = { ...result, label: await locationLabel(result.coords) };
  rememberGpsLocation(named);
  return named;
}

/**
 * The service's label for a point. The phone's own look-up isn't used: without a connection, it can
 * take a minute and holds up every other native call for as long.
 */
export const locationLabel = (point: Coordinates): Promise<string> =>
  within(LABEL_WAIT_MS, resolvePlaceLabel(point, UNKNOWN_PLACE)).catch(() => UNKNOWN_PLACE);

let remembered: FoundLocation | null = null;

const copy = (result: FoundLocation): FoundLocation => ({
  ...result,
  coords: { ...result.coords },
});

/**
 * Searches overlap, so an older fix must not replace a newer one. A fix from the future doesn't
 * count: once the phone's clock has been corrected, it would block every later one.
 */
function rememberGpsLocation(result: FoundLocation): void {
  const { coords, timestamp } = result;
  const isDated = timestamp > 0 && timestamp <= Date.now();
  if (!isOnEarth(coords) || !isDated) return;
  const known = remembered && remembered.timestamp <= Date.now() ? remembered.timestamp : 0;
  if (timestamp >= known) remembered = copy(result);
}

/** The newest fix that any screen has found, if it is recent enough. */
export function getSharedLocationResult(maxAgeMs = 120_000): FoundLocation | null {
  if (!remembered) return null;
  const age = Date.now() - remembered.timestamp;
  return age >= 0 && age <= maxAgeMs ? copy(remembered) : null;
}

function rememberedForRide(maxAgeMs = RIDE.lastKnown.maxAgeMs): FoundLocation | null {
  const { requiredAccuracyMeters } = RIDE.lastKnown;
  const result = getSharedLocationResult(maxAgeMs);
  const isExact = (result?.accuracy ?? Infinity) <= requiredAccuracyMeters;
  return result && isExact ? { ...result, cached: true } : null;
}

const WATCH = { accuracy: 'high', intervalMs: 5000, distanceMeters: 8 } as const;
const OLDEST_WATCHED_MS = 30_000;

/**
 * Follows the passenger while the home is shown. Never asks for the permission. Returns a function
 * that stops it.
 */
export function watchHomeLocation(listener: (result: FoundLocation) => void): () => void {
  let isStopped = false;
  let stopWatch = () => {};

  function receive(fix: Fix) {
    const isFresh = ageOfFix(fix) <= OLDEST_WATCHED_MS;
    if (isStopped || !isFresh || !isExact(fix) || !isOnEarth(fix)) return;
    const result = found(fix, HERE);
    rememberGpsLocation(result);
    listener(result);
  }

  async function start() {
    if (!(await location.foregroundPermission()).granted) return;
    if (isStopped || !(await location.servicesEnabled()) || isStopped) return;
    stopWatch = await location.watch(WATCH, receive);
    if (isStopped) stopWatch();
  }

  // If the watch can't start, the home keeps showing its last fix.
  void start().catch(() => undefined);
  return () => {
    isStopped = true;
    stopWatch();
  };
}
