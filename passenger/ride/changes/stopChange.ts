import { objectRows } from '@/core/tools/rows';
import type { Place } from '@/domain/geometry';
import type { RideRequest, StopChangeProposal } from '@/domain/rides';
import { money } from '@/domain/stopChangeTexts';
import { isInBolivars, isManualKeltoPayment, OFFERED_PAYMENT_METHODS } from '@/domain/tripPayment';

/** What the service answered to a question or a decision, and which proposal the ride told of then. */
export interface Answered {
  proposal: StopChangeProposal;
  over: string | undefined;
}

const STEPS: Record<StopChangeProposal['status'], number> = {
  QUOTED: 0,
  REQUESTED: 1,
  ACCEPTED: 2,
  REJECTED: 2,
  CANCELLED: 2,
};

/** The ride may not have been read again since the last answer: the proposal that is further on counts. */
export function shownProposal(
  known: StopChangeProposal | null,
  answered: Answered | null,
): StopChangeProposal | null {
  if (!answered) return known;
  const { proposal, over } = answered;
  if (known?.id === proposal.id) {
    return STEPS[proposal.status] > STEPS[known.status] ? proposal : known;
  }
  return known?.id === over ? proposal : known;
}

/** The proposal waits for the passenger or the driver, and its price still holds. */
export const isLiveProposal = (
  proposal: StopChangeProposal | null,
  now: number,
): proposal is StopChangeProposal =>
  proposal !== null &&
  (proposal.status === 'QUOTED' || proposal.status === 'REQUESTED') &&
  proposal.expiresAt > now;

const CASH_STATUSES = ['DUE', 'PENDING', 'PAID'];

/** A surcharge needs a fare that is paid, or that the driver still collects. */
export function canChangeStop(ride: RideRequest): boolean {
  const { status, quickTarget, paymentMethod, paymentStatus } = ride;
  if (status !== 'PICKED_UP' || quickTarget.flexibleDropoff !== true) return false;
  if (isManualKeltoPayment(paymentMethod)) return CASH_STATUSES.includes(paymentStatus);
  const isInApp = OFFERED_PAYMENT_METHODS.some((method) => method === paymentMethod);
  return isInApp && paymentStatus === 'PAID';
}

const bolivars = (amount: number) => `Bs. ${amount.toFixed(2)}`;

/** What an accepted change means for the money; nothing when it is simply part of the fare. */
export function surchargeNote({ surcharge }: StopChangeProposal): string {
  if (surcharge?.status === 'DUE') {
    const { method, amountVes, cents } = surcharge;
    const amount = isInBolivars(method) && amountVes != null ? bolivars(amountVes) : money(cents);
    return `Tu viaje original ya está pagado. Abona únicamente el recargo ${amount} al conductor.`;
  }
  if (surcharge?.status !== 'PAID') return '';
  const byBalance = surcharge.method === 'KELTO_BALANCE' ? ' con Saldo KELTO' : '';
  return `Recargo confirmado${byBalance}. No vuelvas a pagar el viaje original.`;
}

/** How the surcharge of a fare that is already paid will be collected. */
export function paymentPlanNote({ paymentPlan, extraCents }: StopChangeProposal): string {
  if (paymentPlan?.kind === 'WALLET_EXTRA') {
    return `El viaje original está pagado. Autorizas únicamente un cargo de ${money(extraCents)} a Saldo KELTO cuando el conductor acepte. Si no tienes saldo, recarga mediante Pago Móvil en Saldo.`;
  }
  if (paymentPlan?.kind !== 'CASH_EXTRA') return '';
  const { method, exchangeRate } = paymentPlan;
  const amount =
    isInBolivars(method) && exchangeRate !== 0
      ? bolivars(Math.round(extraCents * exchangeRate) / 100)
      : money(extraCents);
  return `El viaje original está pagado. Solo deberás pagar ${amount} adicionales al conductor.`;
}

const minutes = (seconds: number) => Math.ceil(seconds / 60);

export const detourNote = ({ seconds }: StopChangeProposal) =>
  `Desvío de ida y reincorporación · Hasta ${minutes(seconds)} min`;

/** Which detours the other passengers aboard already cause. */
export function itineraryNote({ itinerary, otherPassengers }: StopChangeProposal): string {
  if (!itinerary || otherPassengers === 0) return '';
  const { plannedBranches, remainingBranchSeconds } = itinerary;
  const branches = plannedBranches === 1 ? 'desvío previsto' : 'desvíos previstos';
  return `${plannedBranches} ${branches} · Hasta ${minutes(remainingBranchSeconds)} min de desvíos restantes en el trayecto.`;
}

const MOST_PLACES = 5;

/** The places that a geocoder found for an address. */
export const foundPlaces = (answer: unknown): Place[] =>
  objectRows<{ lat?: unknown; lng?: unknown; formattedAddress?: unknown }>(answer)
    .flatMap(({ lat, lng, formattedAddress: label }) =>
      typeof lat === 'number' &&
      typeof lng === 'number' &&
      Number.isFinite(lat + lng) &&
      typeof label === 'string' &&
      label !== ''
        ? [{ lat, lng, label }]
        : [],
    )
    .slice(0, MOST_PLACES);
