import { onAccountLeft } from '@/core/session/session';

const MOST_KEPT = 500;
let taken: readonly string[] = [];

// Another driver on this phone has taken none of them.
onAccountLeft(() => {
  taken = [];
});

/**
 * Notes requests that the driver has accepted by hand: nobody tells the same driver that these passengers
 * have joined.
 */
export function takeByHand(requestIds: readonly string[]): void {
  taken = [...taken, ...requestIds].slice(-MOST_KEPT);
}

export const isTakenByHand = (requestId: string | undefined) =>
  requestId !== undefined && taken.includes(requestId);
