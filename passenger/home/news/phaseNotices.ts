import { createStore } from 'zustand/vanilla';

import { read } from '@/core/api/read';
import { ageOf } from '@/core/tools/ageOf';
import { appState } from '@/device/app-state';
import { haptics } from '@/device/haptics';
import type { RideRequest } from '@/domain/rides';
import { ridePath } from '@/passenger/ride/ridePath';

export type PhaseNotice = 'ASSIGNED' | 'NEAR' | 'ARRIVED' | 'GONE';

const STAY_MS = 5000;
/** By then nobody waits at the roadside any more. */
const UNREAD_MS = 1_800_000;
const KNOCK = [0, 120];
/** The notices that were shown already: each comes once, however often the home is opened. */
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
 * Says for a moment that the ride was accepted, comes near or is there, and for half an hour that it won't come:
 * who has the phone's notices off, or opens the app without a look at them, would go on waiting at the roadside.
 */
export function createPhaseNotices(wasCancelled = askWhetherCancelled) {
  const store = createStore<{ notice: PhaseNotice | null }>(() => ({ notice: null }));
  let timer: ReturnType<typeof setTimeout> | undefined;
  let shownAt = 0;
  let leftAt = 0;
  /** The ride of which the passenger has seen here that its vehicle is on its way to them. */
  let expectedId = '';
  /** The app was away since then: the passenger may have got on and off. */
  let wasAway = false;
  /** The ride that is gone, while the service is asked how it ended. */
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
   * The service no longer names the awaited ride: it was cancelled, or the passenger has ridden and got off. If it
   * doesn't say which, the ride counts as cancelled for whoever had the app open: they would have seen it begin.
   */
  async function tellEnd(rideId: string, hasLookedOn: boolean) {
    goneId = rideId;
    const isCancelled = await wasCancelled(rideId).catch(() => hasLookedOn);
    if (isCancelled && goneId === rideId) show('GONE', UNREAD_MS);
  }
  return {
    store,
    hide,
    /** While the phone sleeps, no timer goes on. */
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
    /** `isSeen`: the passenger looks at the place where the notice stands. */
    look(ride: RideRequest | undefined, isSeen: boolean) {
      const missingId = isSeen && !ride ? expectedId : '';
      expectedId = (isSeen && ride?.status === 'MATCHED' && ride.id) || '';
      if (!expectedId || !ride) {
        hide();
        if (missingId) void tellEnd(missingId, !wasAway);
        return;
      }
      wasAway = appState.current() !== 'active';
      const notice = phaseOf(ride);
      const key = `${ride.id}:${notice}`;
      if (told.has(key)) return;
      told.add(key);
      show(notice, STAY_MS);
    },
  };
}
