import { featuredNotice } from '@/driver/journey/figures';

import type { OperationState } from '../state';

/**
 * What the line of news tells. Why a deed came to nothing is told first: the driver believes that it is done,
 * and a notice can stand for the whole ride.
 */
export function newsOf(state: OperationState) {
  if (state.toast?.from === 'failedDeed') return 'toast';
  if (state.paymentAlerts.length > 0) return 'payment';
  if (featuredNotice(state)) return 'notice';
  return state.toast ? 'toast' : 'status';
}

/** Who wants to get off, while something else has the line. */
export const noticeOutsideLine = (state: OperationState) =>
  newsOf(state) === 'notice' ? null : featuredNotice(state);
