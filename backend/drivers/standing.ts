import { DAY_MS } from '@/domain/venezuelaTime';

import type { World } from '../world';
import { careerOf } from './career';
import { LEVELS } from './levels';
import type { Level } from './levels';

/** The figures that each level requires, as a driver has reached them. */
export type Reached = Pick<
  Level,
  'minTrips' | 'minRatings' | 'minScore' | 'minReliability' | 'minDays'
>;

/** A driver's figures, calculated from their rides. */
export interface Standing {
  completedTrips: number;
  ratingCount: number;
  /** 0 without ratings. */
  ratingAverage: number;
  /** How many passengers this driver failed to pick up, through their own fault. */
  pickupReports: number;
  reliabilityPct: number;
  memberDays: number;
  reached: Reached;
  level: Level;
  nextLevel: Level | null;
}

export function standingOf(world: World, driverId: string): Standing {
  const { taken, completed, missed, ratings, stars } = careerOf(world, driverId);
  const ratingAverage = average(stars, ratings);
  // Rides that failed for other reasons don't count against the driver.
  const reliabilityPct = taken > 0 ? Math.round((100 * (taken - missed)) / taken) : 100;
  const now = world.clock.now();
  const memberMs = now - (world.accounts.get(driverId)?.createdAt ?? now);
  // After the clock was set back, the days would be negative. No level would fit then, and no ride
  // could end.
  const memberDays = Math.max(0, Math.floor(memberMs / DAY_MS));
  const reached: Reached = {
    minTrips: completed,
    minRatings: ratings,
    minScore: ratingAverage,
    minReliability: reliabilityPct,
    minDays: memberDays,
  };
  const level = LEVELS.findLastIndex((each) => isReached(each, reached));
  return {
    completedTrips: completed,
    ratingCount: ratings,
    ratingAverage,
    pickupReports: missed,
    reliabilityPct,
    memberDays,
    reached,
    level: LEVELS[level] as Level,
    nextLevel: LEVELS[level + 1] ?? null,
  };
}

/** Every requirement must be met: a high figure doesn't make up for a low one. */
const isReached = (level: Level, reached: Reached): boolean =>
  (Object.keys(reached) as (keyof Reached)[]).every((name) => reached[name] >= level[name]);

/** Rounded to two decimals, as people read it; 0 when there is nothing to count. */
export const average = (sum: number, count: number): number =>
  Math.round((100 * sum) / (count || 1)) / 100;
