import { createNotedRequests } from './notedRequests';

const taken = createNotedRequests();

/**
 * Notes requests that the driver has accepted by hand: nobody tells the same driver that these passengers
 * have joined.
 */
export const takeByHand = taken.add;

export const isTakenByHand = (requestId: string | undefined) =>
  requestId !== undefined && taken.has(requestId);
