import { haptics } from '@/device/haptics';
import { waitingNotice } from '@/driver/journey/figures';
import { createNotices as createJourneyNotices } from '@/driver/journey/notices';

import type { ActionTools } from './actionTools';
import { isCovered } from './figures';
import { canAct } from './gate';
import { type OperationState } from './state';

/**
 * Messages about passengers. They open only while the unit stands still and nothing else covers the
 * screen.
 */
export function createNotices({ store, get, set }: ActionTools) {
  const notices = createJourneyNotices({
    store,
    get,
    set: (patch) => set(patch.selectedPassengerId ? { ...patch, capacityIsOpen: false } : patch),
    mayRead,
    feelStop: haptics.warning,
    feelPayment: haptics.success,
  });
  return {
    ...notices,
    selectPassenger: (selectedPassengerId: string | null | undefined) =>
      set({ capacityIsOpen: false, ...(selectedPassengerId && { selectedPassengerId }) }),
  };
}

const mayRead = (state: OperationState) => canAct(state) && !isCovered(state) && !state.isAtStop;

/** The payment to show to the driver now, if any. */
export const alertToRead = (state: OperationState) =>
  mayRead(state) && !state.selectedPassengerId && !state.capacityIsOpen && !waitingNotice(state)
    ? (state.paymentAlerts[0] ?? null)
    : null;
