import { DAY_MS } from '@/domain/venezuelaTime';

import type { World } from '../world';
import { careerOf } from './career';
import { LEVELS } from './levels';
import type { Level } from './levels';

/** What each level asks for, and what a driver has reached of it. */
export type Reached = Pick<
  Level,
  'minTrips' | 'minRatings' | 'minScore' | 'minReliability' | 'minDays'
>;

/** What a driver's rides say about them. */
export interface Standing {
  completedTrips: number;
  ratingCount: number;
  /** 0 without ratings. */
  ratingAverage: number;
  /** Passengers whom the driver didn't fetch, by their own word. */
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
  // Only what the driver themselves gave up counts against them.
  const reliabilityPct = taken > 0 ? Math.round((100 * (taken - missed)) / taken) : 100;
  const now = world.clock.now();
  const memberMs = now - (world.accounts.get(driverId)?.createdAt ?? now);
  // A clock that was put back must not cost a driver the first level: every ride's end asks for it.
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

/** All of it: no strength makes up for another. */
const isReached = (level: Level, reached: Reached): boolean =>
  (Object.keys(reached) as (keyof Reached)[]).every((name) => reached[name] >= level[name]);

/** Two decimals, as people read it; 0 of none. */
export const average = (sum: number, count: number): number =>
  Math.round((100 * sum) / (count || 1)) / 100;
