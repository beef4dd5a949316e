import { createStore } from 'zustand/vanilla';

import { appState } from '@/device/app-state';
import { haptics } from '@/device/haptics';
import type { RideRequest } from '@/domain/rides';

export type PhaseNotice = 'ASSIGNED' | 'NEAR' | 'ARRIVED';

const STAY_MS = 5000;
const KNOCK = [0, 120];
/** The notices that were shown already: each comes once, however often the home is opened. */
const told = new Set<string>();

function phaseOf(ride: RideRequest): PhaseNotice {
  const phase = ride.ridePhase?.toUpperCase();
  if (phase === 'DRIVER_ARRIVED') return 'ARRIVED';
  return phase === 'DRIVER_NEAR' ? 'NEAR' : 'ASSIGNED';
}

/** Says for a moment that the ride was accepted, comes near or is there. */
export function createPhaseNotices() {
  const store = createStore<{ notice: PhaseNotice | null }>(() => ({ notice: null }));
  let timer: ReturnType<typeof setTimeout> | undefined;

  function hide() {
    clearTimeout(timer);
    if (store.getState().notice) store.setState({ notice: null });
  }
  return {
    store,
    hide,
    /** `isSeen`: the passenger looks at the place where the notice stands. */
    look(ride: RideRequest | undefined, isSeen: boolean) {
      if (!isSeen || ride?.status !== 'MATCHED' || !ride.id) {
        hide();
        return;
      }
      const notice = phaseOf(ride);
      const key = `${ride.id}:${notice}`;
      if (told.has(key)) return;
      told.add(key);
      hide();
      store.setState({ notice });
      timer = setTimeout(hide, STAY_MS);
      if (appState.current() === 'active') haptics.vibrate(KNOCK);
    },
  };
}
