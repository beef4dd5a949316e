import { isFlexible } from '../rides/ride';
import type { Ride } from '../rides/ride';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { isEmptyByNow, journeyOf } from './journeys';

/**
 * Called every second. Passengers who may get off anywhere have no stop, so the driver's app doesn't
 * ask about them when everybody gets off at the end of the line. While they seem to be aboard, the
 * journey can't turn, and nobody who waits there is offered. So the driver is asked to check.
 */
export function suggestDropoffs(world: World, unit: Unit): void {
  const journey = journeyOf(world, unit);
  if (journey?.isAtEnd && isEmptyByNow(world, journey)) {
    askWhoGotOff(world, world.acceptedRides(unit.id));
  }
}

/** Asks the driver and the passengers once. Those who have a stop are asked about there. */
export function askWhoGotOff(world: World, rides: readonly Ride[]): void {
  const dropoffSuggestedAt = world.clock.now();
  for (const ride of rides) {
    const isUnasked = ride.status === 'PICKED_UP' && ride.dropoffSuggestedAt === null;
    if (isUnasked && isFlexible(ride)) world.rides.update(ride, { dropoffSuggestedAt });
  }
}
