import { displayedNumber } from '@/core/tools/rows';
import type { RechargeOrder } from '@/domain/money';
import { codeOf } from '@/domain/tripPayment';
import { venezuelanNumber } from '@/domain/venezuelanNumber';
import { instantOf } from '@/domain/venezuelaTime';

export type Currency = 'USD' | 'VES';

const LEAST_CENTS = 100;
const MOST_CENTS = 50_000;

/** The typed amount, with a comma or a point; 0 if it isn't a number. */
const typedAmount = (text: string): number => displayedNumber(text.replace(',', '.')) ?? 0;

/** The typed amount in both currencies. Without a rate, the other one is 0. */
export function readAmount(text: string, currency: Currency, rate: number) {
  const typed = typedAmount(text);
  return {
    typed,
    usd: currency === 'USD' ? typed : rate > 0 ? typed / rate : 0,
    ves: currency === 'VES' ? typed : typed * rate,
  };
}

/**
 * Why this amount can't be recharged, or "". The limits are in dollars. Their value in bolívares is
 * rounded in the passenger's favour, since those have only two decimals.
 */
export function amountIssue(usd: number, rate: number, isEnabled: boolean): string {
  if (!(rate > 0)) return 'No hay una tasa BCV disponible. Actualiza tu saldo.';
  if (!isEnabled) return 'Las recargas por Pago Móvil no están disponibles en este momento.';
  const hundredths = Math.round(usd * rate * 100);
  if (!(hundredths >= Math.floor(LEAST_CENTS * rate))) return 'La recarga mínima es de $1.';
  return hundredths > Math.ceil(MOST_CENTS * rate) ? 'La recarga máxima por orden es de $500.' : '';
}

export const orderInput = (typed: number, currency: Currency) => ({
  purpose: 'WALLET',
  [currency === 'USD' ? 'amountUsd' : 'amountVes']: Number(typed.toFixed(2)),
});

const MULTIPLES = [1, 2, 5, 10];

/** The suggested amounts. In bolívares, the smallest is the price of $1, rounded up to hundreds. */
export function presetAmounts(
  currency: Currency,
  rate: number,
): { value: number; label: string }[] {
  if (currency === 'USD') return MULTIPLES.map((value) => ({ value, label: `$${value}` }));
  const base = rate > 0 ? Math.max(100, Math.ceil(rate / 100) * 100) : 1000;
  return MULTIPLES.map((times) => ({
    value: base * times,
    label: `Bs ${venezuelanNumber(base * times, 0)}`,
  }));
}

/** The same amount in the other currency, as text for the field. */
export function swapCurrency(text: string, currency: Currency, rate: number) {
  const { usd, ves } = readAmount(text, currency, rate);
  const other: Currency = currency === 'USD' ? 'VES' : 'USD';
  return { currency: other, text: Math.max(0, other === 'USD' ? usd : ves).toFixed(2) };
}

/** The last order, if it can still be paid or is in review. It has to end before a new one. */
export function openRecharge(
  order: Partial<RechargeOrder> | null | undefined,
  now: number,
): Partial<RechargeOrder> | null {
  const status = codeOf(order?.status);
  const isOpen =
    status === 'REVIEW' || (status === 'PENDING' && instantOf(order?.expiresAt ?? '') > now);
  return order && isOpen ? order : null;
}

export function readOrder(order: Partial<RechargeOrder>, now: number) {
  const status = codeOf(order.status);
  const left = Math.floor((instantOf(order.expiresAt ?? '') - now) / 1000);
  const secondsLeft = left > 0 ? left : 0;
  const isPayable = status === 'PENDING' && secondsLeft > 0;
  return {
    status,
    secondsLeft,
    isPayable,
    isOver: status === 'EXPIRED' || status === 'CANCELLED' || (status === 'PENDING' && !isPayable),
  };
}

/** "04:59". An hour and more is shown in minutes. */
export const formatClock = (seconds: number): string =>
  [Math.floor(seconds / 60), seconds % 60].map((part) => String(part).padStart(2, '0')).join(':');

/** The text that the passenger pastes into the bank's app. */
export function rechargeText({ amountVes, code, payment }: Partial<RechargeOrder>): string {
  return [
    'KELTO · Datos de recarga',
    `Monto exacto: Bs. ${vesText(amountVes)}`,
    `Orden: ${code ?? ''}`,
    `Banco: ${payment?.bankCode ?? ''}`,
    `Teléfono: ${payment?.phone ?? ''}`,
    `Documento: ${payment?.document ?? ''}`,
    `Titular: ${payment?.holder ?? ''}`,
    ...(payment?.country ? [`País: ${payment.country}`] : []),
  ].join('\n');
}

/** A missing amount counts as 0 here. */
export const vesText = (value: unknown): string => venezuelanNumber(displayedNumber(value) ?? 0, 2);
