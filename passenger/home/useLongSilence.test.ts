import { act, renderHook } from '@testing-library/react-native';

import { useLongSilence } from './useLongSilence';

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test.each([
  { isError: true },
  { isPaused: true },
  // A look that hangs.
  { isFetching: true },
])('an answer grows old with %j', (trouble) => {
  const well = { isError: false, isPaused: false, isFetching: false, dataUpdatedAt: Date.now() };
  const { result, rerender } = renderHook((asked: typeof well) => useLongSilence(asked, 10_000), {
    initialProps: well,
  });
  act(() => jest.advanceTimersByTime(30_000));
  expect(result.current.isOutdated).toBe(false);

  const answered = { ...well, dataUpdatedAt: Date.now() };
  rerender(answered);
  rerender({ ...answered, ...trouble });
  act(() => jest.advanceTimersByTime(9999));
  expect(result.current.isOutdated).toBe(false);
  act(() => jest.advanceTimersByTime(1));
  expect(result.current.isOutdated).toBe(true);
  rerender({ ...well, dataUpdatedAt: Date.now() });
  expect(result.current.isOutdated).toBe(false);
});

test('whoever opens the home without a connection waits as long for the first answer', () => {
  const waiting = { isError: false, isPaused: true, isFetching: false, dataUpdatedAt: 0 };
  const { result } = renderHook(() => useLongSilence(waiting, 10_000));
  act(() => jest.advanceTimersByTime(9999));
  expect(result.current.isOutdated).toBe(false);
  act(() => jest.advanceTimersByTime(1));
  expect(result.current.isOutdated).toBe(true);
});
