import type { Point } from '@/domain/geometry';

import { liveRideOf } from '../rides/ownRides';
import { directionOfRide } from '../rides/ride';
import { placeOnLine } from '../town/onLine';
import type { Way } from '../town/roads';
import { townPace } from '../town/townLife';
import type { World } from '../world';
import { boardingSeconds, paceOf, pickupsOn } from './pace';

/**
 * A way to a place, with the time that it takes the vehicle that has accepted the passenger's ride,
 * if there is one. So the passenger sees the same minutes as before the request.
 */
export function asDriven(world: World, passengerId: string, to: Point, way: Way): Way {
  const own = liveRideOf(world, passengerId);
  const unit = own?.town.units.get(own.ride.unitId);
  const direction = own && directionOfRide(own.ride);
  if (!unit || !direction) return way;
  const { town } = own;
  const slowness = townPace(town.life) / paceOf(town, unit, direction);
  const { alongMeters } = placeOnLine(direction.line, to);
  return {
    ...way,
    seconds:
      way.seconds * slowness + boardingSeconds(pickupsOn(town, unit, direction), alongMeters),
  };
}
