import type { IconName } from '@/core/ui/Icon';
import type { RideRequest } from '@/domain/rides';
import { codeOf, type PaymentMethod } from '@/domain/tripPayment';

import { moneyUsd } from '../money';

const IN_HAND =
  'No se cobra al iniciar la búsqueda. Primero el conductor confirma que abordaste y luego registra el pago recibido.';
const BEFORE_SEARCH: Record<PaymentMethod, string> = {
  KELTO_BALANCE:
    'Reservaremos {total} de tu Saldo Kelto mientras buscamos. Si cancelas o la búsqueda vence antes de abordar, se devuelve automáticamente.',
  PAGO_MOVIL:
    'No pagas al iniciar la búsqueda. Cuando tengas conductor asignado se habilita el Pago Móvil y se verifica automáticamente sin impedir el registro del abordaje.',
  CASH: IN_HAND,
  USD_CASH: IN_HAND,
  USDT: IN_HAND,
};

/** Shown before and during the search if Kelto pays for the ride. */
export const FREE_RIDE_COPY =
  'Kelto reserva tu viaje gratis mientras buscamos. No usamos tu saldo, y el viaje gratis solo se consume si terminas el viaje.';

/** Shown below the quote, before the search. */
export const preSearchPaymentCopy = (
  method: PaymentMethod | null | undefined,
  totalUsd?: number | null,
): string =>
  method
    ? BEFORE_SEARCH[method].replace('{total}', () => moneyUsd(totalUsd))
    : 'Elige un método de pago para continuar.';

const TO_DRIVER =
  'Paga directamente al conductor. Puede registrar el efectivo al abordar, durante el recorrido o al bajar.';
const DURING_SEARCH: Record<PaymentMethod, string> = {
  KELTO_BALANCE:
    'Tu Saldo Kelto quedó reservado mientras encontramos conductor. Si cancelas o la búsqueda vence, se devuelve automáticamente.',
  PAGO_MOVIL:
    'Aún no tienes que pagar. El Pago Móvil se habilita cuando un conductor acepte tu viaje.',
  CASH: TO_DRIVER,
  USD_CASH: TO_DRIVER,
  USDT: TO_DRIVER,
};

/** Shown during the search for a vehicle. */
export const searchPaymentCopy = (method: PaymentMethod | null | undefined): string =>
  method ? DURING_SEARCH[method] : 'Preparando el pago de tu viaje.';

export interface PaymentLifecycle {
  title: string;
  text: string;
  icon: IconName;
  /** Whether the payment is settled. */
  ok: boolean;
}

/** Describes the payment status of a ride that a driver has accepted, or that is over. */
export function paymentLifecycleCopy(ride: Partial<RideRequest>): PaymentLifecycle {
  const method = codeOf(ride.paymentMethod);
  const isSurchargeDue = ride.quickTarget?.stopChange?.surcharge?.status === 'DUE';
  if (ride.freeRide && !isSurchargeDue) return FREE_RIDE;
  switch (codeOf(ride.paymentStatus)) {
    case 'PAID':
      return isSurchargeDue
        ? SURCHARGE_DUE
        : { ...PAID, text: method === 'KELTO_BALANCE' ? PAID_FROM_BALANCE : PAID.text };
    case 'HELD':
      return HELD;
    case 'DUE':
      return ride.status === 'COMPLETED' ? NEVER_RECEIVED : { ...DUE, text: handOver(method) };
    case 'REFUNDED':
      return REFUNDED;
    case 'REFUND_REVIEW':
      return REFUND_IN_REVIEW;
    default:
      return PENDING;
  }
}

function handOver(method: string): string {
  const money = { USDT: 'pago en USDT', USD_CASH: 'efectivo en USD' }[method] ?? 'efectivo';
  return `Entrega el ${money}. El conductor lo registrará después de confirmar que abordaste.`;
}

const SURCHARGE_DUE: PaymentLifecycle = {
  title: 'Pago original confirmado',
  text: 'Solo está pendiente el recargo del desvío. No pagues nuevamente el puesto.',
  icon: 'time-outline',
  ok: false,
};
const PAID: PaymentLifecycle = {
  title: 'Pago confirmado',
  text: 'El pago de este viaje ya está confirmado.',
  icon: 'checkmark-circle',
  ok: true,
};
const FREE_RIDE: PaymentLifecycle = {
  title: 'Viaje gratis',
  text: 'Kelto paga este viaje. No debes pagar nada. Tu viaje gratis solo se consume si lo terminas.',
  icon: 'gift',
  ok: true,
};
const PAID_FROM_BALANCE = 'Tu Saldo KELTO ya quedó aplicado. No debes pagar nuevamente.';
const HELD: PaymentLifecycle = {
  title: 'Saldo reservado',
  text: 'Pago garantizado. El saldo se aplica al confirmar el abordaje; no pagues efectivo.',
  icon: 'wallet',
  ok: false,
};
const NEVER_RECEIVED: PaymentLifecycle = {
  title: 'Pago pendiente de revisión',
  text: 'La bajada fue registrada sin confirmación del efectivo. Contacta con soporte si ya pagaste.',
  icon: 'alert-circle-outline',
  ok: false,
};
const DUE = { title: 'Pago en efectivo', icon: 'cash-outline', ok: false } as const;
const REFUNDED: PaymentLifecycle = {
  title: 'Pago devuelto',
  text: 'El monto fue devuelto a tu Saldo Kelto.',
  icon: 'return-down-back',
  ok: true,
};
const REFUND_IN_REVIEW: PaymentLifecycle = {
  title: 'Devolución en revisión',
  text: 'El viaje terminó después de un pago presencial confirmado. Soporte revisará la devolución.',
  icon: 'time-outline',
  ok: false,
};
const PENDING: PaymentLifecycle = {
  title: 'Pago pendiente',
  text: 'El pago debe quedar confirmado antes de abordar.',
  icon: 'time-outline',
  ok: false,
};
