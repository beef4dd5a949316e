import { limitsOf, movedDecade, movedMonth, openingMonth, weeksOf } from './calendar';
import { displayDate, toIsoDate, validIsoDate } from './dates';

const TODAY = new Date(2026, 11, 17);

test.each([
  ['17/12/1980', '1980-12-17', '17/12/1980'],
  ['17.12.1980', '1980-12-17', '17/12/1980'],
  [' 1980-12-17T04:00:00Z', '1980-12-17', '17/12/1980'],
  ['2028-02-29', '2028-02-29', '29/02/2028'],
  ['2027-02-29', '2027-02-29', ''],
  ['1980-13-01', '1980-13-01', ''],
  ['1980-1-7', '1980-1-7', ''],
  [undefined, '', ''],
])('%s is the day "%s", shown as "%s"', (text, iso, shown) => {
  expect(toIsoDate(text)).toBe(iso);
  expect(displayDate(text)).toBe(shown);
  expect(validIsoDate(text)).toBe(shown !== '');
});

test('the calendar offers birth dates of adults only, and expiry dates from today on', () => {
  expect(limitsOf('birthDate', TODAY)).toEqual({ first: '1900-01-01', last: '2008-12-17' });
  expect(limitsOf('birthDate', new Date(2028, 1, 29)).last).toBe('2010-03-01');
  expect(limitsOf('licenseExpiresAt', TODAY)).toEqual({ first: '2026-12-17', last: '2056-12-31' });
});

test('the calendar opens at the chosen month, or else at a likely one', () => {
  expect(openingMonth('birthDate', '17/12/1980', TODAY)).toEqual({ year: 1980, month: 11 });
  expect(openingMonth('birthDate', '31/02/1980', TODAY)).toEqual({ year: 2000, month: 11 });
  expect(openingMonth('licenseExpiresAt', '', TODAY)).toEqual({ year: 2026, month: 11 });
});

test('the arrows stop at the first and last year', () => {
  const licence = limitsOf('licenseExpiresAt', TODAY);
  const january = { year: 2026, month: 0 };
  expect(movedMonth(january, -1, licence)).toBe(january);
  expect(movedMonth({ year: 2026, month: 11 }, 1, licence)).toEqual({ year: 2027, month: 0 });
  expect(movedDecade(2020, -1, licence)).toBe(2020);
  expect(movedDecade(2050, 1, licence)).toBe(2050);
});

test('the first day of a month is under its weekday', () => {
  // 1 March 2026 was a Sunday.
  const weeks = weeksOf({ year: 2026, month: 2 });
  expect(weeks[0]).toEqual([0, 0, 0, 0, 0, 0, 1]);
  expect(weeks).toHaveLength(6);
  expect(weeks[5]).toEqual([30, 31, 0, 0, 0, 0, 0]);
});
