import { featuredNotice } from '@/driver/journey/figures';

import type { OperationState } from '../state';

/**
 * What the message bar shows. The failure of an action comes first, because the driver believes
 * that it was done, and a request to get off can stay for the whole ride.
 */
export function newsOf(state: OperationState) {
  if (state.toast?.from === 'failedAction') return 'toast';
  if (state.paymentAlerts.length > 0) return 'payment';
  if (featuredNotice(state)) return 'notice';
  return state.toast ? 'toast' : 'status';
}

/** The passenger who wants to get off, if the message bar shows something else. */
export const noticeOutsideBar = (state: OperationState) =>
  newsOf(state) === 'notice' ? null : featuredNotice(state);
