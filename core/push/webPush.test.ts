import { signIn } from '@/backend/testing/people';
import { TOKEN_KEY, WEB_PUSH_OWNER_KEY } from '@/core/storage/keys';
import { secureStore } from '@/device/secure-store';
import { webPush as device, webPushControls as browser } from '@/device/web-push/index.simulated';
import { serviceInTests } from '@/testing/serviceInTests';

import {
  enableWebPush,
  listenWebPush,
  prepareWebPush,
  revokeWebPush,
  syncWebPush,
  webPushPermission,
} from './webPush';

const KEY_PATH = '/web-push/key';
const SAVE_PATH = '/web-push/subscription';
const GET_KEY = `GET ${KEY_PATH}`;
const OLD_KEY = new Uint8Array(65).fill(4);

const service = serviceInTests({ accessTokenSeconds: 3600 });
let token: string;
let me: string;
let serverKey: Uint8Array;
let fetched: jest.SpyInstance;

const owner = () => device.storage.getItem(WEB_PUSH_OWNER_KEY);
const ownedBy = (id: string) => device.storage.setItem(WEB_PUSH_OWNER_KEY, id);
const calls = () =>
  fetched.mock.calls.map(([url, { method = 'GET' }]) => `${method} ${url.split('/api/v1')[1]}`);

beforeAll(async () => {
  const person = await signIn(service, 'mixta');
  token = person.token;
  const { data } = await person.call('GET', KEY_PATH);
  me = data.accountId;
  serverKey = new Uint8Array(Buffer.from(data.publicKey, 'base64url'));
});

beforeEach(async () => {
  await secureStore.setItem(TOKEN_KEY, token);
  browser.set({ worker: 'active' });
  await revokeWebPush(false);
  fetched = jest.spyOn(globalThis, 'fetch');
});
afterEach(() => jest.restoreAllMocks());

test('a browser is bound to its account, and saved again after 10 minutes', async () => {
  expect(await Promise.all([prepareWebPush(me), prepareWebPush(me)])).toEqual([false, false]);
  expect(calls()).toEqual([GET_KEY]);

  const endpoint = await enableWebPush(me);
  expect(endpoint).toBe(browser.subscription()?.endpoint);
  expect(browser.subscription()?.serverKey).toEqual(serverKey);
  expect(calls()).toEqual([GET_KEY, `POST ${SAVE_PATH}`]);
  expect(owner()).toBe(me);

  const start = Date.now();
  const now = jest.spyOn(Date, 'now').mockReturnValue(start + 599_000);
  expect(await syncWebPush(me)).toBe(endpoint);
  expect(calls()).toHaveLength(3);
  now.mockReturnValue(start + 601_000);
  expect(await syncWebPush(me)).toBe(endpoint);
  expect(calls().slice(3)).toEqual([GET_KEY, `POST ${SAVE_PATH}`]);

  expect(await syncWebPush('b')).toBeNull();
  expect(calls()).toHaveLength(5);
});

test.each([
  ['of another account', () => ownedBy('another'), () => serverKey],
  ['of nobody', () => undefined, () => serverKey],
  ['made with an older key', () => ownedBy(me), () => OLD_KEY],
])('a subscription %s is ended, but only in the browser', async (_name, bind, key) => {
  browser.set({ permission: 'granted' });
  browser.holdSubscription(key());
  bind();
  expect(await prepareWebPush(me)).toBe(false);
  expect(browser.subscription()).toBeNull();
  expect(calls()).toEqual([GET_KEY]);
  await enableWebPush(me);
  expect(browser.subscription()?.serverKey).toEqual(serverKey);
});

test('a revocation during the save leaves nothing bound', async () => {
  await prepareWebPush(me);
  service.faults.next(SAVE_PATH, { delayMs: 40 });
  const enabling = enableWebPush(me);
  while (calls().length < 2) await new Promise((resolve) => void setTimeout(resolve, 2));
  await revokeWebPush();
  await expect(enabling).rejects.toThrow('La sesión cambió.');
  expect(owner()).toBeNull();
  expect(browser.subscription()).toBeNull();
});

test('after a failed save, the next try creates a new subscription', async () => {
  browser.set({ permission: 'granted' });
  browser.holdSubscription(serverKey);
  ownedBy(me);
  await prepareWebPush(me);
  const first = browser.subscription()?.endpoint;

  service.faults.next(SAVE_PATH, { status: 500, message: 'Intenta luego.' });
  await expect(enableWebPush(me)).rejects.toThrow('Intenta luego.');
  expect(browser.subscription()).toBeNull();

  const second = await enableWebPush(me);
  expect(second).not.toBe(first);
  expect(browser.subscription()?.endpoint).toBe(second);
});

test.each([
  [true, [`DELETE ${SAVE_PATH}`]],
  [false, []],
])(
  'a revocation (at the service too: %j) unbinds the browser',
  async (deleteOnServer, expected) => {
    browser.holdSubscription(serverKey);
    ownedBy(me);
    await revokeWebPush(deleteOnServer);
    expect(browser.subscription()).toBeNull();
    expect(owner()).toBeNull();
    expect(calls()).toEqual(expected);
  },
);

const keyAnswer = (data: object) =>
  service.faults.next(KEY_PATH, { body: JSON.stringify({ ok: true, data }) });

test('errors that the user can fix are explained', async () => {
  await expect(enableWebPush(me)).rejects.toThrow(
    'Las alertas aún no están preparadas. Reintenta.',
  );
  await prepareWebPush(me);

  keyAnswer({ publicKey: Buffer.alloc(64).toString('base64url'), accountId: me });
  await expect(prepareWebPush(me)).rejects.toThrow('Web Push no está configurado.');
  keyAnswer({ accountId: 'another' });
  await expect(prepareWebPush(me)).rejects.toThrow('La cuenta cambió.');
  await expect(prepareWebPush('')).rejects.toThrow('Este navegador no admite Web Push.');

  // The first preparation is still valid. A browser whose user has refused isn't asked again.
  browser.set({ permission: 'denied' });
  await expect(enableWebPush(me)).rejects.toThrow(
    'Permite notificaciones de KELTO en los ajustes del navegador.',
  );
  browser.set({ permission: 'undetermined' });
  await enableWebPush(me);
});

test('a page waits 8 seconds for its service worker', async () => {
  jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask'] });
  try {
    browser.set({ worker: 'missing' });
    const failed = expect(prepareWebPush(me)).rejects.toThrow(
      'Actualiza KELTO para activar las notificaciones.',
    );
    await jest.advanceTimersByTimeAsync(8_000);
    await failed;
  } finally {
    jest.useRealTimers();
  }
  const waiting = prepareWebPush(me);
  await new Promise((resolve) => void setTimeout(resolve, 5));
  browser.set({ worker: 'active' });
  expect(await waiting).toBe(false);
});

test('only messages for the account of this browser are passed on', () => {
  ownedBy('7');
  const heard: unknown[] = [];
  const stop = listenWebPush((payload) => heard.push(payload));
  const payload = { userId: 7, targetMode: 'driver', type: 'KELTO_CANDIDATE' };
  browser.post({ kind: 'KELTO_WEB_PUSH', payload });
  browser.post({ kind: 'KELTO_WEB_PUSH', payload: { ...payload, userId: '8' } });
  browser.post({ kind: 'KELTO_WEB_PUSH' });
  browser.post({ kind: 'other', payload });
  browser.post(null);
  stop();
  browser.post({ kind: 'KELTO_WEB_PUSH', payload });
  expect(heard).toEqual([payload]);
});

test('a device without web push reports that, and nothing is sent', async () => {
  expect(webPushPermission()).toBe('undetermined');
  browser.set({ isSupported: false });
  ownedBy(me);
  expect(webPushPermission()).toBe('unavailable');
  expect(await syncWebPush(me)).toBeNull();
  await revokeWebPush();
  expect(calls()).toEqual([]);
});
