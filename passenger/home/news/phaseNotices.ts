import { createStore } from 'zustand/vanilla';

import { read } from '@/core/api/read';
import { ageOf } from '@/core/tools/ageOf';
import { appState } from '@/device/app-state';
import { haptics } from '@/device/haptics';
import type { RideRequest } from '@/domain/rides';
import { ridePath } from '@/passenger/ride/ridePath';

export type PhaseNotice = 'ASSIGNED' | 'NEAR' | 'ARRIVED' | 'GONE';

const STAY_MS = 5000;
/** After this time, nobody waits at the roadside any more. */
const UNREAD_MS = 1_800_000;
const KNOCK = [0, 120];
/** The notices that have been shown. Each one appears only once, however often the home opens. */
const told = new Set<string>();

function phaseOf(ride: RideRequest): PhaseNotice {
  const phase = ride.ridePhase?.toUpperCase();
  if (phase === 'DRIVER_ARRIVED') return 'ARRIVED';
  return phase === 'DRIVER_NEAR' ? 'NEAR' : 'ASSIGNED';
}

async function askWhetherCancelled(rideId: string): Promise<boolean> {
  const { status } = await read<RideRequest>(ridePath(rideId));
  return status === 'CANCELLED' || status === 'NO_SHOW';
}

/**
 * Shows for a moment that the ride was accepted, that the vehicle is near, or that it has arrived.
 *
 * A cancellation is shown for half an hour. A passenger who has switched off the phone's
 * notifications, or opens the app without reading them, would otherwise go on waiting at the
 * roadside.
 */
export function createPhaseNotices(wasCancelled = askWhetherCancelled) {
  const store = createStore<{ notice: PhaseNotice | null }>(() => ({ notice: null }));
  let timer: ReturnType<typeof setTimeout> | undefined;
  let shownAt = 0;
  let leftAt = 0;
  /**
   * The ride that the passenger sees here as on its way. Empty while they look at another screen.
   */
  let expectedId = '';
  /**
   * Whether the app has been away since `look` last got that ride. The passenger may have got on
   * and off in that time.
   */
  let wasAway = false;
  /** The ride that has disappeared, while the service is asked how it ended. */
  let goneId = '';

  function hide() {
    goneId = '';
    clearTimeout(timer);
    if (store.getState().notice) store.setState({ notice: null });
  }
  function show(notice: PhaseNotice, stayMs: number) {
    hide();
    store.setState({ notice });
    shownAt = Date.now();
    timer = setTimeout(hide, stayMs);
    if (appState.current() === 'active') haptics.vibrate(KNOCK);
  }
  /**
   * Called when the awaited ride is no longer active: it was cancelled, or the passenger has got on
   * and off. If the service doesn't answer, the ride only counts as cancelled if the app was open
   * all the time. The passenger would then have seen the trip begin.
   */
  async function tellEnd(rideId: string, hasLookedOn: boolean) {
    goneId = rideId;
    const isCancelled = await wasCancelled(rideId).catch(() => hasLookedOn);
    if (isCancelled && goneId === rideId) show('GONE', UNREAD_MS);
  }
  return {
    store,
    hide,
    /** No timer runs while the phone sleeps, so this checks the times when the app comes back. */
    start: () =>
      appState.subscribe((activity) => {
        if (activity !== 'active') {
          leftAt = Date.now();
          wasAway = true;
          return;
        }
        if (ageOf(shownAt) >= UNREAD_MS) hide();
        if (ageOf(leftAt) >= UNREAD_MS) expectedId = '';
      }),
    /**
     * `isSeen` tells whether the passenger sees the home or its large map (`isMapOpen`). On the
     * map, only a cancellation is shown.
     */
    look(ride: RideRequest | undefined, isSeen: boolean, isMapOpen = false) {
      // Keep showing a cancellation when the map opens or closes.
      if (isSeen && !ride && !expectedId) return;
      const missingId = isSeen && !ride ? expectedId : '';
      expectedId = (isSeen && ride?.status === 'MATCHED' && ride.id) || '';
      if (expectedId) wasAway = appState.current() !== 'active';
      if (!expectedId || !ride || isMapOpen) {
        hide();
        if (missingId) void tellEnd(missingId, !wasAway);
        return;
      }
      const notice = phaseOf(ride);
      const key = `${ride.id}:${notice}`;
      if (told.has(key)) return;
      told.add(key);
      show(notice, STAY_MS);
    },
  };
}
