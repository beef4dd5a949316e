/** One rate for all; a ride keeps the one of its quote. */
export const EXCHANGE_RATE = 36.5;
export const EXCHANGE_RATE_LABEL = 'BCV Bs 36,50';

export const usd = (cents: number): number => cents / 100;

/** Bolívares with two decimals; half a cent goes up. */
export const ves = (cents: number, rate = EXCHANGE_RATE): number => Math.round(cents * rate) / 100;

export const sumOf = (amounts: readonly { readonly cents: number }[]): number =>
  amounts.reduce((sum, { cents }) => sum + cents, 0);

/** A part of an amount in whole cents; half a cent goes up. */
export const percentOf = (cents: number, percent: number): number =>
  Math.round((cents * percent) / 100);

/** As people write it here: "$1,50" and "Bs. 54,75". */
export const dollars = (cents: number): string => `$${twoDecimals(usd(cents))}`;
export const bolivars = (amount: number): string => `Bs. ${twoDecimals(amount)}`;
const twoDecimals = (amount: number) => amount.toFixed(2).replace('.', ',');
