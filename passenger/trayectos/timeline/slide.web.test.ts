import { Animated } from 'react-native';

import { slide } from './slide';

beforeEach(() => void jest.useFakeTimers());
afterEach(() => void jest.useRealTimers());

test('a marker is only rendered for moves that can be seen, and slides on from where it is', () => {
  const x = new Animated.Value(100);
  const shown: number[] = [];
  x.addListener(({ value }) => shown.push(value));

  const stop = slide(x, 104, 5000);
  jest.advanceTimersByTime(2500);
  expect(shown.length).toBeLessThanOrEqual(4);
  expect(shown.at(-1)).toBeGreaterThan(101);
  expect(shown.at(-1)).toBeLessThan(103);

  stop();
  slide(x, 106, 5000);
  jest.advanceTimersByTime(100);
  expect(shown.at(-1)).toBeLessThan(103);
  jest.advanceTimersByTime(5000);
  expect(shown.at(-1)).toBe(106);
  expect(shown).toEqual(Array.from(shown).sort((a, b) => a - b));
});
