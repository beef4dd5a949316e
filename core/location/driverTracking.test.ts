/*
 * Checks how the driver's tracking starts, moves to another unit, recovers and ends on a simulated
 * phone. The state to watch is spread over three places: the updates that the phone runs, the
 * stored unit, and the time of the last post. `resetPhone` clears the phone before each test. Time
 * moves only when a test advances it, so alerts and repeated attempts need an explicit step.
 */
import { ACTIVE_UNIT_KEY, DRIVER_LAST_PUBLISH_KEY } from '@/core/storage/keys';
import { getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { backgroundLocation } from '@/device/background-location';
import { backgroundLocationControls } from '@/device/background-location/index.simulated';
import { locationControls } from '@/device/location/index.simulated';
import { resetPhone } from '@/device/simulated/phone';
import { systemAlertControls } from '@/device/system-alert/index.simulated';

import {
  hasRecentBackgroundPublish,
  keepTracking,
  LOCATION_TASK,
  recoverBackgroundTracking,
  startBackgroundTracking,
  stopBackgroundTracking,
} from './driverTracking';
import type * as Tracking from './driverTracking';

// With fake timers, no position is delivered.
beforeEach(() => {
  jest.useFakeTimers();
  resetPhone();
});
afterAll(() => jest.useRealTimers());

const running = () => backgroundLocationControls.running()[LOCATION_TASK];
/**
 * Starting takes several awaited steps before the explanation appears. The async version also lets
 * pending promises go on, so one millisecond is enough.
 */
const alertIsShown = () => jest.advanceTimersByTimeAsync(1);

const AGREE = () => systemAlertControls.press('Continuar');
const NEEDED =
  'Necesitas permitir la ubicación en segundo plano para mantener tu unidad visible durante la jornada.';

// Each row has a name, the state of the phone before the start, the answer to the explanation, and
// the expected message. The answer is null where the start fails before anything is explained. In
// each case no updates may run and no unit may be stored.
test.each<[string, () => void, (() => void) | null, string]>([
  [
    'refuses the permission',
    () => locationControls.answerPermission('deny'),
    null,
    'Debes permitir la ubicación para activar tu unidad.',
  ],
  [
    'shares only an approximate position',
    () => {
      // The permission is granted here so that only the missing precision can be the reason.
      locationControls.setPermission('granted', 'granted');
      locationControls.setPrecise(false);
    },
    null,
    'Permite la ubicación precisa para que los pasajeros encuentren tu unidad.',
  ],
  [
    'has switched location off',
    () => {
      locationControls.setPermission('granted', 'granted');
      locationControls.setServicesEnabled(false);
    },
    null,
    'Activa la ubicación del teléfono para activar tu unidad.',
  ],
  ['declines', () => undefined, () => systemAlertControls.press('Ahora no'), NEEDED],
  ['closes the explanation', () => undefined, () => systemAlertControls.dismiss(), NEEDED],
  [
    'agrees, but then refuses the permission',
    () => locationControls.answerBackgroundPermission('deny'),
    AGREE,
    'Activa la ubicación en segundo plano para mantener la unidad visible durante la jornada.',
  ],
])('a driver who %s is told what is missing', async (_name, prepare, answer, message) => {
  prepare();
  // The failure is caught at once, because the promise may be rejected while the test still waits
  // for the alert. If the start succeeded, `failure` would hold its result and not match the
  // message.
  const failure = startBackgroundTracking('unit-1').catch((error: Error) => error.message);
  await alertIsShown();
  answer?.();
  expect(await failure).toBe(message);
  expect(running()).toBeUndefined();
  expect(await getStoredItem(ACTIVE_UNIT_KEY)).toBeNull();
});

test('tracking starts once, follows the driver to another unit, and ends', async () => {
  const started = startBackgroundTracking('unit-1');
  await alertIsShown();
  AGREE();
  expect(await started).toEqual({ background: true });
  expect(running()).toMatchObject({
    intervalMs: 8000,
    distanceMeters: 15,
    notice: { title: 'Kelto en recorrido', color: '#B6F000' },
  });

  // For another unit only the stored id changes. The updates already run, so they aren't started a
  // second time.
  const start = jest.spyOn(backgroundLocation, 'start');
  expect(await startBackgroundTracking('unit-2')).toEqual({ background: true });
  expect(start).not.toHaveBeenCalled();
  expect(await getStoredItem(ACTIVE_UNIT_KEY)).toBe('unit-2');

  await setStoredItem(DRIVER_LAST_PUBLISH_KEY, '1');
  // Two parts of the app may stop it at the same moment. The phone refuses the second call.
  await Promise.all([stopBackgroundTracking(), stopBackgroundTracking()]);
  expect(running()).toBeUndefined();
  expect(await getStoredItem(ACTIVE_UNIT_KEY)).toBeNull();
  expect(await getStoredItem(DRIVER_LAST_PUBLISH_KEY)).toBeNull();
});

test('a recovery starts the updates again without asking the driver', async () => {
  expect(await recoverBackgroundTracking()).toEqual({ recovered: false, unitId: null });
  await setStoredItem(ACTIVE_UNIT_KEY, 'unit-1');
  // The second value is the background permission. Without it a recovery gives up quietly, but
  // still reports which unit was stored.
  locationControls.setPermission('granted', 'denied');
  expect(await recoverBackgroundTracking()).toEqual({ recovered: false, unitId: 'unit-1' });
  expect(running()).toBeUndefined();

  locationControls.setPermission('granted', 'granted');
  expect(await recoverBackgroundTracking()).toEqual({ recovered: true, unitId: 'unit-1' });
  expect(running()).toBeDefined();
  // `recovered` is false here because the updates were already running, not because something
  // failed.
  expect(await recoverBackgroundTracking()).toEqual({ recovered: false, unitId: 'unit-1' });
  expect(systemAlertControls.shown()).toBeNull();
  expect(locationControls.promptsShown()).toEqual({ foreground: 0, background: 0 });
});

test('a unit at work is tracked as soon as location is switched on, without a question', async () => {
  locationControls.setPermission('granted', 'granted');
  locationControls.setServicesEnabled(false);
  const stop = keepTracking('unit-1');
  // A minute without location brings no updates and no error. Later attempts go on by themselves,
  // and one succeeds within 10 seconds of the switch.
  await jest.advanceTimersByTimeAsync(60_000);
  expect(running()).toBeUndefined();
  locationControls.setServicesEnabled(true);
  await jest.advanceTimersByTimeAsync(10_000);
  expect(running()).toBeDefined();
  expect(await getStoredItem(ACTIVE_UNIT_KEY)).toBe('unit-1');

  // The workday is over: nothing starts the tracking again.
  stop();
  await stopBackgroundTracking();
  // This is six times the wait that was enough to start the tracking above, so a leftover attempt
  // would show.
  await jest.advanceTimersByTimeAsync(60_000);
  expect(running()).toBeUndefined();
  expect(systemAlertControls.shown()).toBeNull();
});

test('updates that the system brought back get their interval and notification again', async () => {
  locationControls.setPermission('granted', 'granted');
  await startBackgroundTracking('unit-1');
  // Isolated modules act as a new run of the app: `startedByThisRun` is empty, while the phone
  // still runs the earlier updates. `ensureUpdates` therefore starts them again but returns false,
  // since some were running, and `recovered` is false.
  await jest.isolateModulesAsync(async () => {
    const { backgroundLocationControls: phone } = require('@/device/background-location');
    const tracking: typeof Tracking = require('./driverTracking');
    expect(phone.running()[LOCATION_TASK].notice).toBeNull();
    expect(await tracking.recoverBackgroundTracking()).toEqual({
      recovered: false,
      unitId: 'unit-1',
    });
    // The empty object matches any notice except null, so this checks only that there is one
    // again.
    expect(phone.running()[LOCATION_TASK]).toMatchObject({ intervalMs: 8000, notice: {} });
  });
});

// The limit is 12 seconds, inclusive: 1000000 is 12000 ms ago and counts, 999999 is 12001 ms ago
// and doesn't. Text that isn't a number becomes NaN, which fails the check for a positive time, as
// 0 does.
test.each([
  [null, false],
  ['0', false],
  ['ayer', false],
  ['Infinity', false],
  ['1000000', true],
  ['999999', false],
  // The phone's clock has been set back since.
  ['1100000', false],
])('at 1012000, a last post at %s counts as recent: %s', async (stored, isRecent) => {
  jest.setSystemTime(1_012_000);
  // Null stands for a phone that has never posted, so nothing is written. The text '0' isn't empty
  // and is stored.
  if (stored) await setStoredItem(DRIVER_LAST_PUBLISH_KEY, stored);
  expect(await hasRecentBackgroundPublish()).toBe(isRecent);
});
