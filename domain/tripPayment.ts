import type { RidePayment } from './payments';
import type { RideRequest } from './rides';

/**
 * What both sides of a ride agree on about its money. Codes are compared without regard to case, and
 * records may come without some of their fields.
 */

export const codeOf = (value: unknown) => String(value ?? '').toUpperCase();

/** The one amount of a trip: what the driver confirms and what the passenger's answer stands for. */
export const tripTotalCents = ({
  fareUsdCents,
  directExtraUsdCents,
}: Partial<Pick<RidePayment, 'fareUsdCents' | 'directExtraUsdCents'>>): number =>
  (fareUsdCents ?? 0) + (directExtraUsdCents ?? 0);

/** The driver receives the money and confirms it. */
export const isManualKeltoPayment = (method: unknown) =>
  ['CASH', 'USD_CASH'].includes(codeOf(method));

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
