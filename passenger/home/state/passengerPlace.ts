import type { Region } from '@/device/map/types';
import { type Coordinates, metersBetween, TOWN_CENTER } from '@/domain/coordinates';
import { type FoundLocation, isExact, type LocationResult } from '@/passenger/maps/deviceLocation';

/** The passenger's place, as far as the home knows it. Times are by the phone's clock. */
export interface PassengerPlace {
  location: LocationResult;
  position: Coordinates;
  fixAt: number;
  /** The point to which the location's label belongs. */
  named?: Coordinates;
  /**
   * The point about which the service is asked. It changes rarely, so that a walk doesn't cause a
   * request at each step.
   */
  queryPoint: Coordinates;
  queryPointAt: number;
}

export const UNKNOWN_PLACE: PassengerPlace = {
  location: { status: 'error', label: 'Maturín · ubicación de referencia' },
  position: TOWN_CENTER,
  fixAt: 0,
  queryPoint: TOWN_CENTER,
  queryPointAt: 0,
};

const MOVED_METERS = 3;
/** Within this distance, a place keeps its name. */
const NAMED_METERS = 100;
const [ASK_AGAIN_METERS, ASK_AGAIN_MS] = [60, 15_000];

/** Whether the phone has just measured this position, instead of remembering an older one. */
export const isFreshLocation = (location: LocationResult): location is FoundLocation =>
  location.status === 'ready' && !location.cached;

/** After this time without a fix, the passenger may have gone elsewhere. */
export const OLD_MS = 120_000;

/** Whether the new position is too inaccurate to replace an exact one that is still recent. */
const isWorse = ({ location, fixAt }: PassengerPlace, found: FoundLocation, now: number) =>
  isFreshLocation(location) &&
  isExact(location) &&
  !isExact(found) &&
  fixAt <= now &&
  now - fixAt < OLD_MS;

/** The place after a search for the passenger. */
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
 * The place after a search that the passenger didn't ask for, while their position is known. Such a
 * search only counts if it finds them, or if the position is switched off or no longer allowed.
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

/**
 * Takes only the name from a search. The watch has found the place before it, but knows no names.
 */
function nameOf(place: PassengerPlace, named: Coordinates, label: string): PassengerPlace {
  const isThere = !isNamed(place, place.position) && isNamed({ named }, place.position);
  return isThere ? { ...place, named, location: { ...place.location, label } } : place;
}

const isNamed = ({ named }: Pick<PassengerPlace, 'named'>, position: Coordinates): boolean =>
  named !== undefined && metersBetween(named, position) <= NAMED_METERS;

/**
 * After this time in the background, the passenger may be anywhere. Their place then counts as a
 * remembered one until the next fix.
 */
const LONG_AWAY_MS = 45_000;

export const afterPause = (place: PassengerPlace, pauseMs: number): PassengerPlace =>
  pauseMs > LONG_AWAY_MS && isFreshLocation(place.location)
    ? { ...place, location: { ...place.location, cached: true as const } }
    : place;

/** The place after a fix of the live watch. */
export function afterFix(
  place: PassengerPlace,
  fix: FoundLocation,
  now = Date.now(),
): PassengerPlace {
  const fixAt = dated(fix.timestamp, now);
  if (fixAt <= lastFix(place, now) || isWorse(place, fix, now)) return place;
  const { location, position } = place;
  const hasMoved = metersBetween(position, fix.coords) >= MOVED_METERS;
  const next = {
    ...place,
    location: { ...fix, label: isNamed(place, fix.coords) ? location.label : fix.label },
    position: hasMoved ? fix.coords : position,
    fixAt,
  };
  return asksAgainIn(next, now) === 0 ? askedHere(next, now) : next;
}

/**
 * In how many milliseconds the service should be asked about the passenger's new place. Null if it
 * is already asked about the right one.
 */
export function asksAgainIn(place: PassengerPlace, now = Date.now()): number | null {
  const { position, queryPoint, queryPointAt } = place;
  if (metersBetween(queryPoint, position) < ASK_AGAIN_METERS) return null;
  return Math.max(0, ASK_AGAIN_MS - Math.abs(now - queryPointAt));
}

const LEFT_METERS = 300;

/**
 * Whether the passenger has gone further than anybody drives between two requests. The service's
 * last answer is then about another place.
 */
export const hasLeft = ({ position, queryPoint }: PassengerPlace): boolean =>
  metersBetween(queryPoint, position) > LEFT_METERS;

export const askedHere = (place: PassengerPlace, now = Date.now()): PassengerPlace => ({
  ...place,
  queryPoint: place.position,
  queryPointAt: now,
});

// A phone that has corrected its clock may hold fixes from the future. Their own time would block
// every later fix.
const dated = (timestamp: number, now: number) =>
  timestamp > 0 && timestamp <= now ? timestamp : now;
const lastFix = ({ fixAt }: PassengerPlace, now: number) => (fixAt <= now ? fixAt : 0);

const AROUND = 0.009;

export const regionFor = ({ latitude, longitude }: Coordinates): Region => ({
  latitude,
  longitude,
  latitudeDelta: AROUND,
  longitudeDelta: AROUND,
});
