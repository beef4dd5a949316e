import { waitFor } from '@testing-library/react-native';

import { backgroundLocation } from '@/device/background-location';
import { biometrics } from '@/device/biometrics';
import { location } from '@/device/location';
import { notifications } from '@/device/notifications';
import { openPage } from '@/device/open-page';
import { plainStore } from '@/device/plain-store';
import { secureStore } from '@/device/secure-store';

const REFUSED = { granted: false, canAskAgain: false };

test('capabilities that a browser lacks say so at once instead of waiting', async () => {
  expect(await biometrics.hardware()).toMatchObject({ present: false, strong: false });
  expect(await backgroundLocation.requestPermission()).toEqual(REFUSED);
  expect(await backgroundLocation.hasStarted('any')).toBe(false);
  await expect(notifications.relayPushToken('project')).rejects.toThrow();
  expect(await notifications.requestPermission()).toMatchObject(REFUSED);
});

test('if a browser refuses to store data, the error says what helps', async () => {
  const storage = jest.spyOn(globalThis, 'localStorage', 'get').mockImplementation(() => {
    throw new DOMException('Access is denied for this document.', 'SecurityError');
  });
  for (const store of [secureStore, plainStore]) {
    await expect(store.setItem('clave', '1')).rejects.toThrow('Permite las cookies de este sitio');
  }
  storage.mockRestore();
});

test('the screen stays on from the first touch in a browser that refuses it before', async () => {
  let isTouched = false;
  const lock = Object.assign(new EventTarget(), { release: async () => undefined });
  const request = async () => {
    if (!isTouched) throw new DOMException('Permission was denied', 'NotAllowedError');
    return lock;
  };
  Object.assign(navigator, { wakeLock: { request } });
  const tell = jest.fn();
  const stop = openPage.keepAwake(tell);
  await waitFor(() => expect(tell).toHaveBeenLastCalledWith(false));
  isTouched = true;
  document.body.click();
  await waitFor(() => expect(tell).toHaveBeenLastCalledWith(true));
  stop();
  Reflect.deleteProperty(navigator, 'wakeLock');
});

describe('the position of a browser', () => {
  const found = {
    coords: { latitude: 9.75, longitude: -63.17, heading: NaN, speed: null, accuracy: 300 },
    timestamp: 1,
  };
  type Answer = { fix: object } | { code: number };

  function browserThat(state: string | null, answer: Answer) {
    Object.assign(navigator, {
      permissions: state && { query: async () => ({ state }) },
      geolocation: {
        getCurrentPosition: (resolve: (fix: object) => void, reject: (error: object) => void) =>
          'fix' in answer ? resolve(answer.fix) : reject(answer),
      },
    });
  }

  const maker = jest.spyOn(navigator, 'vendor', 'get');
  beforeEach(() => maker.mockReturnValue('Google Inc.'));
  afterEach(() => {
    Reflect.deleteProperty(navigator, 'geolocation');
  });
  afterAll(() => maker.mockRestore());

  test.each<[string, string, Answer, object]>([
    ['allowed and found', 'prompt', { fix: found }, { granted: true, canAskAgain: true }],
    ['allowed, not found', 'prompt', { code: 3 }, { granted: true, canAskAgain: true }],
    ['refused for now', 'prompt', { code: 1 }, { granted: false, canAskAgain: true }],
    ['refused for good', 'denied', { code: 1 }, REFUSED],
  ])('%s', async (_name, state, answer, permission) => {
    browserThat(state, answer);
    expect(await location.requestForegroundPermission()).toMatchObject(permission);
  });

  const APPLE = 'Apple Computer, Inc.';
  test.each([
    ['Safari up to iOS 18', APPLE, 'prompt', true],
    ['Safari up to iOS 15, which reports no permissions', APPLE, null, true],
    ['Chrome, once a permission for one time is over', 'Google Inc.', 'prompt', false],
    ['Firefox, which may ask each time', '', 'prompt', false],
  ])('%s: whether a page that has had a position may go on', async (_, vendor, state, granted) => {
    maker.mockReturnValue(vendor);
    browserThat(state, { fix: found });
    await location.requestForegroundPermission();
    expect(await location.foregroundPermission()).toMatchObject({ granted, precise: granted });
    // The user may refuse it in the settings later.
    browserThat(state, { code: 1 });
    await expect(location.currentFix('high')).rejects.toMatchObject({ code: 1 });
    expect(await location.foregroundPermission()).toMatchObject({ granted: false });
  });

  test('a remembered fix must be accurate enough, and an unknown heading becomes null', async () => {
    browserThat('granted', { fix: found });
    const limits = { maxAgeMs: 60_000, requiredAccuracyMeters: 300 };
    expect(await location.lastKnownFix(limits)).toMatchObject({ heading: null, accuracy: 300 });
    expect(await location.lastKnownFix({ ...limits, requiredAccuracyMeters: 299 })).toBeNull();
  });

  test('a browser without geolocation refuses', async () => {
    expect(await location.requestForegroundPermission()).toMatchObject(REFUSED);
    await expect(location.currentFix('high')).rejects.toThrow();
  });
});
