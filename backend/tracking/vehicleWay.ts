import type { Point } from '@/domain/geometry';

import { isAtOnePlace } from '../journeys/stops';
import { liveRideOf } from '../rides/ownRides';
import { directionOfRide } from '../rides/ride';
import { isOffLine, placeOnLine } from '../town/onLine';
import type { Way } from '../town/roads';
import { townPace } from '../town/townLife';
import type { World } from '../world';
import { boardingSeconds, paceOf, pickupsOn } from './pace';
import { metersAhead, sightOf } from './sight';

/**
 * A way to a place, with the distance and time that it takes the vehicle that has accepted the
 * passenger's ride, if there is one. So the passenger sees the same minutes as before the request.
 */
export function asDriven(world: World, passengerId: string, to: Point, way: Way): Way {
  const own = liveRideOf(world, passengerId);
  const unit = own?.town.units.get(own.ride.unitId);
  const direction = own && directionOfRide(own.ride);
  if (!unit || !direction) return way;
  const { town, ride } = own;
  const isPickup = isAtOnePlace(ride.meetingPoint, to);
  const foot = placeOnLine(direction.line, isPickup ? ride.meetingPoint : to);
  const sighting = sightOf(town, unit);
  const isOnLine =
    sighting?.direction.id === direction.id &&
    !isOffLine(placeOnLine(direction.line, sighting.fix));
  const ahead = isPickup && isOnLine ? metersAhead(sighting, ride.meetingPoint) : 0;
  // The vehicle stays on its line, even if that leads round a district and another way is shorter.
  const meters = Math.max(way.meters, ahead);
  const pace = paceOf(town, unit, direction);
  return {
    ...way,
    meters,
    seconds:
      (way.seconds * townPace(town.life) + meters - way.meters) / pace +
      boardingSeconds(pickupsOn(town, unit, direction), foot.alongMeters),
  };
}
