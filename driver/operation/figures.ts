import { codeOf } from '@/domain/tripPayment';
import { offerSeconds } from '@/driver/dispatch/offerLabels';
import { paymentDuePassengers, paymentPickupStop } from '@/driver/journey/figures';
import type { OperationStop } from '@/driver/journey/readJourney';

import type { OperationState } from './state';

/** What the screen's components derive from the state. */

type Of<Keys extends keyof OperationState> = Pick<OperationState, Keys>;

/**
 * Whether the workday has been loaded. After a start without coverage it hasn't been, and the
 * screen can't tell who is aboard.
 */
export const isKnown = ({ operation }: Of<'operation'>) => operation !== null;

export const payingPassenger = ({ journey, payingId }: Of<'journey' | 'payingId'>) =>
  paymentDuePassengers({ journey }).find(({ requestId }) => payingId && requestId === payingId) ??
  null;

export const directionName = ({ journey, zoneName }: Of<'journey' | 'zoneName'>) =>
  journey?.workZone?.name || zoneName || 'Zona de trabajo';

/** The offer with this id, or null if it has expired or is no longer listed. */
const openOffer = ({ candidates, nowMs }: Of<'candidates' | 'nowMs'>, id: string | null) => {
  const offer = id && candidates.find(({ requestId }) => requestId === id);
  return offer && offerSeconds(offer, nowMs) !== 0 ? offer : null;
};
export const selectedCandidate = (state: Of<'candidates' | 'nowMs' | 'selectedCandidateId'>) =>
  openOffer(state, state.selectedCandidateId);

/**
 * The first offer that the driver hasn't closed. The service puts passengers whom the vehicle has
 * already passed at the end of the list.
 */
export const firstOpenOffer = ({ candidates, closedOffers }: Of<'candidates' | 'closedOffers'>) =>
  candidates.find(({ requestId }) => !closedOffers.includes(requestId)) ?? null;

export const offerOnSheet = (state: Of<'candidates' | 'nowMs' | 'offerSheetId'>) =>
  openOffer(state, state.offerSheetId);

const isWaitingHere = (stop: OperationStop | null | undefined) =>
  stop?.type === 'PICKUP' && codeOf(stop.status) === 'ARRIVED';
export const isAtPickup = ({ journey }: Of<'journey'>) => isWaitingHere(journey?.nextStop);
export const waitShows = (state: Of<'journey' | 'waitIsOpen'>) =>
  state.waitIsOpen && isAtPickup(state);

export const paymentShows = (state: Of<'journey' | 'payingId'>) => {
  const passenger = payingPassenger(state);
  return passenger !== null && paymentPickupStop(state, passenger) !== null;
};

/**
 * Whether a sheet or dialog covers the page. Messages about passengers wait until it has closed.
 */
export const isCovered = (state: OperationState) =>
  Boolean(state.sheet || state.question || state.summary) ||
  waitShows(state) ||
  paymentShows(state) ||
  offerOnSheet(state) !== null;
