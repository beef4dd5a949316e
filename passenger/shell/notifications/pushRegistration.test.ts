/*
 * Tests the push registration against a test service and a simulated phone. The tests count the
 * requests to the service and the prompts shown, since the returned status alone doesn't tell
 * whether a result was remembered or fetched again.
 */
import { signIn } from '@/backend/testing/people';
import { LEGACY_PUSH_TOKEN_KEY, PUSH_TOKEN_KEY, TOKEN_KEY } from '@/core/storage/keys';
import { getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { appInfoControls } from '@/device/app-info/index.simulated';
import { notificationsControls } from '@/device/notifications/index.simulated';
import { serviceInTests } from '@/testing/serviceInTests';

import { syncPushRegistration } from './pushRegistration';

const service = serviceInTests();

// Use another user for each test, since a successful registration is remembered for 15 minutes.
let user = 0;
// Each test needs a stored access token, without which the sync would end as unavailable before it
// reached the registration.
beforeEach(async () => {
  user += 1;
  await setStoredItem(TOKEN_KEY, (await signIn(service, 'pasajera')).token);
});

/**
 * Without an argument, `alerts` is undefined, which counts as wanting alerts.
 */
const sync = (alerts?: boolean) => syncPushRegistration({ userId: `user-${user}`, alerts });
/**
 * The number of requests so far. Tests compare it with an earlier reading rather than with a fixed
 * total.
 */
const posts = () => service.faults.calls('/client/push-token');

test('simultaneous calls ask once and register once, and the result is remembered', async () => {
  await setStoredItem(LEGACY_PUSH_TOKEN_KEY, 'old');
  const before = posts();
  // Both calls start before either has finished, so the second must join the first one's attempt.
  const [first, second] = await Promise.all([sync(), sync()]);
  expect(first).toEqual({ status: 'granted', token: await getStoredItem(PUSH_TOKEN_KEY) });
  expect(second).toEqual(first);
  // A third call, after the others have ended, gets the remembered result: the count of requests
  // below still rises by only 1.
  expect(await sync()).toEqual(first);
  expect(posts() - before).toBe(1);
  expect(notificationsControls.promptsShown()).toBe(1);
  expect(notificationsControls.channels().map(({ id }) => id)).toEqual([
    'kelto-alertas',
    'kelto-silencioso',
  ]);
  expect(await getStoredItem(LEGACY_PUSH_TOKEN_KEY)).toBeNull();

  // A new sign-in changes the access token, which is part of the cache's key. The same user is
  // therefore registered again, and the count goes from 1 to 2.
  await setStoredItem(TOKEN_KEY, (await signIn(service, 'pasajera')).token);
  await sync();
  expect(posts() - before).toBe(2);
});

test('after a failure of the service, the next call registers again', async () => {
  // Only one request fails, so the second sync below can succeed.
  service.faults.next('/client/push-token', { status: 500 });
  expect(await sync()).toEqual({ status: 'error', token: null });
  // The token is stored only after the service has accepted it.
  expect(await getStoredItem(PUSH_TOKEN_KEY)).toBeNull();
  expect((await sync()).status).toBe('granted');
});

// Neither outcome may reach the service, and repeating the call must give the same status.
test.each([
  [
    'a user who declines isn’t asked again',
    () => notificationsControls.answerPermission('deny'),
    'denied',
  ],
  [
    'an emulator isn’t registered',
    () => appInfoControls.set({ isPhysicalDevice: false }),
    'unavailable',
  ],
] as const)('%s', async (_name, prepare, status) => {
  const before = posts();
  prepare();
  expect(await sync()).toEqual({ status, token: null });
  expect(await sync()).toEqual({ status, token: null });
  // A user who declines sees one prompt, while an emulator shows none.
  expect(notificationsControls.promptsShown()).toBeLessThanOrEqual(1);
  expect(posts()).toBe(before);
});

// An earlier token is returned with the status, so turning alerts off doesn't forget it.
test('without alerts, the stored token is kept and the user isn’t asked', async () => {
  await setStoredItem(PUSH_TOKEN_KEY, 'stored');
  expect(await sync(false)).toEqual({ status: 'disabled', token: 'stored' });
  expect(notificationsControls.promptsShown()).toBe(0);
});
