import { appStateControls } from '@/device/app-state/index.simulated';
import { hapticsControls } from '@/device/haptics/index.simulated';
import type { RideRequest } from '@/domain/rides';

import { createPhaseNotices } from './phaseNotices';

const ride = (ridePhase: string, changes: Partial<RideRequest> = {}) =>
  ({ id: 'viaje', status: 'MATCHED', ridePhase, ...changes }) as RideRequest;

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test('each step of a ride is told once, however often the home is opened, and goes by itself', () => {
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

  // Nobody looks at the home: the notice waits until somebody does.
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

test('who waits at home for a vehicle reads that it won’t come, unless they have boarded, or looked elsewhere', () => {
  const after = (...looks: [RideRequest | undefined, isSeen: boolean][]) => {
    const notices = createPhaseNotices();
    for (const [shown, isSeen] of looks) notices.look(shown, isSeen);
    jest.advanceTimersByTime(60_000);
    return notices.store.getState().notice;
  };
  const coming = ride('MATCHED');
  expect(after([coming, true], [undefined, true])).toBe('GONE');
  const notices = createPhaseNotices();
  const stop = notices.start();
  notices.look(coming, true);
  notices.look(undefined, true);
  // The next morning it would be taken for news of another ride. No timer runs while the phone sleeps.
  appStateControls.set('background');
  jest.setSystemTime(Date.now() + 12 * 3_600_000);
  appStateControls.set('active');
  expect(notices.store.getState().notice).toBeNull();
  notices.look(coming, true);
  appStateControls.set('background');
  appStateControls.set('active');
  notices.look(undefined, true);
  expect(notices.store.getState().notice).toBeNull();
  stop();
  expect(after([coming, true], [coming, false], [undefined, true])).toBeNull();
  expect(after([ride('IN_PROGRESS', { status: 'PICKED_UP' }), true], [undefined, true])).toBeNull();
  expect(
    after([coming, true], [undefined, true], [ride('SEARCHING', { status: 'SEARCHING' }), true]),
  ).toBeNull();
});
