import { isCollectingAtPickup } from '@/domain/collecting';
import { isOpenProposal } from '@/domain/stopChangeTexts';
import {
  boardedPassengers,
  paymentDuePassengers,
  paymentPickupStop,
  seatFigures,
  stopOnward,
} from '@/driver/journey/figures';

import { isKnown, selectedCandidate } from '../figures';
import { displayPosition } from '../gate';
import type { OperationState } from '../state';
import { noticeOutsideBar } from './newsOf';

/**
 * Whether passengers who have just got on are paying in cash. No offer may take the place of that.
 * The service keeps offers open meanwhile, by the same rule.
 */
function isPaying(state: OperationState): boolean {
  const position = displayPosition(state);
  const pickups = paymentDuePassengers(state).flatMap(
    (passenger) => paymentPickupStop(state, passenger) ?? [],
  );
  return position !== null && isCollectingAtPickup(position, pickups);
}

const hasRoom = (state: OperationState) => {
  const { manualFull, freeSeats } = seatFigures(state);
  return !manualFull && freeSeats > 0;
};

/** What the dock's main row is about: a stop comes before an offer, and an offer before waiting. */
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

/**
 * Whether the unit stands still and a passenger aboard waits for an answer about another drop-off.
 */
export const isAsking = (state: OperationState) =>
  !state.isDriving &&
  boardedPassengers(state).some(
    ({ stopChange }) => stopChange && isOpenProposal(stopChange, state.nowMs),
  );

/**
 * The offer whose card takes the place of the dock. It is null while the unit is driving, and while
 * somebody aboard is paying or asks for another drop-off. Offers then only get a row in the dock.
 */
export const offerInFront = (state: OperationState) =>
  state.isDriving || isPaying(state) || isAsking(state) ? null : selectedCandidate(state);

/** Whether there are offers that the dock's main row doesn't show. */
export const hasOfferBar = (state: OperationState) =>
  state.candidates.length > 0 &&
  hasRoom(state) &&
  !['bundle', 'candidates'].includes(mainRowOf(state));

/** The names of the passengers about whose drop-off they or the service have reported something. */
export const dropoffNames = (state: OperationState) =>
  boardedPassengers(state)
    .filter(
      ({ passengerTripConfirmation, dropoffVerification }) =>
        passengerTripConfirmation?.arrival?.answer !== undefined ||
        Boolean(dropoffVerification?.reportedAt || dropoffVerification?.suggestedAt),
    )
    .map(({ passengerName }) => passengerName || 'Pasajero')
    .join(', ');

/** Changes whenever a touch would press something else in the dock. */
export const dockKey = (state: OperationState) =>
  [
    mainRowOf(state),
    state.journey?.nextStop?.id,
    state.journey?.nextStop?.status,
    boardedPassengers(state).map(({ id, stopChange }) => [id, stopChange?.id, stopChange?.status]),
    hasOfferBar(state),
    noticeOutsideBar(state)?.notice.id,
    stopOnward(state)?.id,
    dropoffNames(state),
    state.isDriving,
  ].join();
