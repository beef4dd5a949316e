import type { Point } from '@/domain/geometry';

import { liveRideOf } from '../rides/ownRides';
import { directionOfRide } from '../rides/ride';
import { placeOnLine } from '../town/onLine';
import type { Way } from '../town/roads';
import { townPace } from '../town/townLife';
import type { World } from '../world';
import { boardingSeconds, paceOf, pickupsOn } from './pace';

/**
 * A way to a place as the vehicle drives it that has taken the passenger's ride, if one has: the minutes that they
 * read before go on from there.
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
