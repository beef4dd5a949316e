import { type Service, startService } from '@/backend/service';
import { TOKEN_KEY, WEB_PUSH_OWNER_KEY } from '@/core/storage/keys';
import { secureStore } from '@/device/secure-store';
import { resetPhone } from '@/device/simulated/phone';
import { webPush as device, webPushControls as browser } from '@/device/web-push/index.simulated';

import type * as WebPush from './webPush';

const KEY_PATH = '/web-push/key';
const SAVE_PATH = '/web-push/subscription';
const SERVER_KEY = new Uint8Array(65).fill(251); // "-" and "_" in its text form
const OLD_KEY = new Uint8Array(65).fill(4);

let service: Service;
let web: typeof WebPush;
let fetched: jest.SpyInstance;

const owner = () => device.storage.getItem(WEB_PUSH_OWNER_KEY);
const ownedBy = (id: string) => device.storage.setItem(WEB_PUSH_OWNER_KEY, id);
const calls = () =>
  fetched.mock.calls.map(([url, { method = 'GET', body }]) =>
    [method, url.replace(service.apiUrl, ''), body && JSON.parse(body).accountId]
      .filter(Boolean)
      .join(' '),
  );

function serviceAnswers({ accountId = 'a', key = SERVER_KEY, saveDelayMs = 0 } = {}) {
  const publicKey = Buffer.from(key).toString('base64url');
  const body = JSON.stringify({ ok: true, data: { publicKey, accountId } });
  service.faults.clear();
  service.faults.always(KEY_PATH, { status: 200, body });
  service.faults.always(SAVE_PATH, { status: 200, delayMs: saveDelayMs });
}

beforeAll(async () => {
  service = await startService({ port: 0 });
  process.env.EXPO_PUBLIC_API_URL = service.apiUrl;
  web = require('./webPush');
});
afterAll(() => service.stop());

beforeEach(async () => {
  resetPhone();
  await secureStore.setItem(TOKEN_KEY, 'session');
  browser.set({ permission: 'undetermined', answer: 'granted', worker: 'active' });
  browser.holdSubscription(null);
  await web.revokeWebPush(false);
  serviceAnswers();
  fetched = jest.spyOn(globalThis, 'fetch');
});
afterEach(() => jest.restoreAllMocks());

test('a browser is bound to its account, and saved again after 10 minutes', async () => {
  expect(await Promise.all([web.prepareWebPush('a'), web.prepareWebPush('a')])).toEqual([
    false,
    false,
  ]);
  expect(calls()).toEqual(['GET /web-push/key']);

  const endpoint = await web.enableWebPush('a');
  expect(endpoint).toBe(browser.subscription()?.endpoint);
  expect(browser.subscription()?.serverKey).toEqual(SERVER_KEY);
  expect(calls()).toEqual(['GET /web-push/key', 'POST /web-push/subscription a']);
  expect(owner()).toBe('a');

  const start = Date.now();
  const now = jest.spyOn(Date, 'now').mockReturnValue(start + 599_000);
  expect(await web.syncWebPush('a')).toBe(endpoint);
  expect(calls()).toHaveLength(3);
  now.mockReturnValue(start + 601_000);
  expect(await web.syncWebPush('a')).toBe(endpoint);
  expect(calls().slice(3)).toEqual(['GET /web-push/key', 'POST /web-push/subscription a']);

  expect(await web.syncWebPush('b')).toBeNull();
  expect(calls()).toHaveLength(5);
});

test.each([
  ['of another account', 'b', SERVER_KEY],
  ['of nobody', null, SERVER_KEY],
  ['made with an older key', 'a', OLD_KEY],
])('a subscription %s is dropped, here alone', async (_name, id, key) => {
  browser.set({ permission: 'granted' });
  browser.holdSubscription(key);
  if (id) ownedBy(id);
  expect(await web.prepareWebPush('a')).toBe(false);
  expect(browser.subscription()).toBeNull();
  expect(calls()).toEqual(['GET /web-push/key']);
  await web.enableWebPush('a');
  expect(browser.subscription()?.serverKey).toEqual(SERVER_KEY);
});

test('a revoke during the save leaves nothing bound', async () => {
  await web.prepareWebPush('a');
  serviceAnswers({ saveDelayMs: 40 });
  const enabling = web.enableWebPush('a');
  while (calls().length < 2) await new Promise((resolve) => void setTimeout(resolve, 2));
  await web.revokeWebPush();
  await expect(enabling).rejects.toThrow('La sesión cambió.');
  expect(owner()).toBeNull();
  expect(browser.subscription()).toBeNull();
});

test('after a failed save the next try makes a new subscription', async () => {
  browser.set({ permission: 'granted' });
  browser.holdSubscription(SERVER_KEY);
  ownedBy('a');
  await web.prepareWebPush('a');
  const first = browser.subscription()?.endpoint;

  service.faults.clear();
  service.faults.next(SAVE_PATH, { status: 500, message: 'Intenta luego.' });
  await expect(web.enableWebPush('a')).rejects.toThrow('Intenta luego.');
  expect(browser.subscription()).toBeNull();

  serviceAnswers();
  const second = await web.enableWebPush('a');
  expect(second).not.toBe(first);
  expect(browser.subscription()?.endpoint).toBe(second);
});

test.each([
  [true, ['DELETE /web-push/subscription a']],
  [false, []],
])('a revoke (on the service too: %j) unbinds the browser', async (deleteOnServer, expected) => {
  browser.holdSubscription(SERVER_KEY);
  ownedBy('a');
  await web.revokeWebPush(deleteOnServer);
  expect(browser.subscription()).toBeNull();
  expect(owner()).toBeNull();
  expect(calls()).toEqual(expected);
});

test('what the user can mend is said', async () => {
  await expect(web.enableWebPush('a')).rejects.toThrow(
    'Las alertas aún no están preparadas. Reintenta.',
  );
  await web.prepareWebPush('a');

  serviceAnswers({ key: new Uint8Array(64) });
  await expect(web.prepareWebPush('a')).rejects.toThrow('Web Push no está configurado.');
  serviceAnswers({ accountId: 'b' });
  await expect(web.prepareWebPush('a')).rejects.toThrow('La cuenta cambió.');
  await expect(web.prepareWebPush('')).rejects.toThrow('Este navegador no admite Web Push.');

  // The first preparation still holds; a browser that was told "no" isn't asked again.
  browser.set({ permission: 'denied' });
  await expect(web.enableWebPush('a')).rejects.toThrow(
    'Permite notificaciones de KELTO en los ajustes del navegador.',
  );
  browser.set({ permission: 'undetermined' });
  await web.enableWebPush('a');
});

test('a page waits 8 seconds for its worker', async () => {
  jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask'] });
  try {
    browser.set({ worker: 'missing' });
    const failed = expect(web.prepareWebPush('a')).rejects.toThrow(
      'Actualiza KELTO para activar las notificaciones.',
    );
    await jest.advanceTimersByTimeAsync(8_000);
    await failed;
  } finally {
    jest.useRealTimers();
  }
  const waiting = web.prepareWebPush('a');
  await new Promise((resolve) => void setTimeout(resolve, 5));
  browser.set({ worker: 'active' });
  expect(await waiting).toBe(false);
});

test('only messages for the account of this browser are passed on', () => {
  ownedBy('7');
  const heard: unknown[] = [];
  const stop = web.listenWebPush((payload) => heard.push(payload));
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

test('a device without web push says so and is left alone', async () => {
  expect(web.webPushPermission()).toBe('undetermined');
  browser.set({ isSupported: false });
  ownedBy('a');
  expect(web.webPushPermission()).toBe('unavailable');
  expect(await web.syncWebPush('a')).toBeNull();
  await web.revokeWebPush();
  expect(calls()).toEqual([]);
});
