import { clockTime, DAY_MS, SHORT_MONTHS } from '@/domain/venezuelaTime';

/** Times in this phone's own time zone; '' for anything that isn't a time. */

/** A date whose UTC fields show what this phone's clock and calendar show. */
export const localClock = (value: string | number): Date => {
  const date = new Date(value);
  return new Date(date.getTime() - date.getTimezoneOffset() * 60_000);
};

const isTime = (value: string | null | undefined): value is string =>
  !!value && !Number.isNaN(new Date(value).getTime());

/** "02:30 p. m." */
export const localTime = (value: string | null | undefined): string =>
  isTime(value) ? clockTime(localClock(value)) : '';

/** "05 ene." */
export function localDay(value: string | null | undefined): string {
  if (!isTime(value)) return '';
  const clock = localClock(value);
  return `${String(clock.getUTCDate()).padStart(2, '0')} ${SHORT_MONTHS[clock.getUTCMonth()]}`;
}

/** "05 ene. 2026" */
export const localDate = (value: string | null | undefined): string =>
  isTime(value) ? `${localDay(value)} ${localClock(value).getUTCFullYear()}` : '';

/** The number of midnights between the two: 0 for the same day, 1 for the day before `now`. */
export function daysAgo(value: string, now: number): number {
  const day = (time: string) => Math.floor(localClock(time).getTime() / DAY_MS);
  return day(new Date(now).toISOString()) - day(value);
}
