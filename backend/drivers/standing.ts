import type { Ride } from '../rides/ride';
import type { World } from '../world';
import { LEVELS } from './levels';
import type { Level } from './levels';

/** What a driver's rides say about them. */
export interface Standing {
  completedTrips: number;
  ratingCount: number;
  /** 0 without ratings. */
  ratingAverage: number;
  /** Passengers whom the driver didn't fetch, by their own word. */
  pickupReports: number;
  pickupConfirmed: number;
  level: Level;
  nextLevel: Level | null;
}

export const ridesOfDriver = (world: World, driverId: string): Ride[] =>
  world.unitsOfDriver(driverId).flatMap(({ id }) => world.ridesOfUnit(id));

export function standingOf(world: World, driverId: string): Standing {
  const rides = ridesOfDriver(world, driverId);
  const ratings = rides.flatMap(({ driverRating }) => driverRating ?? []);
  const ratingAverage = average(ratings);
  const completedTrips = rides.filter(({ status }) => status === 'COMPLETED').length;
  const reached = LEVELS.findLastIndex(
    ({ minTrips, minScore }) => completedTrips >= minTrips && ratingAverage >= minScore,
  );
  return {
    completedTrips,
    ratingCount: ratings.length,
    ratingAverage,
    pickupReports: rides.filter(({ missedBy }) => missedBy === 'DRIVER').length,
    pickupConfirmed: rides.filter(({ boardedAt }) => boardedAt).length,
    level: LEVELS[reached] as Level,
    nextLevel: LEVELS[reached + 1] ?? null,
  };
}

/** Two decimals, as people read it. */
export const average = (ratings: readonly number[]): number =>
  Math.round((ratings.reduce((sum, rating) => sum + rating, 0) / (ratings.length || 1)) * 100) /
  100;
