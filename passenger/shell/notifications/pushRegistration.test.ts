import { signIn } from '@/backend/testing/people';
import { LEGACY_PUSH_TOKEN_KEY, PUSH_TOKEN_KEY, TOKEN_KEY } from '@/core/storage/keys';
import { getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { appInfoControls } from '@/device/app-info/index.simulated';
import { notificationsControls } from '@/device/notifications/index.simulated';
import { serviceInTests } from '@/testing/serviceInTests';

import { syncPushRegistration } from './pushRegistration';

const service = serviceInTests();

// Each test is another user: a good registration is remembered for a quarter of an hour.
let user = 0;
beforeEach(async () => {
  user += 1;
  await setStoredItem(TOKEN_KEY, (await signIn(service, 'pasajera')).token);
});

const sync = (alerts?: boolean) => syncPushRegistration({ userId: `user-${user}`, alerts });
const posts = () => service.faults.calls('/client/push-token');

test('calls that come together ask once, register once, and are then remembered', async () => {
  await setStoredItem(LEGACY_PUSH_TOKEN_KEY, 'old');
  const before = posts();
  const [first, second] = await Promise.all([sync(), sync()]);
  expect(first).toEqual({ status: 'granted', token: await getStoredItem(PUSH_TOKEN_KEY) });
  expect(second).toEqual(first);
  expect(await sync()).toEqual(first);
  expect(posts() - before).toBe(1);
  expect(notificationsControls.promptsShown()).toBe(1);
  expect(notificationsControls.channels().map(({ id }) => id)).toEqual([
    'kelto-alertas',
    'kelto-silencioso',
  ]);
  expect(await getStoredItem(LEGACY_PUSH_TOKEN_KEY)).toBeNull();

  await setStoredItem(TOKEN_KEY, (await signIn(service, 'pasajera')).token);
  await sync();
  expect(posts() - before).toBe(2);
});

test('a refusal of the service is tried again at once', async () => {
  service.faults.next('/client/push-token', { status: 500 });
  expect(await sync()).toEqual({ status: 'error', token: null });
  expect(await getStoredItem(PUSH_TOKEN_KEY)).toBeNull();
  expect((await sync()).status).toBe('granted');
});

test.each([
  [
    'who declines is not asked again',
    () => notificationsControls.answerPermission('deny'),
    'denied',
  ],
  [
    'an emulator gets no pushes',
    () => appInfoControls.set({ isPhysicalDevice: false }),
    'unavailable',
  ],
] as const)('%s', async (_name, prepare, status) => {
  const before = posts();
  prepare();
  expect(await sync()).toEqual({ status, token: null });
  expect(await sync()).toEqual({ status, token: null });
  expect(notificationsControls.promptsShown()).toBeLessThanOrEqual(1);
  expect(posts()).toBe(before);
});

test('who wants no alerts keeps the stored token and is asked nothing', async () => {
  await setStoredItem(PUSH_TOKEN_KEY, 'stored');
  expect(await sync(false)).toEqual({ status: 'disabled', token: 'stored' });
  expect(notificationsControls.promptsShown()).toBe(0);
});
