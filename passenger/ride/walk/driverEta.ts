import { serviceNow } from '@/core/api/serviceTime';
import { createOneLoad } from '@/core/tools/oneLoad';
import { arrivalMinutes } from '@/domain/arrival';
import type { RideRequest } from '@/domain/rides';
import type { Ms } from '@/domain/values';

import { askDirections, routeFigures } from '../directions';
import { isVehicleFresh, meetingPointOf, vehiclePointOf } from '../rideFacts';
import { isPickupStage, type PlannerStage } from '../stage';

/** How far the vehicle is from the meeting point. */
export interface DriverEta {
  km: number;
  /** At least 1. */
  minutes: number;
  arrival: ArrivalSample;
}

/**
 * When a vehicle should reach the meeting point, and when that was calculated, both in the
 * service's time.
 */
export interface ArrivalSample {
  rideId: string;
  journeyId: string;
  deadline: Ms;
  sampledAt: Ms;
}

const ASK_EVERY_MS = 15_000;
/**
 * How soon a failed request is repeated. Otherwise, a vehicle that stands still would show no
 * arrival for a while.
 */
const ASK_AGAIN_MS = 2000;
/**
 * An older arrival is dropped. It gets that old because nothing is requested while the passenger is
 * on other screens.
 */
const OLDEST_MS = 45_000;

/**
 * Keeps the arrival of the assigned vehicle. Call `update` whenever the ride or the clock changes:
 * it requests the route again once the vehicle has moved or 15 seconds have passed.
 *
 * Only one request runs at a time. On a slow connection, positions come faster than answers, and if
 * each one started a new request, no answer would ever count.
 */
export function createDriverEta(take: (eta: DriverEta | null) => void) {
  const questions = createOneLoad();
  let [subject, asked] = ['', ''];
  let againAt = Infinity;
  let toldAt = Infinity;

  function forget() {
    questions.drop();
    if (subject) take(null);
    [subject, asked] = ['', ''];
    toldAt = Infinity;
  }

  return {
    update(ride: RideRequest | null | undefined, stage: PlannerStage, now = serviceNow()): void {
      const [from, to] = [vehiclePointOf(ride), meetingPointOf(ride)];
      const isComing =
        ride?.status === 'MATCHED' &&
        isPickupStage(stage) &&
        stage !== 'DRIVER_ARRIVED' &&
        !ride.pickupPossiblyMissed &&
        isVehicleFresh(ride, now);
      if (!isComing || !from || !to) return forget();

      const { id: rideId, matchedJourney } = ride;
      const journeyId = matchedJourney?.id ?? '';
      const next = JSON.stringify([rideId, journeyId, to]);
      // An answer about another journey or meeting point doesn't count for this one.
      if (next !== subject || now - toldAt > OLDEST_MS) forget();
      subject = next;

      const question = JSON.stringify([subject, from, stage, Math.floor(now / ASK_EVERY_MS)]);
      if (question === asked && now < againAt) return;
      void questions.run(
        async () => {
          asked = question;
          againAt = Infinity;
          return askDirections(from, to, 'driving').catch(() => {
            againAt = serviceNow() + ASK_AGAIN_MS;
            return undefined;
          });
        },
        (route) => {
          const { meters, seconds } = routeFigures(route);
          const minutes = arrivalMinutes(seconds);
          const sampledAt = serviceNow();
          toldAt = sampledAt;
          const arrival = { rideId, journeyId, deadline: sampledAt + seconds * 1000, sampledAt };
          take(seconds > 0 ? { km: meters / 1000, minutes, arrival } : null);
        },
      );
    },
    stop: forget,
  };
}
