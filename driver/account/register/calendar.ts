import { MONTHS as LOWER_MONTHS } from '@/domain/venezuelaTime';

import { isoDay, isoToday, toIsoDate, validIsoDate } from './dates';

/** The month grid for the two dates that an application asks for. */

export type DateKind = 'birthDate' | 'licenseExpiresAt';

/** "Enero" … "Diciembre" */
export const MONTHS = LOWER_MONTHS.map((name) => name.charAt(0).toUpperCase() + name.slice(1));

export const ADULT_YEARS = 18;
const LICENCE_YEARS = 30;
/** Without a birth date, the calendar opens this many years ago. */
const USUAL_AGE = 26;

export interface Limits {
  first: string;
  last: string;
}

export function limitsOf(kind: DateKind, now = new Date()): Limits {
  const [year, month, day] = [now.getFullYear(), now.getMonth(), now.getDate()];
  if (kind === 'licenseExpiresAt') {
    return { first: isoToday(now), last: isoDay(year + LICENCE_YEARS, 11, 31) };
  }
  // Somebody born on 29 February comes of age on 1 March.
  return { first: '1900-01-01', last: isoToday(new Date(year - ADULT_YEARS, month, day)) };
}

export const isWithin = ({ first, last }: Limits, day: string) => first <= day && day <= last;

export interface ShownMonth {
  year: number;
  /** From 0 to 11. */
  month: number;
}

export function openingMonth(kind: DateKind, value: string, now = new Date()): ShownMonth {
  if (validIsoDate(value)) {
    const [year = 0, month = 1] = toIsoDate(value).split('-').map(Number);
    return { year, month: month - 1 };
  }
  const yearsBack = kind === 'birthDate' ? USUAL_AGE : 0;
  return { year: now.getFullYear() - yearsBack, month: now.getMonth() };
}

const yearOf = (day: string) => Number(day.slice(0, 4));

export const isYearWithin = ({ first, last }: Limits, year: number) =>
  yearOf(first) <= year && year <= yearOf(last);

/** Moves one month back or forward, unless that leaves the years of the limits. */
export function movedMonth(shown: ShownMonth, by: 1 | -1, limits: Limits): ShownMonth {
  const count = shown.year * 12 + shown.month + by;
  const moved = { year: Math.floor(count / 12), month: count % 12 };
  return isYearWithin(limits, moved.year) ? moved : shown;
}

export const decadeOf = (year: number) => Math.floor(year / 10) * 10;

export function movedDecade(decade: number, by: 1 | -1, { first, last }: Limits): number {
  const moved = decade + by * 10;
  return decadeOf(yearOf(first)) <= moved && moved <= decadeOf(yearOf(last)) ? moved : decade;
}

/** The weeks of a month, from Monday to Sunday. 0 stands for a day outside the month. */
export function weeksOf({ year, month }: ShownMonth): number[][] {
  const offset = (new Date(year, month, 1).getDay() + 6) % 7;
  const days = new Date(year, month + 1, 0).getDate();
  return Array.from({ length: Math.ceil((offset + days) / 7) }, (_week, week) =>
    Array.from({ length: 7 }, (_day, weekday) => {
      const day = week * 7 + weekday - offset + 1;
      return day >= 1 && day <= days ? day : 0;
    }),
  );
}
