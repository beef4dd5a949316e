/*
 * Checks the arithmetic of the highlight and of the tip's place with fixed rectangles. The host
 * starts at y 24, which shows that window coordinates are converted.
 */
import { highlightRect, tipPlace } from './geometry';

const HOST = { x: 0, y: 24, width: 390, height: 800 };

test('the highlight is wider around a tab icon and never touches the edge', () => {
  const icon = { x: 100, y: 760, width: 36, height: 30 };
  // The top is 760 - 24 - 9 = 727 and the height is 9 + 30 + 18 = 57.
  expect(highlightRect(HOST, icon, 'wallet')).toEqual({ x: 90, y: 727, width: 56, height: 57 });
  expect(highlightRect(HOST, icon, 'travel')).toEqual({ x: 96, y: 732, width: 44, height: 38 });
  expect(highlightRect(HOST, { x: 0, y: 24, width: 390, height: 900 }, 'map')).toEqual({
    x: 3,
    y: 3,
    width: 384,
    height: 794,
  });
  expect(highlightRect(HOST, { ...icon, height: 1 }, 'wallet')).toBeNull();
  expect(highlightRect(HOST, { ...icon, y: 2000 }, 'wallet')).toBeNull();
});

const AREA = { width: 390, height: 800 };

// The tops are 100 + 50 + 14, then 700 - 150 - 14, then the lowest place 800 - 150 - 8, and 416 -
// 75 in the middle.
test.each([
  ['below', { x: 20, y: 100, width: 100, height: 50 }, 164],
  ['above, when there is no room below', { x: 20, y: 700, width: 100, height: 60 }, 536],
  ['on the roomier side, when neither fits', { x: 0, y: 100, width: 390, height: 600 }, 642],
  ['in the middle without a highlight', null, 341],
])('the tip stands %s', (_where, rect, top) => {
  expect(tipPlace(rect, AREA, 150)).toMatchObject({ top, width: 336 });
});
