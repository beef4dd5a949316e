import { act, renderHook } from '@testing-library/react-native';

import { useLongSilence } from './useLongSilence';

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test.each([{ isError: true }, { isPaused: true }])('an answer grows old with %j', (trouble) => {
  const well = { isError: false, isPaused: false, dataUpdatedAt: Date.now() };
  const { result, rerender } = renderHook(useLongSilence, { initialProps: well });
  act(() => jest.advanceTimersByTime(30_000));
  expect(result.current.isOutdated).toBe(false);

  const answered = { ...well, dataUpdatedAt: Date.now() };
  rerender(answered);
  rerender({ ...answered, ...trouble });
  act(() => jest.advanceTimersByTime(9999));
  expect(result.current).toEqual({ hasFailed: true, isOutdated: false });
  act(() => jest.advanceTimersByTime(1));
  expect(result.current.isOutdated).toBe(true);
  rerender({ ...well, dataUpdatedAt: Date.now() });
  expect(result.current.isOutdated).toBe(false);
});
