import { dayLabel } from './supportRules';

test.each([
  ['2026-03-10T00:05:00', 'Hoy'],
  ['2026-03-09T23:59:00', 'Ayer'],
  ['2026-03-08T23:59:00', '08 mar.'],
])('on the 10th, a conversation that began on %s shows "%s"', (local, label) => {
  const now = new Date('2026-03-10T00:10:00').getTime();
  expect(dayLabel(new Date(local).toISOString(), now)).toBe(label);
});
