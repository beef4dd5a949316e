import type { JourneyPassenger, JourneyStop } from '@/domain/journeys';
import type { RidePayment } from '@/domain/payments';
import {
  codeOf,
  isInBolivars,
  isKeltoPaymentSettled,
  isManualKeltoPayment,
  type PaymentMethod,
  tripTotalCents,
} from '@/domain/tripPayment';

/** When a passenger may board, and when the driver may confirm cash. */

/** The payment method: cash, unless the ride has another one. */
export const methodOf = ({ paymentMethod }: Partial<RidePayment>) =>
  codeOf(paymentMethod) || 'CASH';

/** The payment statuses with which a passenger may board before the payment is settled. */
const PAYS_LATER: Record<Exclude<PaymentMethod, 'CASH' | 'USD_CASH'>, string[]> = {
  PAGO_MOVIL: ['DUE', 'PENDING', 'REVIEW'],
  KELTO_BALANCE: ['HELD'],
  USDT: [],
};

export const keltoBoardingPaymentReady = (method: unknown, status: unknown) =>
  isManualKeltoPayment(method) ||
  isKeltoPaymentSettled(status) ||
  Boolean(PAYS_LATER[codeOf(method) as keyof typeof PAYS_LATER]?.includes(codeOf(status)));

/** A ride request as it has just been loaded, with its passenger's status in the journey. */
export type PaymentSnapshot = Partial<RidePayment> & {
  requestId?: string;
  status?: JourneyPassenger['status'];
};

/** Why the driver can't confirm this passenger's cash now, or null. */
export function keltoManualPaymentIssue(
  passenger: PaymentSnapshot | null | undefined,
  stop: Partial<JourneyStop> | null | undefined,
  requestId: string | null | undefined,
  stopId: string | null | undefined,
): string | null {
  const isSame = (id: unknown, expected: string) => String(id ?? '') === String(expected);
  const isThisPickup =
    passenger &&
    stop &&
    requestId &&
    stopId &&
    isSame(passenger.requestId, requestId) &&
    isSame(stop.id, stopId) &&
    isSame(stop.requestId, requestId) &&
    codeOf(stop.type) === 'PICKUP';
  if (!isThisPickup) {
    return 'El viaje o la recogida cambiaron. Actualiza el itinerario antes de cobrar.';
  }
  if (codeOf(passenger.status) !== 'BOARDED') {
    return 'Solo puedes confirmar un cobro presencial de un pasajero que ya abordó.';
  }
  if (!isManualKeltoPayment(passenger.paymentMethod)) {
    return 'KELTO debe confirmar este pago automáticamente. No necesitas confirmarlo tú.';
  }
  const status = codeOf(passenger.paymentStatus);
  if (status === 'PAID') return 'Este viaje ya figura pagado. No vuelvas a cobrarlo.';
  if (['REFUNDED', 'REFUND_REVIEW', 'CANCELLED', 'CANCELED', 'HELD'].includes(status)) {
    return 'El pago está retenido, cancelado o en devolución. Solicita revisión de soporte.';
  }
  if (status !== 'DUE' && status !== 'PENDING') {
    return 'No se puede comprobar que el pago esté pendiente. Actualiza el viaje.';
  }
  if (!hasValidAmount(passenger)) {
    return 'El importe o la tasa de este viaje no está disponible. Actualiza antes de cobrar.';
  }
  return null;
}

const isCents = (value: unknown) => Number.isSafeInteger(value) && Number(value) >= 0;
const isAbove0 = (value: unknown) => Number.isFinite(value) && Number(value) > 0;

function hasValidAmount(payment: PaymentSnapshot): boolean {
  const { fareUsdCents, directExtraUsdCents, paymentMethod } = payment;
  if (!isCents(fareUsdCents) || !isCents(directExtraUsdCents ?? 0)) return false;
  if (!isInBolivars(paymentMethod)) return true;
  return (
    isAbove0(payment.paymentAmountVes) ||
    (isAbove0(payment.paymentExchangeRate) && tripTotalCents(payment) > 0)
  );
}

const AMOUNTS = [
  'fareUsdCents',
  'directExtraUsdCents',
  'paymentAmountVes',
  'paymentExchangeRate',
] as const;

/** Whether the payment has changed since the driver was shown it. */
export const keltoPaymentSnapshotChanged = (
  before: Partial<RidePayment>,
  after: Partial<RidePayment>,
) =>
  codeOf(before.paymentMethod) !== codeOf(after.paymentMethod) ||
  AMOUNTS.some((field) => {
    const [shown, current] = [before[field], after[field]];
    return shown != null && current != null && Math.abs(Number(shown) - Number(current)) > 1e-6;
  });
