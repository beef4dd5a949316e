import type { TransferOrder } from '@/domain/payments';
import type { RidePaymentOrder, RideRequest } from '@/domain/rides';
import {
  codeOf,
  isManualKeltoPayment,
  type PaymentMethod,
  tripTotalCents,
} from '@/domain/tripPayment';
import { instantOf } from '@/domain/venezuelaTime';
import { moneyUsd, moneyVes } from '@/passenger/ride/money';

/**
 * Whether the ride is finished and its passenger pays by mobile transfer. Only then does its page
 * show the transfer.
 */
export const isPaidByTransfer = ({ status, demo, paymentMethod }: RideRequest): boolean =>
  status === 'COMPLETED' && !demo && paymentMethod === 'PAGO_MOVIL';

/** Whether the ride is over, but its driver hasn't confirmed the cash. */
export const isCashMissing = ({ status, paymentMethod, paymentStatus }: RideRequest): boolean =>
  status === 'COMPLETED' && paymentStatus === 'DUE' && isManualKeltoPayment(paymentMethod);

const TITLES: Record<string, string> = {
  COMPLETED: 'Viaje finalizado',
  CANCELLED: 'Viaje cancelado',
  EXPIRED: 'Solicitud vencida',
};

export const rideTitle = ({ status }: RideRequest): string => TITLES[status] ?? 'Tu viaje';

const UNKNOWN = 'Consulta el estado de tu pago';
const METHODS: Record<PaymentMethod, string> = {
  CASH: 'Efectivo en bolívares',
  USD_CASH: 'Efectivo en dólares',
  KELTO_BALANCE: 'Saldo KELTO',
  PAGO_MOVIL: UNKNOWN,
  USDT: UNKNOWN,
};

/** How a finished ride was paid, if it needs no transfer. */
export function paymentNote(ride: RideRequest) {
  const { demo, freeRide = false, paymentMethod, paymentStatus, paymentAmountVes } = ride;
  const isInBolivars = paymentMethod === 'CASH' && paymentAmountVes > 0;
  return {
    title: titleOf(),
    method: freeRide ? 'Viaje gratis' : (METHODS[paymentMethod] ?? UNKNOWN),
    amount: isInBolivars ? moneyVes(paymentAmountVes) : moneyUsd(tripTotalCents(ride) / 100),
    isFree: demo || freeRide,
  };

  function titleOf(): string {
    if (paymentStatus === 'PAID') return 'Pago confirmado';
    if (demo) return 'Prueba · Sin cobro';
    return ['DUE', 'PENDING', 'HELD'].includes(paymentStatus)
      ? 'Pago pendiente'
      : 'Estado del pago';
  }
}

/**
 * The surcharge for another drop-off, if it was paid separately from the fare. A passenger who paid
 * by transfer pays it from the balance.
 */
export function surchargeNote({ quickTarget }: RideRequest) {
  const surcharge = quickTarget.stopChange?.surcharge;
  if (!surcharge) return null;
  const { status, method, cents, amountVes } = surcharge;
  const way = METHODS[isManualKeltoPayment(method) ? method : 'KELTO_BALANCE'];
  return {
    title: status === 'PAID' ? 'Recargo confirmado' : 'Recargo pendiente',
    method: `Cambio de parada · ${way}`,
    amount: method === 'CASH' ? moneyVes(amountVes) : moneyUsd(cents / 100),
  };
}

/** The state of the payment for a ride's order. */
export type OrderStanding = 'payable' | 'paid' | 'review' | 'renewable' | 'unavailable' | 'unclear';

const NOTHING_TO_PAY = ['EXPIRED', 'CANCELLED', 'NOT_AVAILABLE', 'NOT_REQUIRED'];

/** Whether the order is paid or no longer open. A late transfer can still pay an expired one. */
export const isSettled = (order: RidePaymentOrder | undefined): boolean =>
  ['PAID', ...NOTHING_TO_PAY].includes(codeOf(order?.status));

export function hasLapsed(order: RidePaymentOrder, now: number): boolean {
  const { status, expiresAt } = order as Partial<TransferOrder>;
  return (
    codeOf(status) === 'EXPIRED' ||
    (codeOf(status) === 'PENDING' && instantOf(expiresAt ?? '') <= now)
  );
}

export function orderStanding(
  order: RidePaymentOrder,
  { paymentStatus }: RideRequest,
  now: number,
): OrderStanding {
  const status = codeOf(order.status);
  const isOver = hasLapsed(order, now);
  const isOwed = paymentStatus === 'PENDING' || paymentStatus === 'DUE';
  if (isOwed && (isOver || status === 'NOT_AVAILABLE')) return 'renewable';
  if (status === 'REVIEW') return 'review';
  if (isOver || NOTHING_TO_PAY.includes(status)) return 'unavailable';
  if (status === 'PAID') return 'paid';
  const { id, amountVes = 0 } = order as Partial<TransferOrder>;
  return status === 'PENDING' && id && amountVes > 0 ? 'payable' : 'unclear';
}
