import { metersBetween } from '@/domain/coordinates';

import { pointBetween } from './glides';

/** How often a walking passenger's position is requested: in milliseconds, and in metres walked. */
export const WALK_GPS_INTERVAL = 1000;
export const WALK_GPS_DISTANCE = 1;
export const WALK_FRAME_MS = 50;

export const LEAST_STEP_METERS = 0.6;
const LONGEST_STEP_METERS = 35;
const LONGEST_GAP_MS = 8000;
const [SHORTEST_GLIDE_MS, LONGEST_GLIDE_MS] = [350, 2200];

export const walkingDistance = metersBetween;

/** How many milliseconds the marker glides to the next position, or 0 if it jumps there. */
export function walkingDuration(gapMs: number, meters: number): number {
  const isWalk = meters >= LEAST_STEP_METERS && meters <= LONGEST_STEP_METERS;
  if (!isWalk || !Number.isFinite(gapMs) || gapMs > LONGEST_GAP_MS) return 0;
  return Math.min(LONGEST_GLIDE_MS, Math.max(SHORTEST_GLIDE_MS, gapMs * 1.05));
}

export const walkingPoint = pointBetween;
