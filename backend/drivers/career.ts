import { DAY_MS, scheduleDay } from '@/domain/venezuelaTime';

import { percentOf } from '../ledger/money';
import { paidCents } from '../rides/ride';
import type { Ride } from '../rides/ride';
import type { World } from '../world';

/** What an ended ride adds to the career of its driver, who may have had thousands. */
export function careerStep(ride: Ride) {
  const { status, missedBy, driverRating, commissionPercent } = ride;
  const isSettled = commissionPercent !== null;
  const grossCents = isSettled ? paidCents(ride) : 0;
  return {
    taken: 1,
    completed: status === 'COMPLETED' ? 1 : 0,
    missed: missedBy === 'DRIVER' ? 1 : 0,
    ratings: driverRating ? 1 : 0,
    stars: driverRating ?? 0,
    settled: isSettled ? 1 : 0,
    grossCents,
    commissionCents: percentOf(grossCents, commissionPercent ?? 0),
  };
}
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

/** By unit and the day on which they ended. */
export const dayOfRide = ({ unitId, endedAt }: Ride): string | null =>
  unitId && endedAt !== null ? `${unitId} ${scheduleDay(endedAt)}` : null;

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
