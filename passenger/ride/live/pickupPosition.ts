import { serviceNow } from '@/core/api/serviceTime';
import { tell } from '@/core/api/tell';
import { hasRecentPassengerBackgroundPublish } from '@/core/location/pickupTracking';
import { type Reading, readPosition, watchReadings } from '@/core/location/watchReadings';
import { follow } from '@/core/tools/follow';
import { appState } from '@/device/app-state';
import { placeOf } from '@/domain/coordinates';
import type { RideRequest } from '@/domain/rides';
import { WALK_GPS_DISTANCE, WALK_GPS_INTERVAL } from '@/passenger/maps/walkingMotion';

import { ridePath } from '../ridePath';
import { isPassengerAwaitingPickup } from './awaitingPickup';
import type { RideTools } from './rideTools';
import type { LiveRideState, PickupFix } from './state';

const POST_EVERY_MS = 4500;
const TASK_POSTED_MS = 9000;
const OLDEST_MS = 15_000;
const AHEAD_MS = 2000;
const VAGUEST_METERS = 50;

/**
 * The passenger's position from a reading. Null if the reading is too old, too inaccurate for a
 * walk, or no newer than `last`.
 */
export function pickupFix(reading: Reading, rideId: string, last: PickupFix | null) {
  const at = Date.parse(reading.capturedAt);
  const now = serviceNow();
  const age = now - at;
  const { accuracy = Infinity } = reading;
  const isGood =
    age <= OLDEST_MS && age >= -AHEAD_MS && accuracy >= 0 && accuracy <= VAGUEST_METERS;
  // Ignore a last position from the future. It comes from a phone whose clock was ahead, and would
  // block the correct ones that follow.
  const counts = last?.rideId === rideId && last.at <= now + AHEAD_MS;
  if (!isGood || (counts && at <= last.at)) return null;
  return { rideId, at, point: placeOf(reading) };
}

/**
 * Sends the passenger's position to Kelto while they wait, and keeps it to show how far the
 * walk still is.
 */
export function followPickup(tools: RideTools): () => void {
  const { store, get, set, adoptRide } = tools;

  function begin([rideId, , , isDemo]: ReturnType<typeof dependsOn>) {
    if (!rideId) return undefined;
    let lastTry = -Infinity;
    let isWanted = true;

    async function post({ lat, lng, speed, accuracy, capturedAt }: Reading) {
      const { autoBoardingRideId, isSeen } = get();
      const isAuthorized = autoBoardingRideId === rideId;
      if (!isAuthorized && (await hasRecentPassengerBackgroundPublish(TASK_POSTED_MS))) return;
      const ride = await tell<RideRequest>(
        ridePath(rideId, 'location'),
        {
          lat,
          lng,
          ...(speed !== undefined && { speed }),
          ...(accuracy !== undefined && accuracy >= 0 && { accuracy }),
          autoBoardingDetection: isAuthorized && isSeen && appState.current() === 'active',
          capturedAt,
        },
        // A call that hangs ends when the next one is due, since a phone sends only five calls at
        // once.
        { once: true, timeout: POST_EVERY_MS },
      );
      if (isWanted && ride?.status === 'PICKED_UP') adoptRide(ride);
    }

    /**
     * A phone that stands still reports no new position. So read it again once the connection is
     * back, because the last one may have been lost. Otherwise, the service couldn't tell whether
     * the passenger is still waiting, and the driver could charge them.
     */
    const leave = store.subscribe(
      ({ isLive }) => isLive,
      async (isLive) => {
        if (!isLive || isDemo) return;
        const reading = await readPosition().catch(() => null);
        if (reading && isWanted) await post(reading).catch(() => undefined);
      },
    );

    const stop = watchReadings(
      (reading) => {
        const fix = pickupFix(reading, rideId, get().fix);
        if (fix) set({ fix });
        const now = performance.now();
        if (isDemo || now - lastTry < POST_EVERY_MS) return;
        lastTry = now;
        post(reading).catch(() => undefined);
      },
      { accuracy: 'high', intervalMs: WALK_GPS_INTERVAL, distanceMeters: WALK_GPS_DISTANCE },
    );
    return () => {
      isWanted = false;
      leave();
      stop();
    };
  }
  return follow(store, dependsOn, begin);
}

const dependsOn = ({ ride, autoBoardingRideId, isSeen }: LiveRideState) =>
  ride && isPassengerAwaitingPickup(ride)
    ? ([ride.id, autoBoardingRideId, isSeen, ride.demo] as const)
    : (['', null, false, false] as const);
