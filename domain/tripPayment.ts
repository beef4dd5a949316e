import type { RidePayment } from './payments';
import type { RideRequest } from './rides';
import type { Comfort } from './values';

/**
 * The rules about a ride's payment that passengers and drivers share. Codes are compared without
 * regard to case, and records may lack some of their fields.
 */

/** Returns '' if there is no code. A typed code keeps its type, so that a misspelt one fails. */
export function codeOf<Code extends string>(value: Code | null | undefined): Code | '';
export function codeOf(value: unknown): string;
export function codeOf(value: unknown): string {
  return String(value ?? '').toUpperCase();
}

export type PaymentMethod = RidePayment['paymentMethod'];
/** What people can choose. Nobody can choose USDT; the app only displays it. */
export type OfferedPaymentMethod = Exclude<PaymentMethod, 'USDT'>;

interface WayToPay {
  /** The money that changes hands. */
  currency: 'VES' | 'USD' | 'USDT';
  /**
   * Who receives the money and confirms it. What a driver receives is called cash throughout the
   * app.
   */
  collector: 'DRIVER' | 'KELTO';
  /** Its name on the driver's screens. */
  driverLabel: string;
  /** Its name while a passenger plans and rides. */
  passengerLabel: string;
}

/**
 * Every way to pay a ride. Everything else that depends on it is in tables with the same keys, so
 * that the compiler names each place where a new way must be added.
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

/** Undefined if the value isn't a way to pay, or is one that this version doesn't know. */
export const wayToPay = (method: unknown): WayToPay | undefined =>
  Object.hasOwn(WAYS_TO_PAY, codeOf(method))
    ? WAYS_TO_PAY[codeOf(method) as PaymentMethod]
    : undefined;

/** Whether a ride is paid in bolívares, so that the day's rate decides the amount. */
export const isInBolivars = (method: unknown) => wayToPay(method)?.currency === 'VES';

/**
 * The whole price of a trip: the driver confirms this amount, and the passenger's answer is about
 * it.
 */
export const tripTotalCents = ({
  fareUsdCents,
  directExtraUsdCents,
}: Partial<Pick<RidePayment, 'fareUsdCents' | 'directExtraUsdCents'>>): number =>
  (fareUsdCents ?? 0) + (directExtraUsdCents ?? 0);

/** Whether the driver receives the money and confirms it. */
export const isManualKeltoPayment = (method: unknown) => wayToPay(method)?.collector === 'DRIVER';

export const isKeltoPaymentSettled = (status: unknown) => codeOf(status) === 'PAID';

type PassengerAnswer = Partial<RidePayment> &
  Partial<Pick<RideRequest, 'passengerTripConfirmation'>>;

/**
 * What the passenger says about the payment, as the driver reads it. Empty once the ride is paid,
 * or its method or amount has changed.
 */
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

/** The fare of one seat, in whole cents. With air conditioning, it is half as much again. */
export const seatCents = (fareUsdCents: number, comfort?: Comfort | 'ANY'): number =>
  comfort === 'AIR' ? Math.round(fareUsdCents * 1.5) : fareUsdCents;
