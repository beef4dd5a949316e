/**
 * Venezuela's clock, whatever zone the phone is set to: four hours behind UTC, all year round.
 */
const OFFSET_MS = 4 * 60 * 60 * 1000;
export const DAY_MS = 24 * 60 * 60 * 1000;

/**
 * The months as the es-VE locale writes them. They are written out here because phones have
 * different versions of the locale data, or none.
 */
export const SHORT_MONTHS = 'ene. feb. mar. abr. may. jun. jul. ago. sept. oct. nov. dic.'.split(
  ' ',
);

export const MONTHS =
  'enero febrero marzo abril mayo junio julio agosto septiembre octubre noviembre diciembre'.split(
    ' ',
  );

/** Milliseconds since the epoch; NaN when the value can't be read as a time. */
export const instantOf = (value: string | number) => new Date(value).getTime();

/** A date whose UTC fields show what a clock and a calendar in Venezuela show. */
export const venezuelaClock = (instant: number) => new Date(instant - OFFSET_MS);

export const fromVenezuelaClock = (clock: Date) => clock.getTime() + OFFSET_MS;

/** Today in Venezuela, or so many days from now, as YYYY-MM-DD. */
export const dayInVenezuela = (offsetDays = 0, now = Date.now()) =>
  scheduleDay(now + offsetDays * DAY_MS);

/** The day of an instant in Venezuela as YYYY-MM-DD, and "" for what can't be read as a time. */
export function scheduleDay(value: string | number): string {
  const clock = venezuelaClock(instantOf(value));
  return Number.isNaN(clock.getTime()) ? '' : clock.toISOString().slice(0, 10);
}

/** When the day of an instant began in Venezuela, or the day `daysAgo` days before it. */
export const dayStart = (instant: number, daysAgo = 0): number =>
  fromVenezuelaClock(new Date(scheduleDay(instant))) - daysAgo * DAY_MS;

/** "5 ene., 02:30 p. m."; a text that can't be read as a time stays as it is. */
export function venezuelaTime(value: string): string {
  const clock = venezuelaClock(instantOf(value));
  if (Number.isNaN(clock.getTime())) return value;

  return `${clock.getUTCDate()} ${SHORT_MONTHS[clock.getUTCMonth()]}, ${clockTime(clock)}`;
}

/** "02:30 p. m.", on a clock from `venezuelaClock`. */
export function clockTime(clock: Date): string {
  const hours = clock.getUTCHours();
  const time = [hours % 12 || 12, clock.getUTCMinutes()].map(twoDigits).join(':');
  // The space inside is non-breaking, so that no row begins with a lone "m.".
  return `${time} ${hours < 12 ? 'a.\u00a0m.' : 'p.\u00a0m.'}`;
}

/** "las 02:30 p. m.", but "la 01:30 p. m.", for a text from `clockTime`. */
export const theTime = (time: string): string => `${time.startsWith('01') ? 'la' : 'las'} ${time}`;

/** "05 ene. 2026, 02:30 p. m.", on a clock from `venezuelaClock`. */
export const clockDate = (clock: Date): string =>
  `${twoDigits(clock.getUTCDate())} ${SHORT_MONTHS[clock.getUTCMonth()]} ${clock.getUTCFullYear()}, ${clockTime(clock)}`;

const twoDigits = (value: number) => String(value).padStart(2, '0');
