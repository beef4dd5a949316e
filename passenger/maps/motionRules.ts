import { type Coordinates, pointOf } from '@/domain/coordinates';
import { headingDegrees } from '@/domain/geometry';

/** The usual time between two positions of a vehicle. */
export const HOME_GPS_INTERVAL_MS = 5000;
export const MAX_MOTION_GAP_MS = 20_000;
export const MAX_MOTION_JUMP_METERS = 500;
/** The reported positions of a standing vehicle differ by less than this. */
export const LEAST_MOVE_METERS = 0.8;

const LEAST_TURN_METERS = 3;
const SHORTEST_GLIDE_MS = 350;

const turned = (degrees: number) => ((degrees % 360) + 360) % 360;

/**
 * How many milliseconds the marker glides to its new place, or 0 if it jumps there. This is a
 * little longer than the wait for this position, so that the marker is still moving when the next
 * one comes.
 */
export function motionDuration(
  gapMs: number,
  meters: number,
  intervalMs = HOME_GPS_INTERVAL_MS,
): number {
  const isGlide = meters >= LEAST_MOVE_METERS && meters <= MAX_MOTION_JUMP_METERS;
  if (!isGlide || gapMs > MAX_MOTION_GAP_MS) return 0;
  const waitedMs = Number.isFinite(gapMs) && gapMs > 0 ? gapMs : intervalMs;
  const longest = Math.max(SHORTEST_GLIDE_MS, intervalMs * 1.65);
  return Math.round(Math.min(longest, Math.max(SHORTEST_GLIDE_MS, waitedMs * 1.05 + 50)));
}

/**
 * The heading of a vehicle after a move. If the move was too short to tell, the previous heading.
 */
export function motionBearing(
  from: Coordinates,
  to: Coordinates,
  previous: number,
  meters: number,
): number {
  return meters >= LEAST_TURN_METERS ? headingDegrees(pointOf(from), pointOf(to)) : previous;
}

/** The heading that a vehicle reports, or `fallback` if it is invalid. */
export function reportedBearing(value: unknown, fallback = 0): number {
  const degrees = value == null || value === '' ? NaN : Number(value);
  return Number.isFinite(degrees) && degrees >= 0 ? turned(degrees) : fallback;
}

/** Whether a demo vehicle has started a new lap. */
export const demoRestart = (previous: unknown, offset: unknown): boolean =>
  Number.isFinite(previous) &&
  Number.isFinite(offset) &&
  (offset as number) < (previous as number) - 0.1;
