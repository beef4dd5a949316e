import { DAY_MS, scheduleDay } from '@/domain/venezuelaTime';

import { NO_CAREER } from '../rides/ride';
import type { Career, Ride } from '../rides/ride';
import type { World } from '../world';

export function addCareers(parts: readonly (Career | undefined)[]): Career {
  const career = { ...NO_CAREER };
  for (const part of parts) {
    if (!part) continue;
    for (const name of Object.keys(career) as (keyof Career)[]) career[name] += part[name];
  }
  return career;
}

export const careerOf = (world: World, driverId: string): Career =>
  addCareers(
    world
      .unitsOfDriver(driverId)
      .flatMap(({ id }) => [world.careerOfUnit(id), world.formerCareers.get(id)]),
  );

/** The trips that ended today or in the `daysAgo` days before. */
export function tripsOfDays(world: World, driverId: string, daysAgo: number): Ride[] {
  const units = world.unitsOfDriver(driverId);
  const trips: Ride[] = [];
  for (let ago = 0; ago <= daysAgo; ago += 1) {
    const day = scheduleDay(world.clock.now() - ago * DAY_MS);
    for (const { id } of units) trips.push(...world.ridesOfDay(`${id} ${day}`));
  }
  return trips.filter(({ status }) => status === 'COMPLETED');
}

/**
 * Finds a ride that this driver drove; undefined if it was another driver's or is no longer in
 * memory.
 */
export function rideOfDriver(world: World, driverId: string, id: string): Ride | undefined {
  const ride = world.rides.get(id);
  return world.units.get(ride?.unitId)?.driverId === driverId ? ride : undefined;
}
