import { createStore } from 'zustand/vanilla';

import { ageOf } from '@/core/tools/ageOf';
import { appState } from '@/device/app-state';
import { haptics } from '@/device/haptics';
import type { RideRequest } from '@/domain/rides';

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

/**
 * Says for a moment that the ride was accepted, comes near or is there, and for half an hour that it won't come:
 * who has switched the phone's notices off would go on waiting at the roadside.
 */
export function createPhaseNotices() {
  const store = createStore<{ notice: PhaseNotice | null }>(() => ({ notice: null }));
  let timer: ReturnType<typeof setTimeout> | undefined;
  let shownAt = 0;
  /** The passenger has seen here that a vehicle is on its way to them. */
  let isExpected = false;

  function hide() {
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
  return {
    store,
    hide,
    /**
     * While the app was away the passenger may have got on and off: how the ride ended isn't known here. And while
     * the phone sleeps, no timer goes on.
     */
    start: () =>
      appState.subscribe((activity) => {
        if (activity !== 'active') isExpected = false;
        else if (ageOf(shownAt) >= UNREAD_MS) hide();
      }),
    /** `isSeen`: the passenger looks at the place where the notice stands. */
    look(ride: RideRequest | undefined, isSeen: boolean) {
      const isGone = isSeen && isExpected && !ride;
      isExpected = isSeen && ride?.status === 'MATCHED';
      if (isGone) {
        show('GONE', UNREAD_MS);
        return;
      }
      if (!isExpected || !ride?.id) {
        hide();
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
