import type { Point } from '@/domain/geometry';

import { isAtOnePlace, isOpen, stopsOf } from '../journeys/stops';
import { liveRideOf } from '../rides/ownRides';
import { directionOfRide } from '../rides/ride';
import { isOffLine, placeOnLine } from '../town/onLine';
import type { Way } from '../town/roads';
import type { World } from '../world';
import { stopTimeOf } from './pace';

/**
 * A way to a place, with the distance and time that it takes the vehicle that has accepted the
 * passenger's ride, if there is one. So the passenger sees the same minutes as before the request,
 * and as the driver.
 */
export function asDriven(world: World, passengerId: string, to: Point, way: Way): Way {
  const own = liveRideOf(world, passengerId);
  const unit = own?.town.units.get(own.ride.unitId);
  const direction = own && directionOfRide(own.ride);
  if (!unit || !direction) return way;
  const { town, ride } = own;
  const fix = town.fixes.get(unit.id);
  const stop = stopsOf([ride]).find((each) => isOpen(each) && isAtOnePlace(each, to));
  // A simulated vehicle may still drive in the other direction.
  const turnsFirst = (town.vehicles.get(unit.id)?.direction ?? direction).id !== direction.id;
  if (!fix || !stop || turnsFirst) return way;
  const foot = placeOnLine(direction.line, fix);
  const ahead = stop.along - foot.alongMeters;
  return {
    ...way,
    // The vehicle stays on its line, even if that leads round a district and another way is
    // shorter.
    meters: isOffLine(foot) ? way.meters : Math.max(way.meters, ahead),
    seconds: stopTimeOf(town, unit, direction)(stop, ahead),
  };
}
