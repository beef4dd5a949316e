import { DAY_MS, scheduleDay } from '@/domain/venezuelaTime';

import type { careerStep, Ride } from '../rides/ride';
import type { World } from '../world';

type Career = ReturnType<typeof careerStep>;

export function careerOf(world: World, driverId: string): Career {
  const career: Career = {
    taken: 0,
    completed: 0,
    missed: 0,
    ratings: 0,
    stars: 0,
    settled: 0,
    grossCents: 0,
    commissionCents: 0,
  };
  for (const { id } of world.unitsOfDriver(driverId)) {
    const part = world.careerOfUnit(id);
    if (!part) continue;
    for (const name of Object.keys(career) as (keyof Career)[]) career[name] += part[name];
  }
  return career;
}

/** The trips that ended today and on so many days before. */
export function tripsOfDays(world: World, driverId: string, daysAgo: number): Ride[] {
  const units = world.unitsOfDriver(driverId);
  const trips: Ride[] = [];
  for (let ago = 0; ago <= daysAgo; ago += 1) {
    const day = scheduleDay(world.clock.now() - ago * DAY_MS);
    for (const { id } of units) trips.push(...world.ridesOfDay(`${id} ${day}`));
  }
  return trips.filter(({ status }) => status === 'COMPLETED');
}

/** Of any time, when this driver drove it. */
export function rideOfDriver(world: World, driverId: string, id: string): Ride | undefined {
  const ride = world.rides.get(id);
  return world.units.get(ride?.unitId)?.driverId === driverId ? ride : undefined;
}
