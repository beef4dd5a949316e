import { ageOfFix } from '@/core/location/backgroundPositions';
import { within } from '@/core/tools/within';
import { appState } from '@/device/app-state';
import { location } from '@/device/location';
import type { Fix, LocationAccuracy } from '@/device/location/types';
import { type Coordinates, isOnEarth } from '@/domain/coordinates';

import { resolvePlaceLabel } from './resolvePlaceLabel';

/** Where the passenger is, for every passenger screen. Nothing here fails: the result says what happened. */

export interface FoundLocation {
  status: 'ready';
  coords: Coordinates;
  label: string;
  /** Radius of uncertainty in metres, when the phone knows it. */
  accuracy: number | null;
  /** Time of the fix by this phone's clock, milliseconds since the epoch. */
  timestamp: number;
  /** Not a fresh fix: the last one that the phone or the app remembers. */
  cached?: true;
}

export interface MissingLocation {
  status: 'denied' | 'disabled' | 'error';
  /** Says to the passenger what is missing. */
  label: string;
  coords?: undefined;
}

export type LocationResult = FoundLocation | MissingLocation;

interface Search {
  /** Asks those who share an approximate position for the precise one. */
  needsPrecise: boolean;
  accuracy: LocationAccuracy;
  waitMs: number;
  /** A fresh fix that is vaguer than this is no fix. */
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

const LABEL_WAIT_MS = 2500;
const HERE = 'Tu ubicación actual';
const UNKNOWN_PLACE = 'Ubicación actual';

/**
 * Good enough to show where the passenger is. Asks for the permission when it is missing, unless nobody
 * has asked for the position just now.
 */
export async function getLocationResult({ isWanted = true } = {}): Promise<LocationResult> {
  const failure = { status: 'error', label: 'No pudimos obtener tu ubicación' } as const;
  try {
    return (await obstacle(GENERAL, isWanted)) ?? (await find(GENERAL)) ?? failure;
  } catch {
    return failure;
  }
}

/** Exact enough to be picked up at. Asks for the permission when it is missing. */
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

/** Exact enough to follow the passenger's steps. */
export const isExact = ({ accuracy }: Pick<FoundLocation, 'accuracy'>): boolean =>
  (accuracy ?? Infinity) <= RIDE.vaguestMeters;

/**
 * An app in the pocket gets no new position, and no time limit runs out there. Whoever asks for a ride and pockets
 * the phone is fetched from where they have just been: else nobody would come, and they would wait unknowing.
 */
function findForRide(): Promise<FoundLocation | null> {
  let stop = () => {};
  const pocketed = new Promise<FoundLocation>((resolve) => {
    const look = () => {
      const known = appState.current() === 'background' && rememberedForRide();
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

/** Remembered at once, so that another screen needn't wait for the name of the place. */
async function labelled(result: FoundLocation): Promise<FoundLocation> {
  rememberGpsLocation(result);
  const named = { ...result, label: await locationLabel(result.coords) };
  rememberGpsLocation(named);
  return named;
}

/**
 * What the service calls a point. The phone's own look-up is never asked: without a connection it can
 * take a minute, and holds up every other native call for as long.
 */
export const locationLabel = (point: Coordinates): Promise<string> =>
  within(LABEL_WAIT_MS, resolvePlaceLabel(point, UNKNOWN_PLACE)).catch(() => UNKNOWN_PLACE);

let remembered: FoundLocation | null = null;

const copy = (result: FoundLocation): FoundLocation => ({
  ...result,
  coords: { ...result.coords },
});

/**
 * Searches overlap: an older fix never takes the place of a newer one. A time ahead of the clock counts
 * as none, or it would block every later fix of a phone that has corrected its clock.
 */
function rememberGpsLocation(result: FoundLocation): void {
  const { coords, timestamp } = result;
  const isDated = timestamp > 0 && timestamp <= Date.now();
  if (!isOnEarth(coords) || !isDated) return;
  const known = remembered && remembered.timestamp <= Date.now() ? remembered.timestamp : 0;
  if (timestamp >= known) remembered = copy(result);
}

/** The newest fix of any screen, at once, when it is young enough. */
export function getSharedLocationResult(maxAgeMs = 120_000): FoundLocation | null {
  if (!remembered) return null;
  const age = Date.now() - remembered.timestamp;
  return age >= 0 && age <= maxAgeMs ? copy(remembered) : null;
}

function rememberedForRide(): FoundLocation | null {
  const { maxAgeMs, requiredAccuracyMeters } = RIDE.lastKnown;
  const result = getSharedLocationResult(maxAgeMs);
  const isExact = (result?.accuracy ?? Infinity) <= requiredAccuracyMeters;
  return result && isExact ? { ...result, cached: true } : null;
}

const WATCH = { accuracy: 'high', intervalMs: 5000, distanceMeters: 8 } as const;
const OLDEST_WATCHED_MS = 30_000;

/** Follows the passenger while the home shows. Never asks for the permission. Returns the way to stop. */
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

  // Without a watch the home shows its last fix.
  void start().catch(() => undefined);
  return () => {
    isStopped = true;
    stopWatch();
  };
}
