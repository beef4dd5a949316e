/*
 * Checks revealOffset at its exact limits in a view from 100 to 400: a top of 112 and an end of
 * 384 still count as visible.
 */
import { revealOffset } from './fieldReveal';

test.each([
  ['is fully visible', { top: 112, height: 54 }, null],
  ['touches the upper edge', { top: 111, height: 54 }, 99],
  ['ends just above the keyboard', { top: 330, height: 54 }, null],
  ['ends too near the keyboard', { top: 331, height: 54 }, 319],
  ['is at the top of the page', { top: 4, height: 54 }, 0],
])('the page scrolls as far as needed for a field that %s', (_name, field, offset) => {
  expect(revealOffset(field, { top: 100, height: 300 })).toBe(offset);
});
