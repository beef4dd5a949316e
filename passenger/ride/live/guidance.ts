import { serviceNow } from '@/core/api/serviceTime';
import { follow } from '@/core/tools/follow';
import type { Coordinates } from '@/domain/coordinates';

import { askDirections } from '../directions';
import { DEFAULT_POINT } from '../places';
import { vehiclePointOf } from '../rideFacts';
import { createDriverEta } from '../walk/driverEta';
import { createWalkingGuidance } from '../walk/walkingGuidance';
import { isWalking, passengerPointOf, rideStage, tripTargetOf } from './figures';
import type { RideTools } from './rideTools';
import type { LiveRideState } from './state';

const FIX_STAYS_MS = 15_000;
const TRIP_EVERY_MS = 15_000;

/**
 * Keeps the routes that matter now: the walk to the meeting point, the vehicle's way there, and the
 * trip. They are only loaded while a screen with the ride is in front. Behind other screens, the
 * last ones are kept.
 */
export function followGuidance({ store, get, set }: RideTools): () => void {
  const eta = createDriverEta((next) => set({ eta: next }));
  const walk = createWalkingGuidance({
    recentFix: () => {
      const { fix, ride } = get();
      const isRecent = fix?.rideId === ride?.id && serviceNow() - (fix?.at ?? 0) <= FIX_STAYS_MS;
      return isRecent ? fix?.point : null;
    },
    position: () => passengerPointOf(get()) ?? DEFAULT_POINT,
    onPosition: (point) => {
      const { ride } = get();
      if (ride) set({ fix: { rideId: ride.id, point, at: serviceNow() } });
    },
    take: (next) => set({ walk: next }),
  });

  const stops = [
    follow(
      store,
      ({ ride, nowMs, isSeen }) => [ride, nowMs, isSeen] as const,
      ([ride, nowMs, isSeen]) => {
        const stage = rideStage({ ride });
        if (isSeen) eta.update(ride, stage, nowMs);
        walk.update(ride, stage, { isWalking: isWalking({ ride }), isSeen });
      },
    ),
    followTrip({ store, set }),
  ];
  return () => {
    stops.forEach((stop) => stop());
    eta.stop();
    walk.stop();
  };
}

/** Loads the trip's route at most every 15 seconds, however often the vehicle moves. */
function followTrip({ store, set }: Pick<RideTools, 'store' | 'set'>): () => void {
  let askedAt = -Infinity;

  async function ask(from: Coordinates, to: Coordinates, isWanted: () => boolean) {
    askedAt = performance.now();
    const route = await askDirections(from, to, 'driving');
    if (isWanted()) set({ tripRoute: route ?? null });
  }

  return follow(store, trip, ([rideId, isSeen, ...places]) => {
    if (!rideId) {
      set({ tripRoute: null });
      return undefined;
    }
    const [fromLat, fromLng, toLat, toLng] = places;
    if (!isSeen || fromLat === undefined || toLat === undefined) return undefined;
    const from = { latitude: fromLat, longitude: fromLng ?? 0 };
    const to = { latitude: toLat, longitude: toLng ?? 0 };
    const isSameTrip = () => trip(store.getState())[0] === rideId;
    const wait = Math.max(0, TRIP_EVERY_MS - (performance.now() - askedAt));
    const timer = setTimeout(() => void ask(from, to, isSameTrip).catch(() => undefined), wait);
    return () => clearTimeout(timer);
  });
}

function trip({ ride, isSeen }: LiveRideState) {
  const stage = rideStage({ ride });
  if (stage !== 'IN_PROGRESS' && stage !== 'NEAR_DESTINATION') return [''] as const;
  const [from, to] = [vehiclePointOf(ride), tripTargetOf(ride)];
  return [
    ride?.id ?? '',
    isSeen,
    ...(from && to ? ([from.latitude, from.longitude, to.latitude, to.longitude] as const) : []),
  ] as const;
}
