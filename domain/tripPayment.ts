import type { RidePayment } from './payments';
import type { RideRequest } from './rides';

/**
 * What both sides of a ride agree on about its money. Codes are compared without regard to case, and
 * records may come without some of their fields.
 */

export const codeOf = (value: unknown) => String(value ?? '').toUpperCase();

export type PaymentMethod = RidePayment['paymentMethod'];
/** Not for simulated passengers alone. */
export type OfferedPaymentMethod = Exclude<PaymentMethod, 'USDT'>;

interface WayToPay {
  /** The money that changes hands. */
  currency: 'VES' | 'USD' | 'USDT';
  /** Who receives it, and says that it is there. What a driver receives is called cash everywhere. */
  collector: 'DRIVER' | 'KELTO';
  /** Its name on the driver's screens. */
  driverLabel: string;
  /** Its name while a passenger plans and rides. */
  passengerLabel: string;
}

/**
 * Every way to pay a ride. What else depends on it stands in tables of the same keys, so that the
 * compiler names each place that a new way has to be thought of.
 */
export const WAYS_TO_PAY: Record<PaymentMethod, WayToPay> = {
  KELTO_BALANCE: {
    currency: 'USD',
    collector: 'KELTO',
    driverLabel: 'Saldo Kelto',
    passengerLabel: 'Saldo Kelto',
  },
  PAGO_MOVIL: {
    currency: 'VES',
    collector: 'KELTO',
    driverLabel: 'Pago móvil',
    passengerLabel: 'Pago móvil',
  },
  CASH: {
    currency: 'VES',
    collector: 'DRIVER',
    driverLabel: 'Efectivo',
    passengerLabel: 'Efectivo',
  },
  USD_CASH: {
    currency: 'USD',
    collector: 'DRIVER',
    driverLabel: 'Efectivo USD',
    passengerLabel: 'Divisas',
  },
  USDT: {
    currency: 'USDT',
    collector: 'KELTO',
    driverLabel: 'USDT',
    passengerLabel: 'USDT',
  },
};

/** What a new ride can be paid with, in the order in which it is offered. */
export const OFFERED_PAYMENT_METHODS = Object.keys(WAYS_TO_PAY).filter(
  (method): method is OfferedPaymentMethod => method !== 'USDT',
);

/** Undefined for what is no way to pay, or isn't known yet. */
export const wayToPay = (method: unknown): WayToPay | undefined =>
  Object.hasOwn(WAYS_TO_PAY, codeOf(method))
    ? WAYS_TO_PAY[codeOf(method) as PaymentMethod]
    : undefined;

/** Paid in bolívares, so that the day's rate decides the amount. */
export const isInBolivars = (method: unknown) => wayToPay(method)?.currency === 'VES';

/** The one amount of a trip: what the driver confirms and what the passenger's answer stands for. */
export const tripTotalCents = ({
  fareUsdCents,
  directExtraUsdCents,
}: Partial<Pick<RidePayment, 'fareUsdCents' | 'directExtraUsdCents'>>): number =>
  (fareUsdCents ?? 0) + (directExtraUsdCents ?? 0);

/** The driver receives the money and confirms it. */
export const isManualKeltoPayment = (method: unknown) => wayToPay(method)?.collector === 'DRIVER';

export const isKeltoPaymentSettled = (status: unknown) => codeOf(status) === 'PAID';

type PassengerAnswer = Partial<RidePayment> &
  Partial<Pick<RideRequest, 'passengerTripConfirmation'>>;

/** What the passenger says about the payment, as the driver reads it; nothing once it no longer applies. */
export function passengerPaymentClaim(ride: PassengerAnswer): string {
  const claim = ride.passengerTripConfirmation?.payment;
  const applies =
    claim &&
    ride.paymentStatus !== 'PAID' &&
    claim.method === ride.paymentMethod &&
    claim.totalCents === tripTotalCents(ride);
  if (!applies) return '';
  return claim.answer
    ? 'El pasajero indica que pagó · verifica el dinero'
    : 'El pasajero indica que aún no ha pagado';
}
