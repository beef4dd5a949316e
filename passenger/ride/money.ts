import { displayedNumber } from '@/core/tools/rows';
import { wayToPay } from '@/domain/tripPayment';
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

export const paymentMethodLabel = (method: string | null | undefined): string =>
  wayToPay(method)?.passengerLabel ?? 'Por elegir';
