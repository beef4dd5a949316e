import {
  ACTIVE_RIDE_TRACKING_KEY,
  PASSENGER_LAST_PUBLISH_KEY,
  PICKUP_TRACKING_DECLINED_KEY,
} from '@/core/storage/keys';
import { getStoredItem, setStoredItem, storage } from '@/core/storage/secureItems';
import { backgroundLocation } from '@/device/background-location';
import { backgroundLocationControls } from '@/device/background-location/index.simulated';
import { locationControls } from '@/device/location/index.simulated';
import { secureStoreControls } from '@/device/secure-store/index.simulated';
import { resetPhone } from '@/device/simulated/phone';
import { systemAlertControls } from '@/device/system-alert/index.simulated';

import {
  PASSENGER_LOCATION_TASK,
  startPassengerPickupTracking,
  stopPassengerPickupTracking,
} from './pickupTracking';

// With fake timers, no position is delivered.
beforeEach(() => {
  jest.useFakeTimers();
  resetPhone();
  locationControls.setPermission('granted', 'undetermined');
});
afterEach(() => jest.restoreAllMocks());
afterAll(() => jest.useRealTimers());

const running = () => backgroundLocationControls.running()[PASSENGER_LOCATION_TASK];
const trackedRide = () => getStoredItem(ACTIVE_RIDE_TRACKING_KEY);
const alertIsShown = () => jest.advanceTimersByTimeAsync(1);
const AGREE = () => systemAlertControls.press('Permitir durante recogida');

test('once the passenger agrees, this ride is tracked, and the next one too', async () => {
  const started = startPassengerPickupTracking('ride-1');
  await alertIsShown();
  AGREE();
  expect(await started).toEqual({ background: true, permission: 'granted' });
  expect(running()).toMatchObject({
    intervalMs: 8000,
    distanceMeters: 10,
    notice: { title: 'Tu Kelto va por ti' },
  });
  await startPassengerPickupTracking('ride-2');
  expect(await trackedRide()).toBe('ride-2');

  await setStoredItem(PASSENGER_LAST_PUBLISH_KEY, '1');
  await stopPassengerPickupTracking();
  expect(running()).toBeUndefined();
  expect(await trackedRide()).toBeNull();
  expect(await getStoredItem(PASSENGER_LAST_PUBLISH_KEY)).toBeNull();
});

test.each<[string, () => void, string]>([
  ['background-declined', () => systemAlertControls.press('Solo mientras uso Kelto'), ''],
  ['background-declined', () => systemAlertControls.dismiss(), ''],
  ['background-denied', AGREE, 'deny'],
])(
  '%s is remembered for the ride, and the next ride asks again',
  async (permission, answer, system) => {
    if (system) locationControls.answerBackgroundPermission('deny');
    const started = startPassengerPickupTracking('ride-1');
    await alertIsShown();
    answer();
    expect(await started).toEqual({ background: false, permission });

    const again = await startPassengerPickupTracking('ride-1');
    expect(again.permission).toBe('background-declined');
    expect(systemAlertControls.shown()).toBeNull();

    void startPassengerPickupTracking('ride-2');
    await alertIsShown();
    expect(systemAlertControls.shown()).not.toBeNull();
  },
);

test.each<[string, string, () => void]>([
  ['web', '', () => undefined],
  ['foreground-denied', 'ride-1', () => locationControls.setPermission('denied', 'granted')],
  ['background-unavailable', 'ride-1', () => locationControls.setPermission('granted', 'blocked')],
  [
    'task-error',
    'ride-1',
    () => {
      locationControls.setPermission('granted', 'granted');
      jest.spyOn(backgroundLocation, 'start').mockRejectedValueOnce(new Error('no service'));
    },
  ],
])(
  '%s is returned instead of thrown, and the passenger is asked nothing',
  async (permission, ride, prepare) => {
    prepare();
    expect(await startPassengerPickupTracking(ride)).toEqual({ background: false, permission });
    expect(locationControls.promptsShown()).toEqual({ foreground: 0, background: 0 });
    expect(systemAlertControls.shown()).toBeNull();
    expect(await getStoredItem(PICKUP_TRACKING_DECLINED_KEY)).toBeNull();
  },
);

describe('a stop', () => {
  test('while the passenger reads the explanation cancels the start', async () => {
    const started = startPassengerPickupTracking('ride-1');
    await alertIsShown();
    await stopPassengerPickupTracking();
    AGREE();
    expect((await started).permission).toBe('cancelled');
    expect(running()).toBeUndefined();
  });

  // Lets the stop finish before this step of the start takes effect.
  const stopFirst =
    <Args extends unknown[]>(step: (...args: Args) => Promise<void>) =>
    async (...args: Args) => {
      await stopPassengerPickupTracking();
      return step(...args);
    };

  test.each([
    [
      'the updates start',
      () => jest.spyOn(backgroundLocation, 'start'),
      stopFirst(backgroundLocation.start),
    ],
    [
      'the ride is stored',
      () => jest.spyOn(storage, 'setItemAsync'),
      stopFirst(storage.setItemAsync),
    ],
  ] as [string, () => jest.SpyInstance, () => Promise<void>][])(
    'while %s undoes what the start has done',
    async (_name, spy, step) => {
      locationControls.setPermission('granted', 'granted');
      spy().mockImplementationOnce(step);
      expect((await startPassengerPickupTracking('ride-1')).permission).toBe('cancelled');
      expect(running()).toBeUndefined();
      expect(await trackedRide()).toBeNull();
    },
  );

  test('never fails', async () => {
    locationControls.setPermission('granted', 'granted');
    await startPassengerPickupTracking('ride-1');
    secureStoreControls.failWith('locked');
    await stopPassengerPickupTracking();
    expect(running()).toBeUndefined();
  });
});
