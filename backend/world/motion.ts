import { distanceMeters, nearestOnLine } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

/** How far a unit drove in one workday, and where. */
export interface Motion {
  trustedSamples: number;
  trackingSince: number | null;
  totalMeters: number;
  routeMeters: number;
  offRouteMeters: number;
  unclassifiedMeters: number;
  /** Ways from one end of the trayecto to the other. */
  legs: number;
  lastEnd: 'origin' | 'destination' | null;
}

interface Sample extends Point {
  accuracy: number | null;
  at: number;
}

const TRUSTED_METERS = 65;
const ON_ROUTE_METERS = 35;
const TERMINAL_METERS = 350;

export const newMotion = (): Motion => ({
  trustedSamples: 0,
  trackingSince: null,
  totalMeters: 0,
  routeMeters: 0,
  offRouteMeters: 0,
  unclassifiedMeters: 0,
  legs: 0,
  lastEnd: null,
});

export function addMove(motion: Motion, line: readonly Point[], from: Sample | null, to: Sample) {
  const isTrusted = to.accuracy === null || to.accuracy <= TRUSTED_METERS;
  if (isTrusted) {
    motion.trustedSamples += 1;
    motion.trackingSince ??= to.at;
    countLeg(motion, line, to);
  }
  if (!from) return;

  const meters = distanceMeters(from, to);
  motion.totalMeters += meters;
  if (!isTrusted) motion.unclassifiedMeters += meters;
  else if (nearestOnLine(line, to).offMeters <= ON_ROUTE_METERS) motion.routeMeters += meters;
  else motion.offRouteMeters += meters;
}

function countLeg(motion: Motion, line: readonly Point[], place: Point): void {
  const isAt = (end: Point | undefined) => end && distanceMeters(end, place) <= TERMINAL_METERS;
  const end = isAt(line[0]) ? 'origin' : isAt(line.at(-1)) ? 'destination' : null;
  if (!end || end === motion.lastEnd) return;
  if (motion.lastEnd) motion.legs += 1;
  motion.lastEnd = end;
}

/** The record that the driver's screens read. */
export function motionStats(motion: Motion) {
  return {
    version: 1,
    trustedSamples: motion.trustedSamples,
    ...(motion.trackingSince && { trackingSince: new Date(motion.trackingSince).toISOString() }),
    completedLaps: Math.floor(motion.legs / 2),
    completedLegs: motion.legs,
    totalMeters: Math.round(motion.totalMeters),
    routeMeters: Math.round(motion.routeMeters),
    authorizedDetourMeters: 0,
    otherOffRouteMeters: Math.round(motion.offRouteMeters),
    unclassifiedMeters: Math.round(motion.unclassifiedMeters),
  };
}
