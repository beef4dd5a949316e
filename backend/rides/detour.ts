import type { PlaceOnLine, Point } from '@/domain/geometry';

import { isOffLine, placeOnLine, samePlace } from '../town/onLine';
import { quickestWay } from '../town/roads';
import type { TownLife } from '../town/townLife';
import type { World } from '../world';
import { directionOfRide } from './ride';
import type { Ride } from './ride';

const BASE_CENTS = 50;
const CENTS_PER_KM = 40;
/** A place this close to the line counts as being on it. */
const ON_LINE_METERS = 60;

/**
 * What it takes to leave the line for a place and to come back. All zero for a place on the line,
 * except for `offMeters`.
 */
export interface Detour {
  /** From the place to the line. */
  offMeters: number;
  meters: number;
  seconds: number;
  cents: number;
}

const known = new WeakMap<PlaceOnLine, Detour>();

/**
 * Calculates the way to a place only once, because drivers' screens ask for the same places all the
 * time.
 */
export function detourTo(life: TownLife, line: readonly Point[], place: Point): Detour {
  const at = samePlace(place);
  const foot = placeOnLine(line, at);
  // The town's speed may change, so keep the time for its usual speed.
  const detour = known.get(foot) ?? measure({ ...life, speed: 1 }, foot, at);
  known.set(foot, detour);
  return { ...detour, seconds: detour.seconds / life.speed };
}

function measure(life: TownLife, { point, offMeters }: PlaceOnLine, place: Point): Detour {
  if (offMeters <= ON_LINE_METERS) return { offMeters, meters: 0, seconds: 0, cents: 0 };
  // The line may pass here again later, and nobody drives around a whole district for a detour.
  const way = quickestWay(life, point, place);
  const meters = 2 * way.meters;
  const cents = BASE_CENTS + CENTS_PER_KM * Math.ceil(meters / 1000);
  return { offMeters, meters, seconds: 2 * way.seconds, cents };
}

/** Whether the ride's vehicle has left its line for a door, and isn't back yet. */
export function isOnDetour(world: World, ride: Ride, place: Point): boolean {
  const hasTurnedOff = world.journeys.get(ride.journeyId ?? '')?.branchStopId != null;
  return hasTurnedOff && isOffLine(placeOnLine(directionOfRide(ride)?.line ?? [], place));
}
