import { learnServiceTime } from '@/core/api/serviceTime';
import { location, locationControls as phone } from '@/device/location/index.simulated';
import { resetPhone } from '@/device/simulated/phone';

import {
  type FoundLocation,
  getLocationResult,
  getRideLocationResult,
  getSharedLocationResult,
  watchHomeLocation,
} from './deviceLocation';
import { isExactNow } from './isExactNow';
import { resolvePlaceLabel } from './resolvePlaceLabel';

jest.mock('./resolvePlaceLabel', () => ({ resolvePlaceLabel: jest.fn(async () => 'Calle 7') }));

const PLAZA = { latitude: 9.7457, longitude: -63.1832 };
const MINUTE = 60_000;

const pass = (ms: number) => jest.advanceTimersByTimeAsync(ms);

// The fix that the app remembers outlives a test, so each test takes place a day later than the
// last.
let today = Date.parse('2026-01-01T12:00:00Z');
beforeEach(() => {
  today += 24 * 60 * MINUTE;
  jest.useFakeTimers({ now: today });
  resetPhone();
});
afterEach(() => jest.useRealTimers());

test('while location is switched off, the permission isn’t asked for', async () => {
  phone.setServicesEnabled(false);
  expect(await getLocationResult()).toEqual({
    status: 'disabled',
    label: 'Activa la ubicación del teléfono',
  });
  expect(phone.promptsShown().foreground).toBe(0);

  phone.setServicesEnabled(true);
  phone.answerPermission('deny');
  expect(await getRideLocationResult()).toMatchObject({ status: 'denied' });
});

test('a fix gets its label from the service, and other screens can use it for two minutes', async () => {
  const result = await getLocationResult();
  expect(result).toMatchObject({
    status: 'ready',
    label: 'Calle 7',
    accuracy: 8,
    timestamp: today,
  });
  expect(getSharedLocationResult()).toEqual(result);

  await pass(2 * MINUTE + 1);
  expect(getSharedLocationResult()).toBeNull();
  jest.setSystemTime(today - 5000);
  expect(getSharedLocationResult()).toBeNull();
});

test('a service that doesn’t answer doesn’t hold up the search', async () => {
  jest.mocked(resolvePlaceLabel).mockReturnValueOnce(new Promise(() => {}));
  const result = getLocationResult();
  await pass(2500);
  expect(await result).toMatchObject({ status: 'ready', label: 'Ubicación actual' });
});

test('a fix whose label comes late doesn’t replace a newer one', async () => {
  phone.setPermission('granted', 'denied');
  jest.mocked(resolvePlaceLabel).mockReturnValueOnce(new Promise(() => {}));
  const slow = getLocationResult();
  await pass(1000);
  await phone.moveTo(PLAZA);
  await getRideLocationResult();
  await pass(2500);
  await slow;
  expect(getSharedLocationResult()).toMatchObject({ coords: PLAZA });
});

test('a ride asks for the precise position if only an approximate one is shared', async () => {
  phone.setPermission('granted', 'denied');
  phone.setPrecise(false);
  await getLocationResult();
  expect(phone.promptsShown().foreground).toBe(0);
  phone.answerPrecise(true);
  await getRideLocationResult();
  expect(phone.promptsShown().foreground).toBe(1);
  await getRideLocationResult();
  expect(phone.promptsShown().foreground).toBe(1);
});

test.each([
  [9, 1500, 'ready'],
  [11, 1500, 'error'],
  [9, 2500, 'error'],
])(
  'on a slow phone, a last position that is %d min old and accurate to %d m is: %s',
  async (age, accuracy, status) => {
    await phone.moveTo({ ...PLAZA, accuracy });
    await pass(age * MINUTE);
    phone.setDelay(30_000);
    const result = getLocationResult();
    await pass(12_000);
    expect(await result).toMatchObject(
      status === 'ready' ? { status, coords: PLAZA, cached: true } : { status },
    );
  },
);

test.each([
  [150, 'ready'],
  [null, 'ready'],
  [151, 'error'],
])('for a ride, a fix that is accurate to %p m is: %s', async (accuracy, status) => {
  await phone.moveTo({ ...PLAZA, accuracy });
  const result = await getRideLocationResult();
  expect(result.status).toBe(status);
  expect(result).not.toHaveProperty('cached');
});

test.each([
  [40, 100, 'ready'],
  [50, 100, 'error'],
  [40, 130, 'error'],
  [40, null, 'error'],
])(
  'for a ride, a remembered fix that is %d s old and accurate to %p m is: %s',
  async (age, accuracy, status) => {
    await phone.moveTo({ ...PLAZA, accuracy });
    await getLocationResult();
    resetPhone();
    await pass(age * 1000);
    phone.failNext();
    expect(await getRideLocationResult()).toMatchObject(
      status === 'ready'
        ? { status, label: 'Calle 7', timestamp: today, cached: true }
        : { status },
    );
  },
);

test('once the phone’s clock is corrected, a fix from the future is forgotten', async () => {
  await pass(60 * MINUTE);
  await getLocationResult();
  jest.setSystemTime(today);
  const found = await getLocationResult();
  expect(getSharedLocationResult()).toEqual(found);
  await pass(90_000);
  await phone.moveTo(PLAZA);
  expect(await getRideLocationResult()).toMatchObject({ coords: PLAZA });
  expect(getSharedLocationResult()).toMatchObject({ coords: PLAZA });
});

describe('the home', () => {
  const seen: FoundLocation[] = [];
  beforeEach(() => {
    seen.length = 0;
  });
  const watch = () => watchHomeLocation((result) => seen.push(result));

  test('follows the passenger and ignores inaccurate fixes', async () => {
    phone.setPermission('granted', 'denied');
    const stop = watch();
    await pass(6000);
    await phone.moveTo({ ...PLAZA, accuracy: 151 });
    await pass(6000);
    await phone.moveTo({ latitude: 9.76, longitude: -63.17 });
    stop();
    await pass(6000);
    await phone.moveTo(PLAZA);
    await pass(6000);
    expect(seen.map(({ coords }) => coords?.latitude)).toEqual([9.7509, 9.76]);
  });

  // Fixes from satellites carry the true time, others the phone's.
  test.each([
    ['a minute fast, with fixes dated by satellites', MINUTE, MINUTE],
    ['1.5 s fast, with fixes dated by the phone', 1500, 0],
    ['1.5 s slow, with fixes dated by satellites', -1500, -1500],
  ])('finds the passenger on a phone whose clock is %s', async (_, ahead, aheadOfFixes) => {
    const learn = (by: number) =>
      learnServiceTime(new Date(Date.now() - by).toUTCString(), Date.now());
    learn(ahead);
    const fix = { ...PLAZA, accuracy: 8, heading: null, speed: null };
    jest.spyOn(location, 'watch').mockImplementationOnce(async (_, listener) => {
      const now = Date.now() - aheadOfFixes;
      // Some phones first report the last position that they know.
      listener({ ...fix, latitude: 9.7, timestamp: now - 5 * MINUTE });
      listener({ ...fix, timestamp: now });
      return () => {};
    });
    phone.setPermission('granted', 'denied');
    watch();
    await pass(0);
    learn(0);
    expect(seen).toMatchObject([{ coords: PLAZA }]);
    expect(Date.now() - seen[0]!.timestamp).toBeLessThan(2000);
    expect(isExactNow(seen[0]!)).toBe(true);
    expect(getSharedLocationResult()).toMatchObject({ coords: PLAZA });
  });

  test('never asks for the permission, and reports nothing after an immediate stop', async () => {
    watch();
    await pass(6000);
    expect(phone.promptsShown().foreground).toBe(0);

    phone.setPermission('granted', 'denied');
    watch()();
    await pass(6000);
    await phone.moveTo(PLAZA);
    expect(seen).toEqual([]);
  });
});
