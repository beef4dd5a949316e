import { REFRESH_TOKEN_KEY, TOKEN_KEY, USER_KEY } from '@/core/storage/keys';
import { deleteStoredItem, getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { DEMO_PASSWORD } from '@/testing/localService';
import { serviceInTests } from '@/testing/serviceInTests';

import {
  api,
  clearStoredSession,
  getRealtimeAccessToken,
  setSessionExpiredHandler,
} from './client';

const service = serviceInTests({ accessTokenSeconds: 60 });

beforeEach(async () => {
  await signIn('pasajera@example.com');
});
afterEach(() => setSessionExpiredHandler(null));

interface Tokens {
  token: string;
  refreshToken: string;
}

async function renewalHasBegun() {
  const before = service.faults.calls('/auth/refresh');
  while (service.faults.calls('/auth/refresh') === before) {
    await new Promise((resolve) => void setTimeout(resolve, 5));
  }
}

async function signIn(emailOrPhone: string) {
  const answer = await api<Tokens>('/auth/login', {
    method: 'POST',
    body: JSON.stringify({ emailOrPhone, password: DEMO_PASSWORD, role: 'CLIENT' }),
  });
  await setStoredItem(TOKEN_KEY, answer.token);
  await setStoredItem(REFRESH_TOKEN_KEY, answer.refreshToken);
  return answer;
}

const me = () => api<{ email: string }>('/auth/me');
const refused = (status: number, message?: string) => ({
  name: 'ApiError',
  status,
  ...(message && { message }),
});

test('returns the data, or the whole body without data, or null without a body', async () => {
  expect((await me()).email).toBe('pasajera@example.com');

  service.faults.next('/auth/me', { body: '{"ok":true,"data":null,"more":1}' });
  expect(await me()).toEqual({ ok: true, data: null, more: 1 });
  service.faults.next('/auth/me', { body: '[1,2]' });
  expect(await me()).toEqual([1, 2]);
  service.faults.next('/auth/me', { body: '' });
  expect(await me()).toBeNull();
});

test('tells failures apart', async () => {
  service.faults.next('/auth/me', { body: '{"ok":false,"message":"Hoy no."}' });
  await expect(me()).rejects.toMatchObject(refused(200, 'Hoy no.'));

  service.faults.next('/auth/me', { status: 502, body: '<html>Bad gateway</html>' });
  const unreadable = 'No pudimos cargar la información. Intenta nuevamente.';
  await expect(me()).rejects.toMatchObject(refused(502, unreadable));

  service.faults.next('/auth/me', { delayMs: 300 });
  await expect(api('/auth/me', { timeout: 50 })).rejects.toMatchObject(refused(408));

  service.faults.next('/auth/me', { lostAnswer: true });
  await expect(me()).rejects.toMatchObject(refused(0));
});

test('a wrong password is an ordinary refusal and leaves the session alone', async () => {
  const body = JSON.stringify({ emailOrPhone: 'x@example.com', password: 'no', role: 'CLIENT' });
  await expect(api('/auth/login', { method: 'POST', body })).rejects.toMatchObject(refused(401));
  expect((await me()).email).toBe('pasajera@example.com');
});

describe('with a token that the service no longer accepts', () => {
  const renewals = () => service.faults.calls('/auth/refresh');

  test('calls that are refused at the same time renew the session once, and all succeed', async () => {
    await setStoredItem(TOKEN_KEY, 'stale');
    const before = renewals();
    const accounts = await Promise.all([me(), me(), me()]);
    expect(accounts.map(({ email }) => email)).toEqual(Array(3).fill('pasajera@example.com'));
    expect(renewals() - before).toBe(1);
  });

  test('a call that may be sent only once is not sent again after the renewal', async () => {
    await setStoredItem(TOKEN_KEY, 'stale');
    await expect(api('/auth/me', {}, false)).rejects.toMatchObject(
      refused(503, 'Tu sesión se actualizó. Intenta nuevamente.'),
    );
    expect((await me()).email).toBe('pasajera@example.com');
  });

  test('a session that the service ended is deleted and reported', async () => {
    const expired = jest.fn();
    setSessionExpiredHandler(expired);
    const refreshToken = await getStoredItem(REFRESH_TOKEN_KEY);
    await api('/auth/logout', { method: 'POST', body: JSON.stringify({ refreshToken }) });
    await setStoredItem(TOKEN_KEY, 'stale');

    await expect(me()).rejects.toMatchObject(
      refused(401, 'Tu sesión venció. Inicia sesión nuevamente.'),
    );
    expect(expired).toHaveBeenCalledTimes(1);
    expect(await getStoredItem(REFRESH_TOKEN_KEY)).toBeNull();
  });

  test('a failing service does not end the session', async () => {
    await setStoredItem(TOKEN_KEY, 'stale');
    service.faults.next('/auth/refresh', { status: 500 });
    await expect(me()).rejects.toMatchObject(refused(503));
    expect((await me()).email).toBe('pasajera@example.com');
  });

  test('tokens that a background task has just renewed are used', async () => {
    const sent = await getStoredItem(REFRESH_TOKEN_KEY);
    await setStoredItem(TOKEN_KEY, 'stale');
    service.faults.next('/auth/refresh', { status: 401 });
    const answer = me();
    await renewalHasBegun();

    const body = JSON.stringify({ refreshToken: sent });
    const brought = await api<Tokens>('/auth/refresh', { method: 'POST', body });
    await setStoredItem(REFRESH_TOKEN_KEY, brought.refreshToken);
    await setStoredItem(TOKEN_KEY, brought.token);
    expect((await answer).email).toBe('pasajera@example.com');
  });
});

test('a token that is about to expire is renewed before the call, and the new one is stored', async () => {
  const before = await Promise.all([TOKEN_KEY, REFRESH_TOKEN_KEY].map(getStoredItem));
  await service.clock.advance(31_000);
  await me(); // tells the app the service's time
  await me();
  expect(service.faults.calls('/auth/me')).toBeGreaterThan(0);
  const after = await Promise.all([TOKEN_KEY, REFRESH_TOKEN_KEY].map(getStoredItem));
  expect(after[0]).not.toBe(before[0]);
  expect(after[1]).not.toBe(before[1]);
  expect((await me()).email).toBe('pasajera@example.com');
});

test('a renewal that is refused for good ends the session', async () => {
  const expired = jest.fn();
  setSessionExpiredHandler(expired);
  await setStoredItem(TOKEN_KEY, 'stale');
  service.faults.next('/auth/refresh', { status: 401 });
  // Channels and background tasks ask for a token like this, without sending a call.
  expect(await getRealtimeAccessToken(true)).toBeNull();
  expect(expired).toHaveBeenCalledTimes(1);
  expect(await getStoredItem(REFRESH_TOKEN_KEY)).toBeNull();
});

test('a call is sent again only once, however often it is refused', async () => {
  const before = service.faults.calls('/auth/me');
  service.faults.always('/auth/me', { status: 401 });
  await expect(me()).rejects.toMatchObject({ name: 'ApiError' });
  expect(service.faults.calls('/auth/me') - before).toBe(2);
});

describe('while a renewal is running', () => {
  async function duringARenewal(action: () => Promise<unknown>) {
    await setStoredItem(TOKEN_KEY, 'stale');
    service.faults.next('/auth/refresh', { delayMs: 150 });
    const call = me().catch(() => undefined);
    await renewalHasBegun();
    await action();
    await call;
    return Promise.all([TOKEN_KEY, REFRESH_TOKEN_KEY].map(getStoredItem));
  }

  test('a sign-out is not undone', async () => {
    expect(await duringARenewal(clearStoredSession)).toEqual([null, null]);
  });

  test('the new tokens of another account are kept', async () => {
    let other: Tokens | undefined;
    const stored = await duringARenewal(async () => {
      other = await signIn('mixta@example.com');
    });
    expect(stored).toEqual([other?.token, other?.refreshToken]);
  });
});

describe('on a connection that dies without an error', () => {
  beforeEach(() =>
    jest.useFakeTimers({ advanceTimers: true, doNotFake: ['nextTick', 'setImmediate'] }),
  );
  afterEach(() => {
    jest.useRealTimers();
    jest.restoreAllMocks();
  });

  const never = new Promise<never>(() => {});
  test.each([
    ['answer', never],
    ['body', Promise.resolve({ ok: true, status: 200, json: () => never } as unknown as Response)],
  ])('a renewal without its %s gives up, and the next call renews', async (_missing, answer) => {
    await setStoredItem(TOKEN_KEY, '');
    jest.spyOn(globalThis, 'fetch').mockReturnValueOnce(answer);
    const call = expect(me()).rejects.toMatchObject(refused(503));
    const token = getRealtimeAccessToken(); // as position updates do, even if no screen is open
    await jest.advanceTimersByTimeAsync(15_000);
    await Promise.all([call, token]);
    expect((await me()).email).toBe('pasajera@example.com');
  });
});

test('nothing is sent without a token', async () => {
  await Promise.all([TOKEN_KEY, REFRESH_TOKEN_KEY, USER_KEY].map(deleteStoredItem));
  const before = service.faults.calls('/auth/me');
  await expect(me()).rejects.toMatchObject(refused(401));
  expect(service.faults.calls('/auth/me')).toBe(before);
});

// This must be the last test, since the client sends nothing for a while after it.
test('after a 429, no call is sent until the waiting time is over', async () => {
  service.faults.next('/auth/me', { status: 429, retryAfter: 120 });
  await expect(me()).rejects.toMatchObject(
    refused(429, 'Kelto está sincronizando. Reintenta en 60s.'),
  );
  const now = performance.now();
  const time = jest.spyOn(performance, 'now').mockReturnValue(now + 3200);
  // Setting the phone's clock back doesn't make the wait longer.
  jest.spyOn(Date, 'now').mockReturnValue(Date.now() - 3_600_000);
  await expect(me()).rejects.toMatchObject(
    refused(429, 'Kelto está sincronizando. Reintenta en 57s.'),
  );
  time.mockReturnValue(now + 59_000);
  await expect(me()).rejects.toMatchObject(refused(429));
  time.mockReturnValue(now + 61_000);
  await expect(me()).resolves.toBeTruthy();
  jest.restoreAllMocks();
});
