import { distanceMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import type { World } from '../world';
import type { Ride } from './ride';
import { boardPassenger, changeRide } from './rides';

/** Where a passenger's phone was last, and what its way tells. */
export interface PassengerFix extends Point {
  at: number;
  /** Where it began to move along with the vehicle. */
  besideSince: Point | null;
  /** How many times in a row it was far from the vehicle that it sits in. */
  timesAway: number;
}

const BESIDE_METERS = 25;
const RIDDEN_METERS = 60;
const AWAY_METERS = 80;

interface Sent extends Point {
  autoBoardingDetection?: boolean;
  dropoffDetection?: boolean;
}

export function followPassenger(world: World, ride: Ride, sent: Sent): void {
  const { lat, lng, autoBoardingDetection, dropoffDetection } = sent;
  const last = world.passengerFixes.get(ride.id);
  const vehicle = world.fixes.get(ride.unitId ?? '');
  const meters = vehicle ? distanceMeters(vehicle, sent) : Infinity;
  const isBeside = ride.arrivedAt !== null && meters <= BESIDE_METERS;
  const isAway = dropoffDetection === true && vehicle !== undefined && meters > AWAY_METERS;
  const fix = {
    lat,
    lng,
    at: world.clock.now(),
    besideSince: isBeside ? (last?.besideSince ?? { lat, lng }) : null,
    timesAway: isAway ? (last?.timesAway ?? 0) + 1 : 0,
  };
  world.passengerFixes.set(ride.id, fix);

  const { besideSince } = fix;
  const hasRidden = besideSince !== null && distanceMeters(besideSince, sent) >= RIDDEN_METERS;
  // Only a fare that is held can be spent without the driver.
  const isSimple = ride.paymentStatus === 'HELD' && ride.partySize === 1 && !ride.exclusive;
  if (ride.status === 'MATCHED' && autoBoardingDetection && hasRidden && isSimple) {
    boardPassenger(world, ride);
  }
  if (ride.status === 'PICKED_UP' && fix.timesAway >= 2 && !ride.dropoffSuggestedAt) {
    changeRide(world, ride, { dropoffSuggestedAt: fix.at });
  }
}
