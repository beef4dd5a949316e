import { displayedNumber } from '@/core/tools/rows';
import type { FareCharge, FareChargePreview } from '@/domain/money';
import { venezuelanNumber } from '@/domain/venezuelanNumber';

/** The fare that a driver asks for, and whether the passenger's balance covers it. */
export interface PendingFare {
  charge: FareCharge;
  preview: FareChargePreview | null;
}

type Answer = Partial<PendingFare & FareCharge> | null;

const OVER = ['CONFIRMED', 'REJECTED', 'EXPIRED', 'CANCELLED'];

const validCharge = (charge: Partial<FareCharge> | null): charge is FareCharge =>
  Boolean(charge?.id) &&
  Number(charge?.totalAmountVes) > 0 &&
  !OVER.includes(String(charge?.status));

/** Null if no fare awaits the passenger's answer. */
export function readPendingFare(answer: Answer): PendingFare | null {
  const charge = answer?.charge ?? (answer as Partial<FareCharge> | null);
  return validCharge(charge) ? { charge, preview: answer?.preview ?? null } : null;
}

/**
 * The charge in dollars: its own total, or one calculated from the other amounts. A missing total
 * must not count as zero, or the passenger would authorise "$0.00".
 */
export function formatChargeUsd(charge: Partial<FareCharge>): string {
  const cents = displayedNumber(charge.totalUsdCents);
  const ves = displayedNumber(charge.totalAmountVes) ?? 0;
  const rate = displayedNumber(charge.exchangeRate) ?? 0;
  const usd =
    displayedNumber(charge.totalUsd) ??
    (cents === null ? null : cents / 100) ??
    (rate > 0 ? ves / rate : 0);
  return usd.toFixed(2);
}

export const chargeBolivars = (value: unknown): string =>
  `Bs. ${venezuelanNumber(displayedNumber(value) ?? 0, 2)}`;

/** Joins the known parts in one line, as in "Unidad 7 · AB123CD". */
export const joined = (...parts: (string | undefined)[]): string =>
  parts.filter(Boolean).join(' · ');
