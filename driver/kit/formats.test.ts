import { bolivarsText, dateText, durationText, financeDateText, financeUsdText } from './formats';

test.each([
  [12.5, '$12.50'],
  [-12.5, '−$12.50'],
  [-0.004, '$0.00'],
  [1234567.891, '$1234567.89'],
  ['12.5', '—'],
  [NaN, '—'],
  [undefined, '—'],
])('%p dollars in an account are written as %s', (value, text) => {
  expect(financeUsdText(value)).toBe(text);
});

test.each([
  [36.5, '36,50'],
  [2348.7814, '2.348,781'],
  [null, '—'],
])('%p bolívares are written as %s', (value, text) => {
  expect(bolivarsText(value)).toBe(text);
});

test.each([
  [45, '45 min'],
  [59.6, '1h 0m'],
  [125, '2h 5m'],
  [-3, '0 min'],
])('%p minutes are written as %s', (minutes, text) => {
  expect(durationText(minutes)).toBe(text);
});

test('money is dated in Venezuelan time, everything else in the phone’s time', () => {
  const stamp = '2026-09-06T02:05:00Z'; // tests run on a phone set to UTC
  expect(financeDateText(stamp)).toBe('5 sept. 2026, 10:05 p.\u00a0m.');
  expect(dateText(stamp)).toBe('6 sept. 2026, 2:05 a.\u00a0m.');
  expect([dateText(undefined), dateText('ayer')]).toEqual(['Sin registro', 'Sin registro']);
});
