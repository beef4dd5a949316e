import { displayedNumber } from '@/core/tools/rows';
import { wayToPay } from '@/domain/tripPayment';
import { venezuelanNumber } from '@/domain/venezuelanNumber';

/** Amounts as the ride's screens show them. An unknown amount is a dash. */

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
