import type { Region } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';
import { type FoundLocation, isExact, type LocationResult } from '@/passenger/maps/deviceLocation';

/** Where the home thinks that the passenger is. Times are those of the phone's clock. */
export interface PassengerPlace {
  location: LocationResult;
  position: Coordinates;
  fixAt: number;
  /** The place whose name the location carries. */
  named?: Coordinates;
  /** What the service is asked about. It moves rarely, so that a walk doesn't ask at each step. */
  queryPoint: Coordinates;
  queryPointAt: number;
}

const MATURIN: Coordinates = { latitude: 9.7509, longitude: -63.1766 };

export const UNKNOWN_PLACE: PassengerPlace = {
  location: { status: 'error', label: 'Maturín · ubicación de referencia' },
  position: MATURIN,
  fixAt: 0,
  queryPoint: MATURIN,
  queryPointAt: 0,
};

const MOVED_METERS = 3;
/** Within this distance a place keeps its name. */
const NAMED_METERS = 100;
const [ASK_AGAIN_METERS, ASK_AGAIN_MS] = [60, 15_000];

/** A fresh fix: only with one can somebody be picked up. */
export const isFreshLocation = (location: LocationResult): location is FoundLocation =>
  location.status === 'ready' && !location.cached;

/** After this time without a fix the passenger may have gone elsewhere. */
export const OLD_MS = 120_000;

/** A vague place takes the place of an exact one only when that is old. */
const isWorse = ({ location, fixAt }: PassengerPlace, found: FoundLocation, now: number) =>
  isFreshLocation(location) &&
  isExact(location) &&
  !isExact(found) &&
  fixAt <= now &&
  now - fixAt < OLD_MS;

/** After an answer to "where am I?". */
export function afterSearch(
  place: PassengerPlace,
  location: LocationResult,
  now = Date.now(),
): PassengerPlace {
  if (location.status !== 'ready') return { ...place, location };
  if (isWorse(place, location, now)) return place;
  const fixAt = dated(location.timestamp, now);
  const position = location.coords;
  const named = location.cached ? undefined : position;
  if (fixAt < lastFix(place, now)) return named ? nameOf(place, named, location.label) : place;
  return { location, position, fixAt, named, queryPoint: position, queryPointAt: now };
}

/**
 * After a search that nobody asked for, while the passenger's place is known: it counts when it finds them,
 * or when the position is switched off.
 */
export function afterLook(
  place: PassengerPlace,
  location: LocationResult,
  now = Date.now(),
): PassengerPlace {
  if (location.status === 'error' || (location.status === 'ready' && location.cached)) return place;
  const isHere = location.status === 'ready' && isNamed(place, location.coords);
  return isHere ? afterFix(place, location, now) : afterSearch(place, location, now);
}

/** Takes the name from a search: the watch was quicker to find the place, but knows no names. */
function nameOf(place: PassengerPlace, named: Coordinates, label: string): PassengerPlace {
  const isThere = !isNamed(place, place.position) && isNamed({ named }, place.position);
  return isThere ? { ...place, named, location: { ...place.location, label } } : place;
}

const isNamed = ({ named }: Pick<PassengerPlace, 'named'>, position: Coordinates): boolean =>
  named !== undefined && homeGpsDistance(named, position) <= NAMED_METERS;

/** After so long away the passenger may be anywhere: the place is a remembered one until the next fix. */
const LONG_AWAY_MS = 45_000;

export const afterPause = (place: PassengerPlace, pauseMs: number): PassengerPlace =>
  pauseMs > LONG_AWAY_MS && isFreshLocation(place.location)
    ? { ...place, location: { ...place.location, cached: true as const } }
    : place;

/** After a fix of the live watch. */
export function afterFix(
  place: PassengerPlace,
  fix: FoundLocation,
  now = Date.now(),
): PassengerPlace {
  const fixAt = dated(fix.timestamp, now);
  if (fixAt <= lastFix(place, now) || isWorse(place, fix, now)) return place;
  const { location, position } = place;
  const hasMoved = homeGpsDistance(position, fix.coords) >= MOVED_METERS;
  const next = {
    ...place,
    location: { ...fix, label: isNamed(place, fix.coords) ? location.label : fix.label },
    position: hasMoved ? fix.coords : position,
    fixAt,
  };
  return asksAgainIn(next, now) === 0 ? askedHere(next, now) : next;
}

/** How many milliseconds the service is still asked about a place that was left; null for the right one. */
export function asksAgainIn(place: PassengerPlace, now = Date.now()): number | null {
  const { position, queryPoint, queryPointAt } = place;
  if (homeGpsDistance(queryPoint, position) < ASK_AGAIN_METERS) return null;
  return Math.max(0, ASK_AGAIN_MS - Math.abs(now - queryPointAt));
}

const LEFT_METERS = 300;

/**
 * Whether the passenger has gone further than anybody drives between two questions to the service: then its last
 * answer is about another place.
 */
export const hasLeft = ({ position, queryPoint }: PassengerPlace): boolean =>
  homeGpsDistance(queryPoint, position) > LEFT_METERS;

export const askedHere = (place: PassengerPlace, now = Date.now()): PassengerPlace => ({
  ...place,
  queryPoint: place.position,
  queryPointAt: now,
});

// A phone that has corrected its clock may hold fixes from the future. Taken at their word they would
// block every later one.
const dated = (timestamp: number, now: number) =>
  timestamp > 0 && timestamp <= now ? timestamp : now;
const lastFix = ({ fixAt }: PassengerPlace, now: number) => (fixAt <= now ? fixAt : 0);

const METERS_PER_DEGREE = 111_195;

/** Metres between two places that lie close together. */
export function homeGpsDistance(a: Coordinates, b: Coordinates): number {
  const narrowing = Math.cos((a.latitude * Math.PI) / 180);
  return (
    METERS_PER_DEGREE * Math.hypot(b.latitude - a.latitude, (b.longitude - a.longitude) * narrowing)
  );
}

const AROUND = 0.009;

export const regionFor = ({ latitude, longitude }: Coordinates): Region => ({
  latitude,
  longitude,
  latitudeDelta: AROUND,
  longitudeDelta: AROUND,
});
