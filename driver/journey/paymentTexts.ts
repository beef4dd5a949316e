import { codeOf, wayToPay } from '@/domain/tripPayment';
import { venezuelanNumber } from '@/domain/venezuelanNumber';

import { type JourneyPayment, surchargeOf } from './passengers';
import { methodOf } from './paymentRules';

/** Texts about payments for all the driver's screens. */

const STATUSES: Record<string, string> = {
  PAID: 'Pago confirmado',
  HELD: 'Pago garantizado · No cobrar',
  DUE: 'Pendiente de cobro',
  PENDING: 'Esperando confirmación',
  REFUNDED: 'Devuelto',
  REFUND_REVIEW: 'Revisión de devolución',
  CANCELLED: 'Pago cancelado',
  CANCELED: 'Pago cancelado',
};

type Payment = JourneyPayment;

export const keltoPaymentLabel = (method: unknown) => wayToPay(method)?.driverLabel ?? 'Efectivo';

export const keltoPaymentStatusLabel = (status: unknown) => STATUSES[codeOf(status)] ?? 'Pendiente';

/** The state of the payment, or of a later surcharge for another drop-off. */
export const paymentState = (payment: Payment) =>
  surchargeOf(payment)
    ? 'Recargo pendiente de cobro'
    : keltoPaymentStatusLabel(payment.paymentStatus);

/**
 * The amount in the currency in which it is paid. If there is a surcharge to collect, it is the
 * amount of that.
 */
export function keltoPaymentAmount(payment: Payment | null | undefined): string {
  if (!payment) return '—';
  const surcharge = surchargeOf(payment);
  if (surcharge) {
    const { method, cents, amountVes } = surcharge;
    return keltoPaymentAmount({
      paymentMethod: method,
      fareUsdCents: cents,
      paymentAmountVes: amountVes,
    });
  }
  const currency = wayToPay(methodOf(payment))?.currency;
  const usd = dollars(payment);
  if (currency === 'USDT') return `${usd.toFixed(2)} USDT`;
  if (currency !== 'VES') return `$${usd.toFixed(2)}`;

  const ves = above0(payment.paymentAmountVes) || usd * above0(payment.paymentExchangeRate);
  return ves > 0 ? `Bs. ${venezuelanNumber(ves, 2)}` : 'Bs. —';
}

export const keltoPaymentShort = (payment: Payment) =>
  `${keltoPaymentLabel(payment.paymentMethod)} · ${keltoPaymentAmount(payment)}`;

function dollars({ fareUsd, fareUsdCents, directExtraUsdCents }: Payment): number {
  if (typeof fareUsd === 'number' && Number.isFinite(fareUsd) && fareUsd >= 0) return fareUsd;
  return (above0(fareUsdCents) + above0(directExtraUsdCents)) / 100;
}

function above0(value: unknown): number {
  const number = Number(value ?? 0);
  return Number.isFinite(number) && number > 0 ? number : 0;
}
