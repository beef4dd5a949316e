import { act, renderHook } from '@testing-library/react-native';

import { learnServiceTime } from '@/core/api/serviceTime';

import { useTrackingSignal } from './useTrackingSignal';

const NOW = Date.parse('2026-05-04T12:00:00Z');

beforeEach(() => jest.useFakeTimers({ now: NOW }));
afterEach(() => jest.useRealTimers());

test('a silent vehicle goes stale even if the clock turns out to be a little fast', () => {
  const hear = (ahead = -500) =>
    learnServiceTime(new Date(Date.now() + ahead).toUTCString(), Date.now());
  const pass = (ms: number) => act(() => jest.advanceTimersByTime(ms));
  const unit = { status: 'ACTIVE', lastSeenAt: new Date(NOW).toISOString() };
  hear(3_600_000); // forgets what was learnt before
  hear();
  const { result } = renderHook(() => useTrackingSignal(unit));
  pass(400);
  hear();
  pass(89_700);
  expect(result.current).toBe('LIVE');
  pass(1000);
  expect(result.current).toBe('STALE');
});
