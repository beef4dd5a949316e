import { act, renderHook } from '@testing-library/react-native';

import { learnServiceTime } from '@/core/api/serviceTime';

import { useServiceClock } from './useServiceClock';

const MINUTE_MS = 60_000;

const hear = (time: number) => learnServiceTime(new Date(time).toUTCString(), Date.now());

beforeEach(() => {
  jest.useFakeTimers();
  hear(Date.now());
});
afterEach(() => jest.useRealTimers());

test('a screen that used a fast clock is corrected by the first answer, and goes on from there', () => {
  const { result } = renderHook(() => useServiceClock(5000));
  const right = Date.now() - 10 * MINUTE_MS;
  act(() => hear(right));
  expect(Math.abs(result.current - right)).toBeLessThan(2000);
  act(() => jest.advanceTimersByTime(MINUTE_MS));
  expect(Math.abs(result.current - right - MINUTE_MS)).toBeLessThan(2000);
});
