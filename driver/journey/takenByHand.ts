import { createNotedRequests } from './notedRequests';

const taken = createNotedRequests();

/**
 * Remembers the requests that the driver has accepted by hand, so that the app doesn't announce
 * these passengers to them.
 */
export const takeByHand = taken.add;

export const isTakenByHand = (requestId: string | undefined) =>
  requestId !== undefined && taken.has(requestId);
