/*
 * Checks the rhythm calculations on small invented weeks, mostly at their edges: ties, no work, no
 * days and missing averages.
 */
import { averageWorkdayMinutes, barShare, connectedTime, rhythmOf } from './workRhythm';

/**
 * The position serves as both date and label, so the label '1' means the second day.
 */
const week = (...minutes: number[]) =>
  rhythmOf({
    weekly: minutes.map((each, day) => ({ date: `${day}`, label: `${day}`, minutes: each })),
  });

test('the best day is the first of the longest, even in a week without work', () => {
  expect(week(60, 120, 0, 120).best?.label).toBe('1');
  expect(week(0, 0, 0).best?.label).toBe('0');
  expect(week().best).toBeUndefined();
});

test('the average counts only the days with work', () => {
  // 301 minutes over the 2 days with work are 150.5, rounded to 151.
  expect(week(0, 100, 201)).toMatchObject({
    activeDays: 2,
    totalMinutes: 301,
    averageMinutes: 151,
  });
  expect(week(0, 0)).toMatchObject({ activeDays: 0, averageMinutes: 0 });
});

test('even a minute of work is visible next to ten hours', () => {
  const [minute, long, idle] = week(1, 600, 0).days;
  // One minute of 600 is a share of about 0.0017, so the minimum decides.
  expect([minute, long, idle].map((day) => barShare(day!, 0.12, 0.03))).toEqual([0.12, 1, 0.03]);
  expect(barShare(idle!, 0.08)).toBe(0);
});

test('a missing average is calculated', () => {
  // A reported average of 0 counts as missing. Without sessions the result is 0, not a division by
  // zero.
  expect(averageWorkdayMinutes({ averageMinutes: 0, activeMinutes: 125, sessions: 2 })).toBe(62.5);
  expect(averageWorkdayMinutes({ activeMinutes: 125 })).toBe(0);
  expect([connectedTime({ activeMinutes: 125 }), connectedTime({})]).toEqual(['2h 5m', '0h 0m']);
});
