import {
  DAY_MS,
  dayInVenezuela,
  fromVenezuelaClock,
  instantOf,
  scheduleDay,
  venezuelaClock,
} from './venezuelaTime';

/**
 * The rules of rides that are reserved ahead of time. All days and hours are in Venezuelan time.
 */

export const scheduledStatus = {
  PENDING: 'Pendiente de conductor',
  ACCEPTED: 'Conductor comprometido',
  ACTIVATED: 'Activando',
  SEARCHING: 'Buscando al conductor reservado',
  MATCHED: 'En camino',
  PICKED_UP: 'En viaje',
  COMPLETED: 'Completado',
  CANCELLED: 'Cancelado',
  EXPIRED: 'Vencido',
};
export type ScheduledRideStatus = keyof typeof scheduledStatus;

export const frequencyLabel = {
  ONCE: 'Una vez',
  DAILY: 'Diario',
  WEEKLY: 'Semanal',
  MONTHLY: 'Mensual',
  CUSTOM_WEEKLY: 'Días personalizados',
};
export type ScheduleFrequency = keyof typeof frequencyLabel;
export const FREQUENCIES = Object.keys(frequencyLabel) as ScheduleFrequency[];

export type ScheduleTab = 'TODAY' | 'UPCOMING' | 'AVAILABLE' | 'HISTORY';

/** The fields of a reservation that the lists read. */
export interface ListedSchedule {
  status: ScheduledRideStatus;
  /** ISO 8601. */
  scheduledAt: string;
  /** Whether the driver who asks has taken this reservation. Missing in passengers' records. */
  mine?: boolean;
}

/** The limits that a city sets for the dates of bookings. */
export interface ScheduleLimits {
  minMinutes?: number;
  maxDays?: number;
  maxOccurrences?: number;
  maxHorizonDays?: number;
}

const CLOSED = new Set<ScheduledRideStatus>(['COMPLETED', 'CANCELLED', 'EXPIRED']);
const LIVE = new Set<ScheduledRideStatus>(['ACTIVATED', 'SEARCHING', 'MATCHED', 'PICKED_UP']);

export const isClosedSchedule = ({ status }: Pick<ListedSchedule, 'status'>) => CLOSED.has(status);

/**
 * The tab that lists a reservation. Drivers use `availableMode`, which also has a tab for
 * reservations that they can take.
 */
export function scheduleTab(
  ride: ListedSchedule,
  availableMode = false,
  today = dayInVenezuela(),
): ScheduleTab {
  if (isClosedSchedule(ride)) return 'HISTORY';
  if (availableMode && !ride.mine) return 'AVAILABLE';
  return LIVE.has(ride.status) || scheduleDay(ride.scheduledAt) <= today ? 'TODAY' : 'UPCOMING';
}

/** The reservations of one tab, earliest first; the history begins with the latest. */
export function visibleSchedules<Ride extends ListedSchedule>(
  rides: Ride[],
  tab: ScheduleTab,
  availableMode = false,
  today = dayInVenezuela(),
): Ride[] {
  const direction = tab === 'HISTORY' ? -1 : 1;
  const visible = rides.filter((ride) => scheduleTab(ride, availableMode, today) === tab);
  visible.sort((a, b) => direction * (instantOf(a.scheduledAt) - instantOf(b.scheduledAt)));
  return visible;
}

/**
 * Converts a day (YYYY-MM-DD) and time (HH:MM) to an instant. Throws an error with the reason if it
 * can't be booked now.
 */
export function scheduledIso(
  date: string,
  time: string,
  limits?: ScheduleLimits | null,
  now = Date.now(),
): string {
  if (!/^\d{4}-\d\d-\d\d$/.test(date) || !/^([01]\d|2[0-3]):[0-5]\d$/.test(time)) {
    throw new Error('Selecciona una fecha y escribe la hora en formato HH:MM.');
  }
  const instant = instantOf(`${date}T${time}:00-04:00`);
  // Some engines read the 30th of February as a day in March.
  if (scheduleDay(instant) !== date) throw new Error('Fecha inválida.');

  const minMinutes = limits?.minMinutes ?? 30;
  const maxDays = limits?.maxDays ?? 30;
  const wait = instant - now;
  if (wait < minMinutes * 60_000 || wait > maxDays * DAY_MS) {
    throw new Error(`Programa entre ${minMinutes} minutos y ${maxDays} días de anticipación.`);
  }
  return new Date(instant).toISOString();
}

/**
 * All dates of a series, including the first. Throws an error with the reason if they can't be
 * booked.
 */
export function seriesDates(
  firstIso: string,
  frequency: ScheduleFrequency,
  count: number,
  limits?: ScheduleLimits | null,
  weekdays: number[] = [],
  now = Date.now(),
): string[] {
  const maxOccurrences = limits?.maxOccurrences ?? 30;
  const maxHorizonDays = limits?.maxHorizonDays ?? 180;
  const first = instantOf(firstIso);

  const fits = frequency === 'ONCE' ? count === 1 : count >= 2;
  if (Number.isNaN(first) || !Number.isInteger(count) || !fits || count > maxOccurrences) {
    throw new Error(`Elige entre 2 y ${maxOccurrences} viajes para repetir.`);
  }
  if (frequency === 'CUSTOM_WEEKLY' && !areDaysOfSeries(weekdays, first)) {
    throw new Error('Selecciona el día de la primera fecha entre los días de repetición.');
  }

  const dates = datesFrom(first, frequency, count, weekdays);
  if (Math.max(...dates) > now + maxHorizonDays * DAY_MS) {
    throw new Error(
      `La última reserva debe quedar dentro de los próximos ${maxHorizonDays} días. Reduce la cantidad.`,
    );
  }
  return dates.map((date) => new Date(date).toISOString());
}

/** The day of the week in Venezuela, 0 for Sunday. */
const weekdayOf = (instant: number) => venezuelaClock(instant).getUTCDay();

const areDaysOfSeries = (weekdays: number[], first: number) =>
  weekdays.includes(weekdayOf(first)) &&
  weekdays.every((day) => Number.isInteger(day) && day >= 0 && day <= 6);

function datesFrom(
  first: number,
  frequency: ScheduleFrequency,
  count: number,
  weekdays: number[],
): number[] {
  const each = (date: (index: number) => number) =>
    Array.from({ length: count }, (_, i) => date(i));
  if (frequency === 'MONTHLY') return each((i) => monthsLater(first, i));
  if (frequency === 'WEEKLY') return each((i) => first + i * 7 * DAY_MS);
  if (frequency !== 'CUSTOM_WEEKLY') return each((i) => first + i * DAY_MS);

  const dates: number[] = [];
  for (let day = first; dates.length < count; day += DAY_MS) {
    if (weekdays.includes(weekdayOf(day))) dates.push(day);
  }
  return dates;
}

/** The same day of a later month, or the last one of a shorter month. */
function monthsLater(first: number, months: number): number {
  const clock = venezuelaClock(first);
  const day = clock.getUTCDate();
  clock.setUTCMonth(clock.getUTCMonth() + months);
  // If the month is too short for this day, the date has run over into the next month.
  if (clock.getUTCDate() !== day) clock.setUTCDate(0);
  return fromVenezuelaClock(clock);
}
