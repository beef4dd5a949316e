import { act, renderHook } from '@testing-library/react-native';

import { useLongSilence } from './useLongSilence';

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test.each([
  { isError: true },
  { isPaused: true },
  // A request that hangs.
  { isFetching: true },
])('an answer becomes outdated with %j', (trouble) => {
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

test('without a connection, the home waits for the first answer as long as for any other', () => {
  const waiting = { isError: false, isPaused: true, isFetching: false, dataUpdatedAt: 0 };
  const { result } = renderHook(() => useLongSilence(waiting, 10_000));
  act(() => jest.advanceTimersByTime(9999));
  expect(result.current.isOutdated).toBe(false);
  act(() => jest.advanceTimersByTime(1));
  expect(result.current.isOutdated).toBe(true);
});
