import {
  type ListedSchedule,
  scheduledIso,
  type ScheduleFrequency,
  scheduleTab,
  seriesDates,
  visibleSchedules,
} from './schedule';
import { dayInVenezuela, scheduleDay, venezuelaTime } from './venezuelaTime';

const at = (now: string) => jest.useFakeTimers({ now: new Date(now) });
beforeEach(() => at('2026-01-11T12:00:00Z'));
afterAll(() => jest.useRealTimers());

test('a day begins and ends at midnight in Venezuela', () => {
  at('2026-01-11T03:59:59Z');
  expect([dayInVenezuela(), dayInVenezuela(1)]).toEqual(['2026-01-10', '2026-01-11']);
  at('2026-01-11T04:00:00Z');
  expect(dayInVenezuela()).toBe('2026-01-11');
  expect(scheduleDay('mañana')).toBe('');
});

test.each([
  ['2026-01-05T18:30:00Z', '5 ene., 02:30 p.\u00a0m.'],
  ['2026-09-30T04:05:00Z', '30 sept., 12:05 a.\u00a0m.'],
  ['2027-01-01T03:59:00Z', '31 dic., 11:59 p.\u00a0m.'],
  ['2026-05-12T16:00:00Z', '12 may., 12:00 p.\u00a0m.'],
  ['pronto', 'pronto'],
])('%s is shown as %s', (value, text) => {
  expect(venezuelaTime(value)).toBe(text);
});

describe('the lists', () => {
  const TODAY = '2026-01-12T03:59:00Z';
  const TOMORROW = '2026-01-12T04:00:00Z';

  test.each<[string, Partial<ListedSchedule>, string, string]>([
    ['tonight', { scheduledAt: TODAY }, 'TODAY', 'AVAILABLE'],
    ['tomorrow', {}, 'UPCOMING', 'AVAILABLE'],
    ['tomorrow, the driver’s own', { mine: true }, 'UPCOMING', 'UPCOMING'],
    ['tomorrow, but under way', { status: 'SEARCHING', mine: true }, 'TODAY', 'TODAY'],
    ['at an unreadable time', { scheduledAt: '?', mine: true }, 'TODAY', 'TODAY'],
    ['cancelled', { status: 'CANCELLED' }, 'HISTORY', 'HISTORY'],
  ])('put a ride on its tab: %s', (_name, more, forPassengers, forDrivers) => {
    const ride: ListedSchedule = { status: 'PENDING', scheduledAt: TOMORROW, ...more };
    expect([scheduleTab(ride), scheduleTab(ride, true)]).toEqual([forPassengers, forDrivers]);
  });

  test('are sorted by time, whatever time zone an instant is written in', () => {
    const rides = ['2026-02-01T10:00:00Z', '2026-02-01T07:00:00-04:00', '2026-02-01T09:00:00Z'];
    const listed = (status: ListedSchedule['status'], tab: 'UPCOMING' | 'HISTORY') =>
      visibleSchedules(
        rides.map((scheduledAt): ListedSchedule => ({ status, scheduledAt })),
        tab,
      ).map(({ scheduledAt }) => rides.indexOf(scheduledAt));
    expect(listed('ACCEPTED', 'UPCOMING')).toEqual([2, 0, 1]);
    expect(listed('COMPLETED', 'HISTORY')).toEqual([1, 0, 2]);
  });
});

test.each([
  ['2026-01-11', '08:30', '2026-01-11T12:30:00.000Z'],
  ['2026-02-10', '08:00', '2026-02-10T12:00:00.000Z'],
  ['2026-01-31', '23:30', '2026-02-01T03:30:00.000Z'],
  ['2026-01-11', '08:29', 'Programa entre 30 minutos y 30 días de anticipación.'],
  ['2026-02-10', '08:01', 'Programa entre 30 minutos y 30 días de anticipación.'],
  ['2026-01-12', '24:00', 'Selecciona una fecha y escribe la hora en formato HH:MM.'],
  ['2026-01-12', '7:30', 'Selecciona una fecha y escribe la hora en formato HH:MM.'],
  ['12/01/2026', '07:30', 'Selecciona una fecha y escribe la hora en formato HH:MM.'],
  ['2026-02-30', '07:30', 'Fecha inválida.'],
  ['2026-13-01', '07:30', 'Fecha inválida.'],
])('a booking for %s at %s: %s', (date, time, result) => {
  expect(answerOf(() => scheduledIso(date, time))).toBe(result);
});

test('a city sets its own limits', () => {
  const limits = { minMinutes: 90, maxDays: 7, maxOccurrences: 4, maxHorizonDays: 10 };
  expect(answerOf(() => scheduledIso('2026-01-11', '09:00', limits))).toBe(
    'Programa entre 90 minutos y 7 días de anticipación.',
  );
  const series = (count: number) =>
    answerOf(() => seriesDates('2026-01-12T12:00:00Z', 'WEEKLY', count, limits));
  expect(series(5)).toBe('Elige entre 2 y 4 viajes para repetir.');
  expect(series(3)).toBe(
    'La última reserva debe quedar dentro de los próximos 10 días. Reduce la cantidad.',
  );
});

// Late in the evening Venezuela's day and weekday differ from those of UTC.
const MONDAY_NIGHT = '2026-01-13T02:00:00Z';
const JANUARY_31 = '2026-02-01T02:00:00Z';
const COUNT = 'Elige entre 2 y 30 viajes para repetir.';
const DAYS = 'Selecciona el día de la primera fecha entre los días de repetición.';
const HORIZON =
  'La última reserva debe quedar dentro de los próximos 180 días. Reduce la cantidad.';

test.each<[string, ScheduleFrequency, number, number[], string]>([
  [MONDAY_NIGHT, 'ONCE', 1, [], '01-12'],
  [MONDAY_NIGHT, 'DAILY', 3, [], '01-12 01-13 01-14'],
  [MONDAY_NIGHT, 'WEEKLY', 3, [], '01-12 01-19 01-26'],
  [MONDAY_NIGHT, 'CUSTOM_WEEKLY', 3, [4, 1], '01-12 01-15 01-19'],
  [JANUARY_31, 'MONTHLY', 4, [], '01-31 02-28 03-31 04-30'],
  ['2026-01-31T12:00:00Z', 'MONTHLY', 6, [], '01-31 02-28 03-31 04-30 05-31 06-30'],
  ['2026-01-31T12:00:00Z', 'MONTHLY', 7, [], HORIZON],
  [MONDAY_NIGHT, 'ONCE', 2, [], COUNT],
  [MONDAY_NIGHT, 'DAILY', 1, [], COUNT],
  [MONDAY_NIGHT, 'DAILY', 2.5, [], COUNT],
  [MONDAY_NIGHT, 'DAILY', 31, [], COUNT],
  ['?', 'DAILY', 2, [], COUNT],
  [MONDAY_NIGHT, 'CUSTOM_WEEKLY', 3, [2, 4], DAYS],
  [MONDAY_NIGHT, 'CUSTOM_WEEKLY', 3, [1, 7], DAYS],
])('a series from %s, %s, %d times on %j: %s', (first, frequency, count, weekdays, result) => {
  const days = () =>
    seriesDates(first, frequency, count, null, weekdays).map((date) => {
      expect(date.slice(10)).toBe(new Date(first).toISOString().slice(10));
      return scheduleDay(date).slice(5);
    });
  expect(answerOf(() => days().join(' '))).toBe(result);
});

function answerOf<T>(action: () => T): T | string {
  try {
    return action();
  } catch (error) {
    return (error as Error).message;
  }
}
