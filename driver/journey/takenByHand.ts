const MOST_KEPT = 500;
let taken: readonly string[] = [];

/**
 * Notes requests that the driver has accepted by hand: nobody tells the same driver that these passengers
 * have joined.
 */
export function takeByHand(requestIds: readonly string[]): void {
  taken = [...taken, ...requestIds].slice(-MOST_KEPT);
}

export const isTakenByHand = (requestId: string | undefined) =>
  requestId !== undefined && taken.includes(requestId);
