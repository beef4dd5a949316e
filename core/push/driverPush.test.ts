import { waitFor } from '@testing-library/react-native';

import { signIn } from '@/backend/testing/people';
import { setFingerAccount } from '@/core/session/biometrics';
import { clearSession, clearUnlockedSession, storeUser } from '@/core/session/storedSession';
import * as settings from '@/core/settings';
import { REFRESH_TOKEN_KEY, TOKEN_KEY } from '@/core/storage/keys';
import { appInfoControls } from '@/device/app-info/index.simulated';
import { appStateControls } from '@/device/app-state/index.simulated';
import {
  notifications,
  notificationsControls as phone,
} from '@/device/notifications/index.simulated';
import { secureStore } from '@/device/secure-store';
import { driverMessageTag } from '@/domain/messages';
import { serviceInTests } from '@/testing/serviceInTests';

import {
  type DriverNotificationEvent,
  refreshDriverPushToken,
  registerDriverPushToken,
  requireDriverPushToken,
  sendLocalDriverAlert,
  subscribeDriverNotifications,
} from './driverPush';
import { clearShownNotices } from './shownNotices';

jest.mock('@/core/settings', () => ({
  __esModule: true,
  ...jest.requireActual('@/core/settings'),
  PUSH_PROJECT_ID: 'kelto-project',
}));

const PATH = '/driver/push-token';
const MINUTE = 60_000;

const service = serviceInTests({ accessTokenSeconds: 3600 });
let before = 0;
const posts = () => service.faults.calls(PATH) - before;

async function newSession() {
  const { token } = await signIn(service, 'mixta');
  await secureStore.setItem(TOKEN_KEY, token);
}

beforeEach(async () => {
  before = service.faults.calls(PATH);
  jest.spyOn(console, 'warn').mockImplementation();
  jest.spyOn(console, 'info').mockImplementation();
  await newSession();
});
let stopClearing = () => {};
afterEach(() => {
  stopClearing();
  jest.restoreAllMocks();
});

test('a phone is registered once for each session, and again after 15 minutes', async () => {
  const fetched = jest.spyOn(globalThis, 'fetch');
  const start = Date.now();
  const now = jest.spyOn(Date, 'now').mockReturnValue(start);

  const [first, second] = await Promise.all([registerDriverPushToken(), registerDriverPushToken()]);
  expect(first).toEqual({
    enabled: true,
    token: await notifications.relayPushToken('kelto-project'),
    permission: 'granted',
    projectId: 'kelto-project',
    nativeProvider: 'android',
  });
  expect(second).toBe(first);
  expect(posts()).toBe(1);
  const sent = JSON.parse(String(fetched.mock.lastCall?.[1]?.body));
  expect(sent).toEqual({ token: first.token, platform: 'android' });
  expect(phone.channels()).toMatchObject([{ id: 'kelto-conductores', importance: 'max' }]);

  now.mockReturnValue(start + 14 * MINUTE);
  await requireDriverPushToken();
  expect(posts()).toBe(1);
  now.mockReturnValue(start + 15 * MINUTE);
  await registerDriverPushToken();
  expect(posts()).toBe(2);
  await registerDriverPushToken({ force: true });
  expect(posts()).toBe(3);
  await newSession();
  await registerDriverPushToken();
  expect(posts()).toBe(4);
});

test('later callers join a forced attempt', async () => {
  service.faults.next(PATH, { status: 500, delayMs: 50 });
  const early = registerDriverPushToken();
  await new Promise((resolve) => void setTimeout(resolve, 20));
  const forced = registerDriverPushToken({ force: true });
  const joined = registerDriverPushToken();
  expect((await forced).enabled).toBe(true);
  expect(await joined).toBe(await forced);
  expect((await early).enabled).toBe(false);
});

const CONNECTION =
  'No pudimos registrar las notificaciones por un problema de conexión. Revisa Internet e inténtalo nuevamente.';

test.each<[string, () => void, object]>([
  ['an emulator', () => appInfoControls.set({ isPhysicalDevice: false }), { reason: 'simulator' }],
  [
    'a refusal',
    () => phone.answerPermission('deny'),
    { reason: 'permission', permission: 'denied', projectId: 'kelto-project' },
  ],
  [
    'a system without push',
    () => phone.failTokensWith('Default FirebaseApp is not initialized'),
    {
      reason: 'native-token',
      message:
        'Las notificaciones no están disponibles en esta versión. Actualiza KELTO o contacta a soporte.',
    },
  ],
  [
    'a relay token that is too short',
    () => jest.spyOn(notifications, 'relayPushToken').mockResolvedValueOnce(` ${'x'.repeat(19)} `),
    { reason: 'relay-token', nativeProvider: 'android' },
  ],
  [
    'a lost connection',
    () => service.faults.next(PATH, { lostAnswer: true }),
    {
      reason: 'api',
      message: `No pudimos terminar de activar las notificaciones. Intenta nuevamente. ${CONNECTION}`,
    },
  ],
  [
    'a failing channel',
    () => jest.spyOn(notifications, 'createChannel').mockRejectedValueOnce(new Error('timeout')),
    { reason: 'unknown', message: CONNECTION },
  ],
])('%s is explained, and the next call tries again', async (_name, breakIt, expected) => {
  breakIt();
  const failed = await registerDriverPushToken();
  expect(failed).toMatchObject({ enabled: false, ...expected });

  phone.failTokensWith(null);
  appInfoControls.set({ isPhysicalDevice: true });
  expect((await registerDriverPushToken()).enabled).toBe(true);
});

test("a registration that hangs is given up, and doesn't block later ones", async () => {
  phone.setPermission('granted');
  jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate'] });
  try {
    jest.spyOn(notifications, 'relayPushToken').mockReturnValueOnce(new Promise(() => undefined));
    const hanging = registerDriverPushToken();
    await jest.advanceTimersByTimeAsync(20_000);
    expect(await hanging).toMatchObject({ enabled: false, message: CONNECTION });
  } finally {
    jest.useRealTimers();
  }
  expect((await registerDriverPushToken()).enabled).toBe(true);

  // The system never answers the request for the permission.
  phone.setPermission('undetermined');
  jest.spyOn(notifications, 'requestPermission').mockReturnValueOnce(new Promise(() => undefined));
  void registerDriverPushToken({ force: true });
  await newSession();
  const later = Date.now() + MINUTE;
  jest.spyOn(Date, 'now').mockReturnValue(later);
  expect((await registerDriverPushToken()).enabled).toBe(true);
});

test('returning to the app never asks for the permission', async () => {
  expect(await refreshDriverPushToken()).toMatchObject({ enabled: false, reason: 'permission' });
  expect(phone.promptsShown()).toBe(0);
  phone.setPermission('granted');
  expect((await refreshDriverPushToken()).enabled).toBe(true);
});

test('if alerts are required, a missing permission is an error that says so', async () => {
  phone.setPermission('blocked');
  await expect(requireDriverPushToken()).rejects.toMatchObject({
    message:
      'Activa las notificaciones de Kelto para recibir pasajeros cuando la app esté minimizada.',
    code: 'KELTO_PUSH_PERMISSION',
  });
  expect(phone.promptsShown()).toBe(0);
});

test('a build without a push project asks nothing of the phone', async () => {
  jest.replaceProperty(settings, 'PUSH_PROJECT_ID', '');
  expect((await registerDriverPushToken()).reason).toBe('project');
  expect(phone.promptsShown()).toBe(0);
  expect(phone.channels()).toEqual([]);
});

test('after a day full of notifications, the next request is still shown', async () => {
  phone.setPermission('granted');
  const request = (body: string) =>
    sendLocalDriverAlert('Nueva solicitud', body, { type: 'KELTO_CANDIDATE' });
  for (let count = 1; count <= 30; count += 1) await request(`${count}`);
  expect(phone.shown()).toMatchObject([{ body: '30' }]);

  phone.clear();
  appStateControls.set('background');
  stopClearing = clearShownNotices();
  for (let count = 1; count <= 30; count += 1)
    phone.receive({ title: 'Pasajero asignado', body: '' });
  await request('31');
  expect(phone.shown()).not.toContainEqual(expect.objectContaining({ body: '31' }));
  appStateControls.set('active');
  await waitFor(() => expect(phone.shown()).toEqual([]));
  await request('32');
  expect(phone.shown()).toMatchObject([{ body: '32' }]);
});

test('the open app keeps the last ten messages that only notifications tell this driver', async () => {
  phone.setPermission('granted');
  await storeUser({ id: 'cuenta-mixta', role: 'CLIENT', status: 'ACTIVE' });
  appStateControls.set('background');
  stopClearing = clearShownNotices();
  const receive = (body: string, accountId: string) =>
    phone.receive({ title: 'Kelto', body, tag: `${driverMessageTag(accountId)}${body}` });
  for (let count = 1; count <= 12; count += 1) receive(`${count}`, 'cuenta-mixta');
  receive('para otra persona', 'cuenta-conductor');
  phone.receive({ title: 'Pasajero asignado', body: '' });
  const comeBack = async (left: number) => {
    appStateControls.set('background');
    appStateControls.set('active');
    await waitFor(() => expect(phone.shown()).toHaveLength(left));
  };
  await comeBack(10);
  expect(phone.shown().map(({ body }) => body)).toEqual([
    '12',
    '11',
    '10',
    '9',
    '8',
    '7',
    '6',
    '5',
    '4',
    '3',
  ]);

  // The app is locked, and then the account is gone.
  await setFingerAccount('cuenta-mixta');
  await secureStore.setItem(REFRESH_TOKEN_KEY, 'kept');
  await clearUnlockedSession();
  phone.receive({ title: 'Pasajero asignado', body: '' });
  await comeBack(10);
  await clearSession();
  await comeBack(0);
});

test('a local alert arrives like a push, and is reported again when it is opened', async () => {
  phone.setPermission('granted');
  const events: DriverNotificationEvent[] = [];
  const stop = subscribeDriverNotifications((event) => events.push(event));

  await sendLocalDriverAlert('', 'Tu Corredor cambió', { type: 'GPS_WEAK' });
  const [shown] = phone.shown();
  expect(shown?.data).toEqual({ source: 'local', targetMode: 'DRIVER', type: 'GPS_WEAK' });
  phone.tap(shown!.id);
  expect(events).toMatchObject([
    { title: 'Kelto', body: 'Tu Trayecto cambió', interaction: 'received' },
    { title: 'Kelto', body: 'Tu Trayecto cambió', interaction: 'opened' },
  ]);
  expect(events[0]!.id).toBe(events[1]!.id);

  stop();
  phone.receive({ title: 'Kelto', body: '' });
  expect(events).toHaveLength(2);
});
