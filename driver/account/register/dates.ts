/** The application keeps its dates as "2026-12-17". */

const ISO_DAY = /^\d{4}-\d{2}-\d{2}$/;

/**
 * Converts "17/12/2026", or a date with a time, to "2026-12-17". Any other text is only trimmed.
 */
export function toIsoDate(text: string | null | undefined): string {
  const value = (text ?? '').trim();
  if (/^\d{4}-\d{2}-\d{2}/.test(value)) return value.slice(0, 10);
  const [, day, month, year] = value.match(/^(\d{2})[/.-](\d{2})[/.-](\d{4})$/) ?? [];
  return year ? `${year}-${month}-${day}` : value;
}

/** Whether the text is a date that exists. */
export function validIsoDate(text: string | null | undefined): boolean {
  const day = toIsoDate(text);
  if (!ISO_DAY.test(day)) return false;
  const midnight = new Date(`${day}T00:00:00Z`);
  return !Number.isNaN(midnight.getTime()) && midnight.toISOString().startsWith(day);
}

/** Formats a date as "17/12/2026". Returns "" for anything else. */
export const displayDate = (text: string | null | undefined): string =>
  validIsoDate(text) ? toIsoDate(text).split('-').reverse().join('/') : '';

/** `month` is from 0 to 11. */
export const isoDay = (year: number, month: number, day: number): string =>
  [String(year).padStart(4, '0'), month + 1, day]
    .map((part) => String(part).padStart(2, '0'))
    .join('-');

/** Today in the phone's time zone. */
export function isoToday(now = new Date()): string {
  return isoDay(now.getFullYear(), now.getMonth(), now.getDate());
}
