import { venezuelanNumber } from '@/domain/venezuelanNumber';

/**
 * The default exchange rate. It also applies to old records, which didn't save the rate of their
 * day. Today's rate is `world.exchangeRate`.
 */
export const FIRST_RATE = 36.5;

export const rateLabel = (rate: number): string => `BCV Bs ${twoDecimals(rate)}`;

export const usd = (cents: number): number => cents / 100;

/** Bolívares with two decimals. Halves are rounded up. */
export const ves = (cents: number, rate: number): number => Math.round(cents * rate) / 100;

/** What bolívares are worth, in whole cents. */
export const centsOf = (amountVes: number, rate: number): number =>
  Math.round((amountVes * 100) / rate);

export const sumOf = (amounts: readonly { readonly cents: number }[]): number =>
  amounts.reduce((sum, { cents }) => sum + cents, 0);

/** A percentage of an amount, in whole cents. Halves are rounded up. */
export const percentOf = (cents: number, percent: number): number =>
  Math.round((cents * percent) / 100);

/** Amounts as people in Venezuela write them: "$1,50" and "Bs. 1.054,75". */
export const dollars = (cents: number): string => `$${twoDecimals(usd(cents))}`;
export const bolivars = (amount: number): string => `Bs. ${twoDecimals(amount)}`;
const twoDecimals = (amount: number) => venezuelanNumber(amount, 2);
