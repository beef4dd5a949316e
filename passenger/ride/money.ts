import { displayedNumber } from '@/core/tools/rows';
import { venezuelanNumber } from '@/domain/venezuelanNumber';

/** Amounts as the ride's screens write them; a dash for what isn't known. */

export function moneyUsd(amount: unknown): string {
  const value = displayedNumber(amount);
  return value === null ? '—' : `$${value.toFixed(2)}`;
}

export function moneyVes(amount: unknown): string {
  const value = displayedNumber(amount);
  return `Bs ${value === null ? '—' : venezuelanNumber(value, 2)}`;
}

export function moneyUsdt(amount: unknown): string {
  const value = displayedNumber(amount);
  return `${value === null ? '—' : value.toFixed(2)} USDT`;
}

const METHODS: Record<string, string> = {
  KELTO_BALANCE: 'Saldo Kelto',
  PAGO_MOVIL: 'Pago móvil',
  CASH: 'Efectivo',
  USD_CASH: 'Divisas',
  USDT: 'USDT',
};

export const paymentMethodLabel = (method: string | null | undefined): string =>
  METHODS[method ?? ''] ?? 'Por elegir';

/** Paid in bolívares, so that the day's rate decides the amount. */
export const isInBolivars = (method: string | null | undefined) =>
  method === 'PAGO_MOVIL' || method === 'CASH';
