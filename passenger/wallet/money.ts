import { displayedNumber } from '@/core/tools/rows';
import { venezuelanNumber } from '@/domain/venezuelanNumber';
import { clockDate, instantOf, venezuelaClock } from '@/domain/venezuelaTime';

/** Formats amounts and dates for the wallet. */

export function money(value: unknown, prefix = '$'): string {
  const amount = displayedNumber(value);
  return amount === null ? '—' : prefix + venezuelanNumber(amount, 2);
}

export const bolivars = (value: unknown) => money(value, 'Bs. ');

export function dateLabel(value: unknown): string {
  const clock = venezuelaClock(instantOf(String(value)));
  return Number.isNaN(clock.getTime()) ? '—' : clockDate(clock);
}
