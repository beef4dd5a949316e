import { displayedNumber } from '@/core/tools/rows';
import { venezuelanNumber } from '@/domain/venezuelanNumber';
import { clockDate, instantOf } from '@/domain/venezuelaTime';

/** "1.234,5": at most two decimals, and none for a whole number. */
export function format(value: unknown): string {
  const rounded = Number((displayedNumber(value) ?? 0).toFixed(2));
  const [, decimals = ''] = String(rounded).split('.');
  return venezuelanNumber(rounded, decimals.length);
}

const MINUTE_MS = 60_000;

/** The date and time in this phone's own time zone. */
export function formatDate(value?: string): string {
  const instant = instantOf(value ?? '');
  if (Number.isNaN(instant)) return '';
  return clockDate(new Date(instant - new Date(instant).getTimezoneOffset() * MINUTE_MS));
}
