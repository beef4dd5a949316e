import { revealOffset } from './fieldReveal';

test.each([
  ['shows whole', { top: 112, height: 54 }, null],
  ['touches the upper edge', { top: 111, height: 54 }, 99],
  ['ends just above the keyboard', { top: 330, height: 54 }, null],
  ['ends too near to the keyboard', { top: 331, height: 54 }, 319],
  ['is the first thing of the page', { top: 4, height: 54 }, 0],
])('a field that %s', (_name, field, offset) => {
  expect(revealOffset(field, { top: 100, height: 300 })).toBe(offset);
});
