import type { Fault } from '@/backend/http/faults';
import { type Service, startService } from '@/backend/service';
import { TOKEN_KEY } from '@/core/storage/keys';
import { appInfoControls } from '@/device/app-info/index.simulated';
import {
  notifications,
  notificationsControls as phone,
} from '@/device/notifications/index.simulated';
import { secureStore } from '@/device/secure-store';
import { resetPhone } from '@/device/simulated/phone';

import type * as DriverPush from './driverPush';

const PATH = '/driver/push-token';
const MINUTE = 60_000;

let service: Service;
let push: typeof DriverPush;
let posts: jest.SpyInstance;
let sessions = 0;

const signIn = () => secureStore.setItem(TOKEN_KEY, `session-${(sessions += 1)}`);

function nextCall(fault: Fault) {
  service.faults.clear();
  service.faults.next(PATH, { status: 200, ...fault });
  service.faults.always(PATH, { status: 200 });
}

beforeAll(async () => {
  service = await startService({ port: 0 });
  process.env.EXPO_PUBLIC_API_URL = service.apiUrl;
  process.env.EXPO_PUBLIC_PUSH_PROJECT_ID = 'kelto-project';
  push = require('./driverPush');
});
afterAll(() => service.stop());

beforeEach(async () => {
  resetPhone();
  nextCall({});
  posts = jest.spyOn(globalThis, 'fetch');
  jest.spyOn(console, 'warn').mockImplementation();
  jest.spyOn(console, 'info').mockImplementation();
  await signIn();
});
afterEach(() => jest.restoreAllMocks());

test('a phone is registered once for its session, and again after 15 minutes', async () => {
  const start = Date.now();
  const now = jest.spyOn(Date, 'now').mockReturnValue(start);

  const [first, second] = await Promise.all([
    push.registerDriverPushToken(),
    push.registerDriverPushToken(),
  ]);
  expect(first).toEqual({
    enabled: true,
    token: await notifications.relayPushToken('kelto-project'),
    permission: 'granted',
    projectId: 'kelto-project',
    nativeProvider: 'android',
  });
  expect(second).toBe(first);
  expect(posts).toHaveBeenCalledTimes(1);
  expect(JSON.parse(posts.mock.lastCall[1].body)).toEqual({
    token: first.token,
    platform: 'android',
  });
  expect(phone.channels()).toMatchObject([{ id: 'kelto-conductores', importance: 'max' }]);

  now.mockReturnValue(start + 14 * MINUTE);
  await push.requireDriverPushToken();
  expect(posts).toHaveBeenCalledTimes(1);
  now.mockReturnValue(start + 15 * MINUTE);
  await push.registerDriverPushToken();
  expect(posts).toHaveBeenCalledTimes(2);
  await push.registerDriverPushToken({ force: true });
  expect(posts).toHaveBeenCalledTimes(3);
  await signIn();
  await push.registerDriverPushToken();
  expect(posts).toHaveBeenCalledTimes(4);
});

test('a forced attempt is the one that later callers join', async () => {
  nextCall({ status: 500, delayMs: 50 });
  const early = push.registerDriverPushToken();
  await new Promise((resolve) => void setTimeout(resolve, 20));
  const forced = push.registerDriverPushToken({ force: true });
  const joined = push.registerDriverPushToken();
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
    () => nextCall({ lostAnswer: true }),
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
  const failed = await push.registerDriverPushToken();
  expect(failed).toMatchObject({ enabled: false, ...expected });

  phone.failTokensWith(null);
  appInfoControls.set({ isPhysicalDevice: true });
  expect((await push.registerDriverPushToken()).enabled).toBe(true);
});

test('a start that needs alerts fails with the reason', async () => {
  phone.setPermission('blocked');
  await expect(push.requireDriverPushToken()).rejects.toMatchObject({
    message:
      'Activa las notificaciones de Kelto para recibir pasajeros cuando la app esté minimizada.',
    code: 'KELTO_PUSH_PERMISSION',
  });
  expect(phone.promptsShown()).toBe(0);
});

test('a build without a push project asks nothing of the phone', async () => {
  process.env.EXPO_PUBLIC_PUSH_PROJECT_ID = ' ';
  await jest.isolateModulesAsync(async () => {
    const otherBuild: typeof push = require('./driverPush');
    expect((await otherBuild.registerDriverPushToken()).reason).toBe('project');
  });
  expect(phone.promptsShown()).toBe(0);
  expect(phone.channels()).toEqual([]);
});

test('a local alert arrives like a push, and is told again when it is opened', async () => {
  phone.setPermission('granted');
  const events: DriverPush.DriverNotificationEvent[] = [];
  const stop = push.subscribeDriverNotifications((event) => events.push(event));

  await push.sendLocalDriverAlert('', 'Tu Corredor cambió', { type: 'GPS_WEAK' });
  const [shown] = phone.shown();
  expect(shown?.data).toEqual({ source: 'local', targetMode: 'DRIVER', type: 'GPS_WEAK' });
  phone.tap(shown!.id);
  expect(events).toMatchObject([
    { id: shown!.id, title: 'Kelto', body: 'Tu Trayecto cambió', interaction: 'received' },
    { id: shown!.id, title: 'Kelto', body: 'Tu Trayecto cambió', interaction: 'opened' },
  ]);

  stop();
  phone.receive({ title: 'Kelto', body: '' });
  expect(events).toHaveLength(2);
});
