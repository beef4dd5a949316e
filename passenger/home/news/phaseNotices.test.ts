import { appStateControls } from '@/device/app-state/index.simulated';
import { hapticsControls } from '@/device/haptics/index.simulated';
import type { RideRequest } from '@/domain/rides';

import { createPhaseNotices } from './phaseNotices';

const ride = (ridePhase: string, changes: Partial<RideRequest> = {}) =>
  ({ id: 'viaje', status: 'MATCHED', ridePhase, ...changes }) as RideRequest;

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test('each phase of a ride is announced once, however often the home opens, and the notice disappears', () => {
  const notices = createPhaseNotices();
  const after = (shown: RideRequest | undefined, isSeen = true) => {
    notices.look(shown, isSeen);
    return notices.store.getState().notice;
  };
  expect(after(ride('MATCHED'))).toBe('ASSIGNED');
  expect(hapticsControls.felt()).toEqual(['vibrate 0 120']);
  jest.advanceTimersByTime(4999);
  expect(after(ride('MATCHED'))).toBe('ASSIGNED');
  jest.advanceTimersByTime(1);
  expect(after(ride('MATCHED'))).toBeNull();

  // The home isn't in front, so the notice waits until it is.
  expect(after(ride('DRIVER_NEAR'), false)).toBeNull();
  expect(after(ride('DRIVER_NEAR'))).toBe('NEAR');
  expect(after(ride('DRIVER_ARRIVED'))).toBe('ARRIVED');
  expect(after(ride('IN_PROGRESS', { status: 'PICKED_UP' }))).toBeNull();

  const reopened = createPhaseNotices();
  reopened.look(ride('DRIVER_NEAR'), true);
  expect(reopened.store.getState().notice).toBeNull();
  reopened.look(ride('DRIVER_NEAR', { id: 'otro viaje' }), true);
  expect(reopened.store.getState().notice).toBe('NEAR');
  reopened.hide();
});

test('a waiting passenger is told of a cancellation, unless they have boarded or looked elsewhere', async () => {
  const coming = ride('MATCHED');
  type Look = [ride: RideRequest | undefined, isSeen: boolean, isMapOpen?: boolean];
  const lost = () => Promise.reject(new Error());
  const after = async (looks: Look[], { ask = async () => true, awayMs = 0 } = {}) => {
    const notices = createPhaseNotices(ask);
    const stop = notices.start();
    notices.look(coming, true);
    if (awayMs > 0) {
      appStateControls.set('background');
      // No timer runs while the phone sleeps.
      jest.setSystemTime(Date.now() + awayMs);
      appStateControls.set('active');
    }
    for (const look of looks) notices.look(...look);
    await jest.advanceTimersByTimeAsync(60_000);
    stop();
    return notices;
  };
  const noticeOf = async (...run: Parameters<typeof after>) =>
    (await after(...run)).store.getState().notice;
  const gone: Look[] = [[undefined, true]];
  expect(await noticeOf(gone)).toBe('GONE');
  expect(await noticeOf(gone, { awayMs: 600_000 })).toBe('GONE');
  expect(await noticeOf(gone, { awayMs: 600_000, ask: async () => false })).toBeNull();
  expect(await noticeOf(gone, { awayMs: 600_000, ask: lost })).toBeNull();
  expect(await noticeOf(gone, { ask: lost })).toBe('GONE');
  expect(await noticeOf(gone, { awayMs: 12 * 3_600_000 })).toBeNull();
  expect(await noticeOf([[coming, false], ...gone])).toBeNull();
  const onMap: Look[] = [
    [coming, true, true],
    [undefined, true, true],
  ];
  expect(await noticeOf(onMap)).toBe('GONE');
  expect(await noticeOf([...onMap, ...gone])).toBe('GONE');
  expect(await noticeOf([[ride('', { status: 'PICKED_UP' }), true], ...gone])).toBeNull();
  expect(await noticeOf([...gone, [ride('', { status: 'SEARCHING' }), true]])).toBeNull();

  // The next morning, it would seem to be about another ride.
  const notices = await after(gone);
  const stop = notices.start();
  appStateControls.set('background');
  jest.setSystemTime(Date.now() + 12 * 3_600_000);
  appStateControls.set('active');
  expect(notices.store.getState().notice).toBeNull();
  stop();
});
