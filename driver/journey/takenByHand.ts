const MOST_KEPT = 500;
let taken: readonly string[] = [];

/** The driver has said yes to them: nobody tells the same driver that they have joined. */
export function takeByHand(requestIds: readonly string[]): void {
  taken = [...taken, ...requestIds].slice(-MOST_KEPT);
}

export const isTakenByHand = (requestId: string | undefined) =>
  requestId !== undefined && taken.includes(requestId);
