import { boardedPassengers, seatFigures } from '../figures';
import type { OperationState } from '../state';

/** The one next thing: a stop before an offer, an offer before waiting. */
export function mainRowOf(state: OperationState) {
  if (state.journey?.nextStop) return 'stop';
  const { manualFull, freeSeats } = seatFigures(state);
  const hasRoom = !manualFull && freeSeats > 0;
  if (state.autopilot && state.bundle && hasRoom) return 'bundle';
  if (state.guidance) return 'reposition';
  if (state.candidates.length > 0 && hasRoom) return 'candidates';
  return boardedPassengers(state).length > 0 ? 'aboard' : 'idle';
}
