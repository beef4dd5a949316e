import { createNotedRequests } from './notedRequests';

const taken = createNotedRequests();

/**
 * Remembers requests that the driver has accepted themselves, so that they aren't told about these
 * passengers again.
 */
export const takeByHand = taken.add;

export const isTakenByHand = (requestId: string | undefined) =>
  requestId !== undefined && taken.has(requestId);
