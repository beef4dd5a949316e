import { localDate, localTime } from '@/core/tools/localTime';
import { displayedNumber } from '@/core/tools/rows';
import { venezuelanNumber } from '@/domain/venezuelanNumber';

/** "1.234,5": at most two decimals, and none for a whole number. */
export function format(value: unknown): string {
  const rounded = Number((displayedNumber(value) ?? 0).toFixed(2));
  const [, decimals = ''] = String(rounded).split('.');
  return venezuelanNumber(rounded, decimals.length);
}

/** "05 ene. 2026, 02:30 p. m." in this phone's own time zone. */
export const formatDate = (value?: string): string =>
  [localDate(value), localTime(value)].filter(Boolean).join(', ');
