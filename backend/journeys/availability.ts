import { isCreditBlocked } from '../finance/credit';
import { aimOf, isPromisedBy, othersFrom } from '../rides/aim';
import type { Ride } from '../rides/ride';
import { lastSeen } from '../units/lastSeen';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { journeyOf } from './journeys';
import { obstacleFor } from './obstacle';
import type { Awareness } from './obstacle';
import { seatsOf } from './seats';
import type { Stop } from './stops';
import { stopsNear } from './stopsNear';

/** Whether the unit could be offered a ride now, regardless of the ride's seats and places. */
export const canTakeOffers = (world: World, unit: Unit): boolean =>
  stopsBeforeOffers(world, unit)?.length === 0;

/**
 * The stops that keep the driver busy now. After them, the unit could be offered a ride. Null if
 * something else prevents it.
 */
export function stopsBeforeOffers(world: World, unit: Unit): readonly Stop[] | null {
  const journey = journeyOf(world, unit);
  const seen = lastSeen(world, unit);
  if (!journey || unit.workday?.paused !== false) return null;
  if (!seen || seen.isLost || seen.isElsewhere) return null;
  if (seatsOf(world, journey).seatsAvailable === 0) return null;
  return isCreditBlocked(world, unit.driverId) ? null : stopsNear(world, unit, journey);
}

/** Whether the unit can take this ride now. Its other offers make no difference. */
export function fits(world: World, unit: Unit, ride: Ride, driver: Awareness = 'UNAWARE'): boolean {
  // Drivers can't take their own rides: they would be paid, rated and rewarded for nothing.
  if (ride.status !== 'SEARCHING' || ride.passengerId === unit.driverId) return false;
  const aim = aimOf(world, ride);
  if ((aim && aim !== unit.id) || ride.excludedUnitId === unit.id) return false;
  const awareness = aim ? 'ASKED' : driver;
  const isPromised = isPromisedBy(world, ride, unit);
  if (!aim && !isPromised && world.clock.now() < othersFrom(world, ride)) return false;
  return obstacleFor(world, unit, ride, isPromised ? 'PROMISED' : awareness) === null;
}
