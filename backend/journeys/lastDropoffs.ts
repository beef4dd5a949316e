import { isFlexible } from '../rides/ride';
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
  if (!journey?.isAtEnd) return;
  const unasked = world
    .acceptedRides(unit.id)
    .filter(
      (ride) => ride.status === 'PICKED_UP' && isFlexible(ride) && ride.dropoffSuggestedAt === null,
    );
  if (unasked.length === 0 || !isEmptyByNow(world, journey)) return;
  const dropoffSuggestedAt = world.clock.now();
  for (const ride of unasked) world.rides.update(ride, { dropoffSuggestedAt });
}
