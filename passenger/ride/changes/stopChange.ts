import { objectRows } from '@/core/tools/rows';
import type { Place } from '@/domain/geometry';
import type { RideRequest, StopChangeProposal } from '@/domain/rides';
import { money } from '@/domain/stopChangeTexts';
import { isInBolivars, isManualKeltoPayment, OFFERED_PAYMENT_METHODS } from '@/domain/tripPayment';

/**
 * The proposal in the service's last answer, and the id of the one that the ride's record had
 * before (`over`).
 */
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

/**
 * The proposal to show. The ride may not have been loaded again since the last answer, so the one
 * that is further along counts.
 */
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

/**
 * Whether the proposal is waiting for the passenger or the driver, and its price is still valid.
 */
export const isLiveProposal = (
  proposal: StopChangeProposal | null,
  now: number,
): proposal is StopChangeProposal =>
  proposal !== null &&
  (proposal.status === 'QUOTED' || proposal.status === 'REQUESTED') &&
  proposal.expiresAt > now;

const CASH_STATUSES = ['DUE', 'PENDING', 'PAID'];

/** A surcharge is possible only if the fare has been paid, or is paid to the driver. */
export function canChangeStop(ride: RideRequest): boolean {
  const { status, quickTarget, paymentMethod, paymentStatus } = ride;
  if (status !== 'PICKED_UP' || quickTarget.flexibleDropoff !== true) return false;
  if (isManualKeltoPayment(paymentMethod)) return CASH_STATUSES.includes(paymentStatus);
  const isInApp = OFFERED_PAYMENT_METHODS.some((method) => method === paymentMethod);
  return isInApp && paymentStatus === 'PAID';
}

const bolivars = (amount: number) => `Bs. ${amount.toFixed(2)}`;

/** Says how the surcharge of an accepted change is paid. "" if it is simply part of the fare. */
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

/** Says how the surcharge will be collected if the fare has already been paid. Otherwise "". */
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

/**
 * Describes the detours that the vehicle makes for its other passengers, aboard or waiting. ""
 * without other passengers.
 */
export function itineraryNote({ itinerary, otherPassengers }: StopChangeProposal): string {
  if (!itinerary || otherPassengers === 0) return '';
  const { plannedBranches, remainingBranchSeconds } = itinerary;
  const branches = plannedBranches === 1 ? 'desvío previsto' : 'desvíos previstos';
  return `${plannedBranches} ${branches} · Hasta ${minutes(remainingBranchSeconds)} min de desvíos restantes en el trayecto.`;
}

const MOST_PLACES = 5;

export interface FoundPlace extends Place {
  /** The name under which the passenger has saved the place. */
  savedAs?: string;
}

/** The places that a geocoder found for an address or a name. */
export const foundPlaces = (answer: unknown): FoundPlace[] =>
  objectRows<Record<'lat' | 'lng' | 'formattedAddress' | 'savedAs', unknown>>(answer)
    .flatMap(({ lat, lng, formattedAddress: label, savedAs }) =>
      typeof lat === 'number' &&
      typeof lng === 'number' &&
      Number.isFinite(lat + lng) &&
      typeof label === 'string' &&
      label !== ''
        ? [{ lat, lng, label, ...(typeof savedAs === 'string' && { savedAs }) }]
        : [],
    )
    .slice(0, MOST_PLACES);
