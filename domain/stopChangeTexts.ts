import type { StopChangeProposal } from '@/domain/rides';

import { isInBolivars } from './tripPayment';

export const money = (cents: number) => `$${(cents / 100).toFixed(2)}`;
const minutes = (seconds: number) => Math.ceil(seconds / 60);
const plural = (count: number, one: string, many: string) => `${count} ${count === 1 ? one : many}`;

/**
 * Whether the driver has accepted the new stop, but must still collect its price from the
 * passenger.
 */
export const isSurchargeDue = ({ status, surcharge, extraCents }: StopChangeProposal) =>
  status === 'ACCEPTED' && surcharge?.status === 'DUE' && extraCents > 0;

/** Whether the driver can still accept or reject the proposal. */
export const isOpenProposal = ({ status, expiresAt }: StopChangeProposal, now: number) =>
  status === 'REQUESTED' && expiresAt > now;

/**
 * Whether the driver should still read why the old stop stays: they accepted the new one, but the
 * passenger's balance was too low.
 */
export const tellsLowBalance = ({ isUnaffordable, expiresAt }: StopChangeProposal, now: number) =>
  isUnaffordable === true && expiresAt > now;

/** Whether the proposal gives the driver something to answer, to collect or to read. */
export const concernsDriver = (proposal: StopChangeProposal, now: number) =>
  isSurchargeDue(proposal) || isOpenProposal(proposal, now) || tellsLowBalance(proposal, now);

export const stopChangeDetail = ({ dest, extraCents, seconds }: StopChangeProposal) =>
  `${dest.label} · +${money(extraCents)} · Hasta ${minutes(seconds)} min`;

/** What the driver should know before they answer the proposal. */
export function stopChangeNotes(proposal: StopChangeProposal): string[] {
  const { paymentPlan, otherPassengers, itinerary } = proposal;
  const notes: string[] = [];
  if (paymentPlan?.kind === 'WALLET_EXTRA') {
    notes.push('KELTO cobra el recargo al saldo del pasajero. No cobres en efectivo.');
  }
  if (otherPassengers > 0) {
    notes.push(`Otros viajes comprometidos: ${otherPassengers}. Respeta sus paradas.`);
  }
  if (itinerary) {
    const { plannedBranches, affectedStops, remainingBranchSeconds } = itinerary;
    const branches = plural(plannedBranches, 'desvío previsto', 'desvíos previstos');
    const stops = plural(affectedStops, 'parada posterior', 'paradas posteriores');
    const rest = `Hasta ${minutes(remainingBranchSeconds)} min de desvíos restantes.`;
    notes.push(`${branches} · ${stops} · ${rest}`);
  }
  return notes;
}

export function surchargeQuestion({ surcharge, extraCents }: StopChangeProposal): string {
  const { method, amountVes } = surcharge ?? {};
  const amount =
    isInBolivars(method) && amountVes != null ? `Bs. ${amountVes.toFixed(2)}` : money(extraCents);
  return `¿Recibiste ${amount} por el desvío? El viaje original ya está pagado.`;
}
