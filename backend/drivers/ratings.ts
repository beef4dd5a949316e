import { DAY_MS } from '@/domain/venezuelaTime';

import { notNow } from '../refusal';
import type { Ride } from '../rides/ride';
import type { World } from '../world';
import { tripsOfDays } from './career';

const ASKED_FOR_DAYS = 7;

/** Trips of the last days whose passenger the driver hasn't rated; newest first. */
export const ridesToRate = (world: World, driverId: string): Ride[] =>
  tripsOfDays(world, driverId, ASKED_FOR_DAYS)
    .filter(({ passengerRating, endedAt }) => {
      const isRecent = (endedAt ?? 0) > world.clock.now() - ASKED_FOR_DAYS * DAY_MS;
      return !passengerRating && isRecent;
    })
    .sort((a, b) => (b.endedAt ?? 0) - (a.endedAt ?? 0));

/** A later rating replaces the first. */
export function ratePassenger(world: World, ride: Ride, rating: number, comment = ''): void {
  if (ride.status !== 'COMPLETED') throw notNow('Podrás calificar cuando termine el viaje.');
  world.rides.update(ride, { passengerRating: rating, passengerComment: comment });
}
