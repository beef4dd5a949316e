import { arrivalMinutes } from './arrival';

test.each([
  ['is there', 0, 0],
  ['is nearly there', 5, 1],
  ['comes in a little less than two minutes', 113, 1],
  ['comes in nearly two minutes', 115, 2],
  ['comes in nine and a half minutes', 570, 9],
])('the minutes shown for a vehicle that %s', (_name, seconds, minutes) => {
  expect(arrivalMinutes(seconds)).toBe(minutes);
});
