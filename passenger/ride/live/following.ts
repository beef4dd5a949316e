import type { ApiError } from '@/core/api/errors';
import { read } from '@/core/api/read';
import { follow } from '@/core/tools/follow';
import { createInOrder } from '@/core/tools/inOrder';
import type { RideRequest } from '@/domain/rides';

import { finiteLatLng } from '../places';
import { ridePath } from '../ridePath';
import { isCompletedRide, isLiveRideRequest } from '../stage';
import { type Adoption, shareActive } from './adoption';
import type { RideRealtimeEvent } from './rideChannel';
import type { LiveRideState, LiveRideStore } from './state';

const PERIOD_MS = { live: 12_000, alone: 4000 };
const UNKNOWN = [404, 410];

/** Keeps the ride up to date: by polling, and at once when the service reports a change. */
export function createFollowing(store: LiveRideStore, { adoptRide: adopt, settle }: Adoption) {
  const answers = createInOrder();
  const { getState: get, setState: set } = store;

  /** Reads the ride. The answer is ignored if a later request has already been answered. */
  async function look(rideId: string): Promise<void> {
    const isNews = answers.ask();
    const ride = await read<RideRequest>(ridePath(rideId), { retry: false });
    // An event about an old trip, such as its late payment, must not bring it back to the screen.
    const isOldTrip = isCompletedRide(ride) && get().ride?.id !== rideId;
    if (!isOldTrip && isNews()) adopt(ride);
  }

  /**
   * Adopts a record that came with the answer to an action. Answers to earlier requests are then
   * ignored.
   */
  function adoptRide(ride: RideRequest): boolean {
    answers.ask()();
    return adopt(ride);
  }

  const isUnknown = (failure: unknown) =>
    UNKNOWN.includes((failure as ApiError | null)?.status ?? 0);

  async function refresh() {
    const { ride } = get();
    if (ride) await look(ride.id);
  }

  function poll([rideId, , isDemo, isLive]: ReturnType<typeof pollingDependsOn>) {
    if (!rideId) return undefined;
    let isLooking = false;
    const tick = async () => {
      if (isLooking) return;
      isLooking = true;
      await look(rideId).catch((failure) => {
        if (isDemo && isUnknown(failure)) settle(rideId, 'GONE');
      });
      isLooking = false;
    };
    const timer = setInterval(
      () => void tick(),
      isLive && !isDemo ? PERIOD_MS.live : PERIOD_MS.alone,
    );
    return () => clearInterval(timer);
  }

  /**
   * After a gap in the connection, finds out whether there is another ride, and what has become of
   * this one.
   */
  async function resync() {
    const shown = get().ride;
    const isNews = answers.ask();
    const active = await read<RideRequest | null>(ridePath('active'), { retry: false });
    if (active && isLiveRideRequest(active)) {
      if (active.id !== get().ride?.id || isNews()) adopt(active);
      return;
    }
    if (!shown || get().ride?.id !== shown.id) return;
    // This includes finished trips: their cash may have been confirmed in the meantime.
    await look(shown.id).catch((failure) => {
      if (isUnknown(failure) && !isCompletedRide(shown)) settle(shown.id, 'GONE');
    });
  }

  /**
   * Moves the vehicle without reading the whole ride again, since its position changes too often
   * for that.
   */
  function moveVehicle({ requestId, unit }: { requestId?: string; unit?: MovedUnit }) {
    const { ride } = get();
    const journey = ride?.matchedJourney;
    if (!ride || !journey?.unit || !unit || ride.id !== requestId) return;
    if (!isLiveRideRequest(ride) || String(journey.unit.id) !== String(unit.id)) return;
    const place = finiteLatLng(unit.lat, unit.lng);
    const { lat, lng } = journey.unit;
    const moved = place ? { lat: place.latitude, lng: place.longitude } : { lat, lng };
    const next = {
      ...ride,
      matchedJourney: { ...journey, unit: { ...journey.unit, ...unit, ...moved } },
    };
    set({ ride: next });
    shareActive(next);
  }

  async function hear({ type, payload }: RideRealtimeEvent) {
    if (type === 'DRIVER_LOCATION') {
      moveVehicle(payload);
      return;
    }
    if (type === 'SYNC') {
      await resync();
      return;
    }
    const { id = get().ride?.id } = payload as { id?: string };
    if (id && !get().over.has(id)) await look(id);
  }

  return {
    adoptRide,
    refresh,
    hear: (event: RideRealtimeEvent) => void hear(event).catch(() => undefined),
    followRide: () => follow(store, pollingDependsOn, poll),
  };
}

type MovedUnit = Partial<NonNullable<RideRequest['matchedJourney']>['unit']>;

const POLLED = ['SEARCHING', 'MATCHED', 'PICKED_UP'];

const pollingDependsOn = ({ ride, isLive }: LiveRideState) =>
  ride && POLLED.includes(ride.status)
    ? ([ride.id, ride.status, ride.demo, isLive] as const)
    : (['', '', false, isLive] as const);
