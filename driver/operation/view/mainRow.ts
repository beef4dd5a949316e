import { isOpenProposal } from '@/domain/stopChangeTexts';
import { boardedPassengers, paymentDuePassengers, seatFigures } from '@/driver/journey/figures';

import { isKnown, selectedCandidate } from '../figures';
import type { OperationState } from '../state';
import { noticeOutsideLine } from './newsOf';

/** Somebody aboard is paying, or has still to: no offer takes their place on the screen. */
const isPaying = (state: OperationState) => paymentDuePassengers(state).length > 0;

const hasRoom = (state: OperationState) => {
  const { manualFull, freeSeats } = seatFigures(state);
  return !manualFull && freeSeats > 0;
};

/** The one next thing: a stop before an offer, an offer before waiting. */
export function mainRowOf(state: OperationState) {
  if (state.journey?.nextStop) return 'stop';
  if (!isKnown(state)) return 'unknown';
  if (state.operation?.unit.status === 'PAUSED') return 'paused';
  const takesOffers = hasRoom(state) && !isPaying(state);
  if (state.autopilot && state.bundle && takesOffers) return 'bundle';
  if (state.guidance) return 'reposition';
  if (state.candidates.length > 0 && takesOffers) return 'candidates';
  return boardedPassengers(state).length > 0 ? 'aboard' : 'idle';
}

/** A passenger aboard waits for an answer about another stop, and the unit stands. */
export const isAsking = (state: OperationState) =>
  !state.isDriving &&
  boardedPassengers(state).some(
    ({ stopChange }) => stopChange && isOpenProposal(stopChange, state.nowMs),
  );

/**
 * The offer whose card takes the dock's place. On the move, and while somebody aboard pays or asks for
 * another stop, one row is enough.
 */
export const offerInFront = (state: OperationState) =>
  state.isDriving || isPaying(state) || isAsking(state) ? null : selectedCandidate(state);

/** Offers that nothing else in the dock tells of. */
export const hasOfferBar = (state: OperationState) =>
  state.candidates.length > 0 &&
  hasRoom(state) &&
  !['bundle', 'candidates'].includes(mainRowOf(state));

/** Changes with what a finger would hit in the dock. */
export const dockKey = (state: OperationState) =>
  [
    mainRowOf(state),
    state.journey?.nextStop?.id,
    state.journey?.nextStop?.status,
    boardedPassengers(state).map(({ id, stopChange }) => [id, stopChange?.id, stopChange?.status]),
    hasOfferBar(state),
    noticeOutsideLine(state)?.notice.id,
    state.isDriving,
  ].join();
