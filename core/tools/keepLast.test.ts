import { keepLast } from './keepLast';

test('two screens that ask in turn each keep their answer', () => {
  const count = keepLast((journey: { stops: number[] } | null) => [journey?.stops.length ?? 0]);
  const [mine, theirs] = [{ stops: [1] }, { stops: [1, 2] }];
  const [first, second, none] = [count(mine), count(theirs), count(null)];
  expect([count(mine), count(theirs), count(null)].map((each) => each[0])).toEqual([1, 2, 0]);
  expect(count(mine)).toBe(first);
  expect(count(theirs)).toBe(second);
  expect(count(null)).toBe(none);
});
