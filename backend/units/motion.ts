import { distanceMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';
import type { MotionStats } from '@/domain/units';

import { iso } from '../clock';
import { placeOnLine } from '../town/onLine';
import type { TownDirection } from '../town/trayectos';
import { isVague } from './accuracy';

/** How far a unit drove in one workday, and where. */
export interface Motion {
  trustedSamples: number;
  trackingSince: number | null;
  totalMeters: number;
  routeMeters: number;
  /** Off the trayecto, on the way to an accepted stop and back. */
  detourMeters: number;
  offRouteMeters: number;
  unclassifiedMeters: number;
  /** How many times the unit has driven from one end of the trayecto to the other. */
  legs: number;
  lastEnd: 'origin' | 'destination' | null;
  /** The last position. The distance goes on from here, even after a restart. */
  lastPlace?: Sample;
}

interface Place extends Point {
  at: number;
}

interface Sample extends Place {
  accuracy: number | null;
}

const ON_ROUTE_METERS = 35;
const TERMINAL_METERS = 350;
/** Metres per second. */
const FASTEST = 50;
/** When a phone corrects its clock, two positions may be dated closer together than they are. */
const DATED_WITHIN_SECONDS = 2;

export const newMotion = (): Motion => ({
  trustedSamples: 0,
  trackingSince: null,
  totalMeters: 0,
  routeMeters: 0,
  detourMeters: 0,
  offRouteMeters: 0,
  unclassifiedMeters: 0,
  legs: 0,
  lastEnd: null,
});

/** Whether two positions are too far apart for the time between them. */
export const isLeap = (from: Place, to: Place): boolean =>
  distanceMeters(from, to) > FASTEST * ((to.at - from.at) / 1000 + DATED_WITHIN_SECONDS);

/** Adds one more position to the motion so far. */
export function addMove(
  motion: Motion,
  directions: readonly TownDirection[],
  to: Sample,
  isDetour: boolean,
): Motion {
  const from = motion.lastPlace;
  const isTrusted = !isVague(to);
  const { lat, lng, accuracy, at } = to;
  const soFar = { ...motion, lastPlace: { lat, lng, accuracy, at } };
  const measured = isTrusted
    ? {
        ...soFar,
        ...countLeg(motion, directions[0]?.line ?? [], to),
        trustedSamples: motion.trustedSamples + 1,
        trackingSince: motion.trackingSince ?? to.at,
      }
    : soFar;
  if (!from) return measured;

  // A wrong position leaps across the town, and the next one leaps back.
  if (isLeap(from, to)) return measured;
  const meters = distanceMeters(from, to);
  const kind = !isTrusted
    ? 'unclassifiedMeters'
    : directions.some(({ line }) => placeOnLine(line, to).offMeters <= ON_ROUTE_METERS)
      ? 'routeMeters'
      : isDetour
        ? 'detourMeters'
        : 'offRouteMeters';
  return {
    ...measured,
    totalMeters: measured.totalMeters + meters,
    [kind]: measured[kind] + meters,
  };
}

function countLeg({ legs, lastEnd }: Motion, line: readonly Point[], place: Point) {
  const isAt = (end: Point | undefined) => end && distanceMeters(end, place) <= TERMINAL_METERS;
  const end = isAt(line[0]) ? 'origin' : isAt(line.at(-1)) ? 'destination' : null;
  if (!end || end === lastEnd) return {};
  return { lastEnd: end, legs: lastEnd ? legs + 1 : legs } as const;
}

/** The record that the driver's screens read. */
export function motionStats(motion: Motion): MotionStats {
  return {
    version: 1,
    trustedSamples: motion.trustedSamples,
    ...(motion.trackingSince && { trackingSince: iso(motion.trackingSince) }),
    completedLaps: Math.floor(motion.legs / 2),
    completedLegs: motion.legs,
    totalMeters: Math.round(motion.totalMeters),
    routeMeters: Math.round(motion.routeMeters),
    authorizedDetourMeters: Math.round(motion.detourMeters),
    otherOffRouteMeters: Math.round(motion.offRouteMeters),
    unclassifiedMeters: Math.round(motion.unclassifiedMeters),
  };
}
