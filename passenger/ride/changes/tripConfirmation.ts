import type { RideRequest } from '@/domain/rides';
import { isInBolivars, isManualKeltoPayment, tripTotalCents } from '@/domain/tripPayment';
import { venezuelanNumber } from '@/domain/venezuelanNumber';

export type Confirmation = RideRequest['passengerTripConfirmation'];

/** NaN while the fare isn't known. */
export const expectedTotalCents = (ride: RideRequest): number =>
  Number.isFinite(ride.fareUsdCents) ? tripTotalCents(ride) : NaN;

export function isPaymentAsked(ride: RideRequest): boolean {
  const { status, paymentMethod, paymentStatus } = ride;
  const isOpen = paymentStatus === 'DUE' || paymentStatus === 'PENDING';
  const total = expectedTotalCents(ride);
  return (
    status === 'PICKED_UP' &&
    isOpen &&
    isManualKeltoPayment(paymentMethod) &&
    Number.isSafeInteger(total) &&
    total > 0
  );
}

/** During the ride, `PassengerDropoff` asks passengers with a free drop-off instead. */
export const isArrivalAsked = ({ status, quickTarget }: RideRequest): boolean =>
  status === 'COMPLETED' || (status === 'PICKED_UP' && !quickTarget.flexibleDropoff);

/** The latest answer about the payment. An arrival stays confirmed. */
export function newestConfirmation(ride: RideRequest, answered: Confirmation | null): Confirmation {
  const known = ride.passengerTripConfirmation ?? {};
  const isNewer = (answered?.payment?.at ?? 0) > (known.payment?.at ?? 0);
  return {
    payment: isNewer ? answered?.payment : known.payment,
    arrival: known.arrival ?? answered?.arrival,
  };
}

/**
 * Whether the passenger has said that they paid. Null without an answer, or if the total or the
 * method has changed since.
 */
export function paymentAnswer(ride: RideRequest, { payment }: Confirmation): boolean | null {
  const applies =
    payment?.totalCents === expectedTotalCents(ride) && payment.method === ride.paymentMethod;
  return applies ? payment.answer : null;
}

export function amountText(ride: RideRequest): string {
  const { paymentMethod, paymentAmountVes, paymentExchangeRate } = ride;
  const dollars = expectedTotalCents(ride) / 100;
  if (isInBolivars(paymentMethod) && paymentAmountVes > 0) {
    return `Bs. ${venezuelanNumber(paymentAmountVes, 2)}`;
  }
  if (isInBolivars(paymentMethod) && paymentExchangeRate > 0) {
    return `Bs. ${venezuelanNumber(dollars * paymentExchangeRate, 2)}`;
  }
  return `$${dollars.toFixed(2)}`;
}
