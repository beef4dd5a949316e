import { waitFor } from '@testing-library/react-native';

import { signIn as signInElsewhere, stranger } from '@/backend/testing/people';
import { startUnit, stopUnit } from '@/backend/units/units';
import { api } from '@/core/api/client';
import { refreshAccessToken } from '@/core/api/renewal';
import { tell } from '@/core/api/tell';
import { startPassengerPickupTracking } from '@/core/location/pickupTracking';
import * as webPush from '@/core/push/webPush';
import {
  ACTIVE_RIDE_TRACKING_KEY,
  APPLICATION_DRAFT_KEY,
  ACTIVE_UNIT_KEY,
  BIOMETRIC_ENABLED_KEY,
  LEGACY_BIOMETRIC_ENABLED_KEY,
  LEGACY_REFRESH_TOKEN_KEY,
  LEGACY_TOKEN_KEY,
  PUSH_TOKEN_KEY,
  REFRESH_TOKEN_KEY,
  ridePlacesKey,
  TOKEN_KEY,
  USER_KEY,
} from '@/core/storage/keys';
import { deleteStoredItem, getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { appStateControls } from '@/device/app-state/index.simulated';
import { backgroundLocationControls } from '@/device/background-location/index.simulated';
import { biometricsControls } from '@/device/biometrics/index.simulated';
import { locationControls } from '@/device/location/index.simulated';
import { reachabilityControls } from '@/device/reachability/index.simulated';
import { secureStoreControls } from '@/device/secure-store/index.simulated';
import { DEMO_PASSWORD } from '@/testing/localService';
import { serviceInTests } from '@/testing/serviceInTests';

import { createSession, onAccountLeft, onSessionEnded } from './session';
import { clearSession, persistSession, type SignInAnswer } from './storedSession';

interface LegalDocument {
  type: string;
  version: string;
  sha256: string;
}

const service = serviceInTests();
let closeApp = () => {};

afterEach(() => closeApp());

/** Starts the app and waits until it knows who is signed in. */
async function startApp() {
  closeApp();
  const session = createSession();
  closeApp = session.open();
  while (session.store.getState().loading)
    await new Promise((resolve) => void setTimeout(resolve, 5));
  return { ...session.actions, email: () => session.store.getState().user?.email ?? null };
}

type App = Awaited<ReturnType<typeof startApp>>;

const ANA = 'pasajera@example.com';
const stored = (...keys: string[]) => Promise.all(keys.map(getStoredItem));

test('a restart keeps the session, even without a connection', async () => {
  await (await startApp()).signIn(` ${ANA} `, DEMO_PASSWORD);
  expect((await startApp()).email()).toBe(ANA);

  service.faults.always(/.*/, { lostAnswer: true });
  expect((await startApp()).email()).toBe(ANA);
  service.faults.clear();
  service.faults.always('/auth/me', { status: 500 });
  expect((await startApp()).email()).toBe(ANA);
});

test('a connection that hangs does not block the start', async () => {
  await (await startApp()).signIn(ANA, DEMO_PASSWORD);
  service.faults.next('/auth/me', { delayMs: 3_600_000 });
  jest.useFakeTimers();
  try {
    const start = startApp();
    await jest.advanceTimersByTimeAsync(15_000);
    expect((await start).email()).toBe(ANA);
  } finally {
    jest.useRealTimers();
  }
});

describe('an answer that comes after the start', () => {
  /** Starts the app. The service's answer arrives long after the app has stopped waiting for it. */
  async function startLate(
    fault: object,
    meanwhile: (app: App) => Promise<unknown> = async () => {},
  ) {
    await (await startApp()).signIn(ANA, DEMO_PASSWORD);
    service.faults.next('/auth/me', { delayMs: 60_000, ...fault });
    jest.useFakeTimers({ doNotFake: ['setImmediate', 'nextTick'] });
    const start = startApp();
    await jest.advanceTimersByTimeAsync(15_000);
    const app = await start;
    jest.useRealTimers();
    expect(app.email()).toBe(ANA);
    await meanwhile(app);
    await service.clock.advance(60_000);
    await new Promise((resolve) => void setTimeout(resolve, 100));
    return app;
  }

  test('still ends a session that is over', async () => {
    expect((await startLate({ status: 403 })).email()).toBeNull();
    expect(await getStoredItem(REFRESH_TOKEN_KEY)).toBeNull();
  });

  test.each([
    ['brings nobody back', {}],
    ['signs nobody out', { status: 403 }],
  ])('%s when another account has signed in', async (_, fault) => {
    const other = 'mixta@example.com';
    const app = await startLate(fault, (app) => app.signIn(other, DEMO_PASSWORD));
    expect(app.email()).toBe(other);
    expect(JSON.parse((await getStoredItem(USER_KEY)) ?? '{}').email).toBe(other);
  });
});

test('a session that the service refuses is gone at the next start', async () => {
  await (await startApp()).signIn(ANA, DEMO_PASSWORD);
  service.faults.next('/auth/me', { status: 403 });
  const ended = jest.fn();
  const stop = onSessionEnded(ended);
  expect((await startApp()).email()).toBeNull();
  expect(ended).toHaveBeenCalled();
  stop();
  expect(await stored(TOKEN_KEY, REFRESH_TOKEN_KEY, USER_KEY)).toEqual([null, null, null]);
});

test('a refused account leaves nothing on the device', async () => {
  const app = await startApp();
  await expect(app.signIn('conductor@example.com', DEMO_PASSWORD)).rejects.toThrow(
    'Esta cuenta antigua pertenece solo a conductores.',
  );
  service.faults.next('/auth/login', {
    body: JSON.stringify({ data: { token: 'a.b', user: { id: '1', role: 'ADMIN' } } }),
  });
  await expect(app.signIn(ANA, DEMO_PASSWORD)).rejects.toThrow('No pudimos validar tu cuenta');
  expect(app.email()).toBeNull();
  expect(await stored(TOKEN_KEY, REFRESH_TOKEN_KEY, USER_KEY)).toEqual([null, null, null]);
});

test('a refused sign-in leaves the stored session alone', async () => {
  const app = await startApp();
  await app.signIn(ANA, DEMO_PASSWORD);
  await expect(app.signIn(ANA, 'equivocada')).rejects.toMatchObject({ status: 401 });
  expect((await startApp()).email()).toBe(ANA);
});

test('the user is signed out in the app when the service has ended the session', async () => {
  const app = await startApp();
  const { call } = await signInElsewhere(service, 'pasajera');
  await app.signIn(ANA, DEMO_PASSWORD);
  await call('POST', '/client/security/revoke-sessions');
  await setStoredItem(TOKEN_KEY, 'stale');
  await expect(api('/auth/me')).rejects.toMatchObject({ status: 401 });
  expect(app.email()).toBeNull();
});

test('a user who ends all sessions is signed out, without a message about an expired session', async () => {
  const app = await startApp();
  await app.signIn(ANA, DEMO_PASSWORD);
  const ended = jest.fn();
  const stop = onSessionEnded(ended);
  await expect(app.signOutBy(() => Promise.reject(new Error('No.')))).rejects.toThrow('No.');
  expect(app.email()).toBe(ANA);

  await app.signOutBy(async () => {
    await api('/client/security/revoke-sessions', { method: 'POST' });
    // Another call finds out that the session is over before this action has finished.
    await expect(api('/auth/me')).rejects.toMatchObject({ status: 401 });
  });
  expect(app.email()).toBeNull();
  expect(ended).not.toHaveBeenCalled();

  // If the session had already been ended on another phone, the action wasn't done, and the user
  // has to know why.
  await app.signIn(ANA, DEMO_PASSWORD);
  const elsewhere = await signInElsewhere(service, 'pasajera');
  await elsewhere.call('POST', '/client/security/revoke-sessions');
  const action = () => api('/client/security/password', { method: 'PUT' });
  await expect(app.signOutBy(action)).rejects.toMatchObject({ status: 401 });
  expect(app.email()).toBeNull();
  expect(ended).toHaveBeenCalledTimes(1);
  stop();
});

test('a browser page that was in the background shows the account that signed in on another page', async () => {
  const app = await startApp();
  await app.signIn(ANA, DEMO_PASSWORD);
  const left = jest.fn();
  const stop = onAccountLeft(left);
  appStateControls.set('background');
  const { token, refreshToken } = await signInElsewhere(service, 'mixta');
  await setStoredItem(TOKEN_KEY, token);
  await setStoredItem(REFRESH_TOKEN_KEY, refreshToken);
  await setStoredItem(USER_KEY, JSON.stringify(await api('/auth/me')));
  appStateControls.set('active');
  while (app.email() !== 'mixta@example.com') {
    await new Promise((resolve) => void setTimeout(resolve, 5));
  }
  expect(left).toHaveBeenCalledTimes(1);
  stop();
});

test('a browser page that was in the background follows a sign-out on another page', async () => {
  const app = await startApp();
  await app.signIn(ANA, DEMO_PASSWORD);
  appStateControls.set('background');
  await Promise.all([TOKEN_KEY, REFRESH_TOKEN_KEY, USER_KEY].map(deleteStoredItem));
  appStateControls.set('active');
  await new Promise((resolve) => void setTimeout(resolve, 50));
  expect(app.email()).toBeNull();
});

test('a sign-in without a refresh token deletes that of the account before', async () => {
  const app = await startApp();
  await app.signIn(ANA, DEMO_PASSWORD);
  const user = { id: '1', role: 'CLIENT', capabilities: { passenger: true } };
  service.faults.next('/auth/login', { body: JSON.stringify({ data: { token: 'a.b', user } }) });
  await app.signIn(ANA, DEMO_PASSWORD);
  expect(await getStoredItem(REFRESH_TOKEN_KEY)).toBeNull();
});

test('a renewal that is answered during a sign-in or a sign-out leaves no tokens behind', async () => {
  const signIn = (emailOrPhone: string) =>
    tell<SignInAnswer>('/auth/login', { emailOrPhone, password: DEMO_PASSWORD, role: 'CLIENT' });
  const [former, renewed, next] = [
    await signIn(ANA),
    await signIn(ANA),
    await signIn('mixta@example.com'),
  ];
  const answer = { ok: true, status: 200, json: async () => ({ data: renewed }) };
  for (let moment = 0; moment < 30; moment += 1) {
    for (const [change, left] of [
      [() => persistSession(next), [next.token, next.refreshToken]],
      [clearSession, [null, null]],
    ] as const) {
      await persistSession(former);
      jest.spyOn(globalThis, 'fetch').mockResolvedValueOnce(answer as unknown as Response);
      const renewal = refreshAccessToken();
      for (let step = 0; step < moment; step += 1) await Promise.resolve();
      await change();
      await renewal;
      expect(await stored(TOKEN_KEY, REFRESH_TOKEN_KEY)).toEqual(left);
    }
  }
  jest.restoreAllMocks();
});

test('a changed profile keeps the role of the account', async () => {
  const app = await startApp();
  await app.signIn(ANA, DEMO_PASSWORD);
  await app.updateUser({ name: 'Ana' });
  const user = JSON.parse((await getStoredItem(USER_KEY)) ?? '{}');
  expect(user).toMatchObject({ name: 'Ana', role: 'CLIENT', email: ANA });
});

test.each([
  ['nobody', null],
  ['the next account', 'mixta@example.com'],
])('a late answer about an account changes nothing when %s is signed in', async (_, next) => {
  const app = await startApp();
  await app.signIn(ANA, DEMO_PASSWORD);
  const { id } = JSON.parse((await getStoredItem(USER_KEY)) ?? '{}');
  await app.signOut();
  if (next) await app.signIn(next, DEMO_PASSWORD);
  const before = await getStoredItem(USER_KEY);
  await app.updateUser({ avatarUrl: 'https://example.com/late.jpg' }, id);
  expect(await getStoredItem(USER_KEY)).toBe(before);
});

test('a confirmed registration signs the user in', async () => {
  const app = await startApp();
  const { type, version, sha256 } = await api<LegalDocument>('/legal/documents/PASSENGER_TERMS');
  await app.register({
    name: 'Ana María Pérez',
    email: 'ana@example.com',
    phone: '0414 000 0000',
    password: 'secreta',
    city: 'Maturín',
    referralCode: '',
    legalConsent: { type, version, sha256, accepted: true },
  });
  expect(app.email()).toBeNull();
  await app.verify('ana@example.com', service.outbox.at(-1)?.code ?? '');
  expect(app.email()).toBe('ana@example.com');
});

describe('with biometric sign-in', () => {
  async function startLocked() {
    const app = await startApp();
    await app.signIn(ANA, DEMO_PASSWORD);
    await app.enableBiometricLogin();
    return startApp();
  }

  test('the app starts locked until the biometric check succeeds', async () => {
    const app = await startLocked();
    expect(app.email()).toBeNull();
    expect(await stored(TOKEN_KEY, USER_KEY)).toEqual([null, null]);

    biometricsControls.answerNext('user_cancel');
    await expect(app.signInWithBiometrics()).rejects.toMatchObject({ code: 'user_cancel' });
    expect(app.email()).toBeNull();
    await app.signInWithBiometrics();
    expect(app.email()).toBe(ANA);
  });

  test('a sign-out only locks the app, unless the device is to forget the account', async () => {
    const app = await startLocked();
    await app.signInWithBiometrics();
    await app.signOut();
    expect(await getStoredItem(REFRESH_TOKEN_KEY)).not.toBeNull();

    await app.signInWithBiometrics();
    await app.signOut({ forgetDevice: true });
    expect(await stored(REFRESH_TOKEN_KEY, BIOMETRIC_ENABLED_KEY)).toEqual([null, null]);
    await expect(app.signInWithBiometrics()).rejects.toThrow();
    expect(app.email()).toBeNull();
  });

  test("biometrics don't open an account that hasn't switched them on", async () => {
    const app = await startLocked();
    // The phone still holds the unit of an earlier driver. That mustn't lock anybody out.
    await setStoredItem(ACTIVE_UNIT_KEY, 'unidad-1');
    for (const leave of ['signOut', 'lockApp'] as const) {
      await app.signIn('mixta@example.com', DEMO_PASSWORD);
      await app[leave]();
      expect(app.email()).toBeNull();
      expect(await stored(REFRESH_TOKEN_KEY, BIOMETRIC_ENABLED_KEY)).toEqual([null, '1']);
      await expect(app.signInWithBiometrics()).rejects.toThrow('Entra con tu contraseña una vez');
    }
    await app.signIn(ANA, DEMO_PASSWORD);
    await app.signOut();
    await app.signInWithBiometrics();
    expect(app.email()).toBe(ANA);
  });

  test("an account without biometrics stays signed in after a restart, and biometrics don't open it", async () => {
    const app = await startLocked();
    const refreshToken = await getStoredItem(REFRESH_TOKEN_KEY);
    await app.signIn('mixta@example.com', DEMO_PASSWORD);
    // The service ends the session of the locked account. Otherwise it would send that user's
    // notifications to this phone.
    const renew = () => stranger(service)('POST', '/auth/refresh', { refreshToken });
    while ((await renew()).status !== 403)
      await new Promise((resolve) => void setTimeout(resolve, 5));
    const next = await startApp();
    expect(next.email()).toBe('mixta@example.com');
    await expect(next.signInWithBiometrics()).rejects.toThrow('Entra con tu contraseña una vez');
  });

  test('the data of a locked account is deleted when somebody else signs in, even after a restart', async () => {
    const left = jest.fn();
    const app = await startLocked();
    const stop = onAccountLeft(left);
    await app.signInWithBiometrics();
    expect(left).not.toHaveBeenCalled();
    await (await startApp()).signIn('mixta@example.com', DEMO_PASSWORD);
    expect(left).toHaveBeenCalledTimes(1);
    stop();
  });

  test('nobody else can sign in on a locked phone while its unit is at work', async () => {
    const driver = 'mixta@example.com';
    const open = await startApp();
    await open.signIn(driver, DEMO_PASSWORD);
    await open.enableBiometricLogin();
    const unit = service.world.units.get('unidad-mixta')!;
    startUnit(service.world, unit, 'trayecto-t-01', { lat: 9.7431, lng: -63.1779 });
    await setStoredItem(ACTIVE_UNIT_KEY, unit.id);

    const app = await startApp();
    const refusal = 'Finaliza el recorrido antes de cerrar sesión.';
    await expect(app.signIn(ANA, DEMO_PASSWORD)).rejects.toThrow(refusal);
    await expect(app.verify('ana@example.com', '123456')).rejects.toThrow(refusal);
    expect(app.email()).toBeNull();
    await app.signInWithBiometrics();
    const locked = await startApp();
    await locked.signIn(driver, DEMO_PASSWORD);
    expect(locked.email()).toBe(driver);

    // An old driver account is refused as a passenger. Trying it must not end its own session.
    const { accounts } = service.world;
    accounts.update(accounts.find(driver)!, { role: 'DRIVER', passenger: false });
    const mistaken = await startApp();
    await expect(mistaken.signIn(driver, DEMO_PASSWORD)).rejects.toThrow(refusal);
    await mistaken.signInWithBiometrics();

    stopUnit(service.world, unit);
    const free = await startApp();
    await free.signIn(ANA, DEMO_PASSWORD);
    expect(free.email()).toBe(ANA);
  });

  test('a locked phone at home is free for others while its driver works with another one', async () => {
    const open = await startApp();
    await open.signIn('mixta@example.com', DEMO_PASSWORD);
    await open.enableBiometricLogin();
    const unit = service.world.units.get('unidad-mixta')!;
    startUnit(service.world, unit, 'trayecto-t-01', { lat: 9.7431, lng: -63.1779 });

    const app = await startApp();
    await app.signIn(ANA, DEMO_PASSWORD);
    expect(app.email()).toBe(ANA);
  });

  test("only strong biometrics can be switched on, and the app can't be locked without them", async () => {
    const app = await startApp();
    await app.signIn(ANA, DEMO_PASSWORD);
    await expect(app.lockApp()).rejects.toThrow('Activa primero el ingreso biométrico');
    expect(app.email()).toBe(ANA);
    biometricsControls.setHardware({ strong: false });
    await expect(app.enableBiometricLogin()).rejects.toThrow('nivel de seguridad');
    expect(await getStoredItem(BIOMETRIC_ENABLED_KEY)).toBeNull();
  });

  test('a failing store does not open a locked app', async () => {
    await (await startApp()).signIn(ANA, DEMO_PASSWORD);
    await setStoredItem(BIOMETRIC_ENABLED_KEY, '1');
    secureStoreControls.failWith('busy');
    expect((await startApp()).email()).toBeNull();
    secureStoreControls.failWith(null);
  });

  test('when the service refuses a locked session, the app asks for the password and keeps biometrics on', async () => {
    const app = await startLocked();
    service.faults.next('/auth/me', { status: 403 });
    await expect(app.signInWithBiometrics()).rejects.toThrow(
      'La sesión de KELTO necesita una nueva verificación de contraseña.',
    );
    expect(await getStoredItem(BIOMETRIC_ENABLED_KEY)).toBe('1');
  });
});

test('after a sign-out the service forgets the session and the push token', async () => {
  const app = await startApp();
  await app.signIn(ANA, DEMO_PASSWORD);
  await setStoredItem(PUSH_TOKEN_KEY, 'SimulatedPushToken[abcdefgh]');
  const [refreshToken] = await stored(REFRESH_TOKEN_KEY);
  const before = service.faults.calls('/auth/logout');
  await app.signOut();
  expect(await stored(TOKEN_KEY, REFRESH_TOKEN_KEY, USER_KEY)).toEqual([null, null, null]);

  while (service.faults.calls('/auth/logout') === before) {
    await new Promise((resolve) => void setTimeout(resolve, 5));
  }
  expect(service.faults.calls('/client/push-token')).toBe(1);
  const renewal = stranger(service)('POST', '/auth/refresh', { refreshToken });
  expect(await renewal).toMatchObject({ status: 403 });
});

test.each([
  ['without a connection', () => reachabilityControls.set(false)],
  ['that it could not save', () => service.faults.next(/auth.logout/, { status: 503 })],
])('the service hears of a sign-out %s as soon as the connection returns', async (_, fail) => {
  const app = await startApp();
  await app.signIn(ANA, DEMO_PASSWORD);
  const { call } = await signInElsewhere(service, 'pasajera');
  const openSessions = async () => (await call('GET', '/client/security')).data.activeSessions;
  const before = await openSessions();
  fail();
  await app.signOut();
  await new Promise((resolve) => void setTimeout(resolve, 50));
  reachabilityControls.set(false);
  reachabilityControls.set(true);
  while ((await openSessions()) === before)
    await new Promise((resolve) => void setTimeout(resolve, 5));
});

test.each(['signOut', 'lockApp'] as const)('%s stops sharing the position', async (leave) => {
  const app = await startApp();
  await app.signIn(ANA, DEMO_PASSWORD);
  if (leave === 'lockApp') await app.enableBiometricLogin();
  locationControls.setPermission('granted', 'granted');
  expect((await startPassengerPickupTracking('ride-1')).background).toBe(true);
  await app[leave]();
  expect(await getStoredItem(ACTIVE_RIDE_TRACKING_KEY)).toBeNull();
  expect(backgroundLocationControls.running()).toEqual({});
});

test('a dead connection does not hold up a sign-out', async () => {
  const app = await startApp();
  await app.signIn(ANA, DEMO_PASSWORD);
  const revoke = jest.spyOn(webPush, 'revokeWebPush').mockReturnValue(new Promise(() => {}));
  const started = Date.now();
  await app.signOut();
  expect(revoke).toHaveBeenCalledWith(true);
  expect(Date.now() - started).toBeLessThan(4000);
  expect(app.email()).toBeNull();
  revoke.mockRestore();
});

test('the data of an account is deleted when another one signs in', async () => {
  const app = await startApp();
  await app.signIn(ANA, DEMO_PASSWORD);
  const left = jest.fn();
  const stop = onAccountLeft(left);
  await setStoredItem(APPLICATION_DRAFT_KEY, '{}');
  await app.signIn(ANA, DEMO_PASSWORD);
  expect(left).not.toHaveBeenCalled();
  expect(await getStoredItem(APPLICATION_DRAFT_KEY)).toBe('{}');
  await app.signIn('mixta@example.com', DEMO_PASSWORD);
  expect(left).toHaveBeenCalledTimes(1);
  await waitFor(async () => expect(await getStoredItem(APPLICATION_DRAFT_KEY)).toBeNull());
  stop();
});

test("a driver can't end their session in any way while their unit is at work", async () => {
  const app = await startApp();
  await app.signIn('mixta@example.com', DEMO_PASSWORD);
  const unit = service.world.units.get('unidad-mixta')!;
  startUnit(service.world, unit, 'trayecto-t-01', { lat: 9.7431, lng: -63.1779 });
  const passwords = { currentPassword: DEMO_PASSWORD, newPassword: 'otra-clave' };
  const roads = [
    () => app.signOut(),
    () => app.signOut({ forgetDevice: true }),
    () => app.signIn(ANA, DEMO_PASSWORD),
    () => app.signOutBy(() => tell('/client/security/revoke-sessions')),
    () => app.signOutBy(() => tell('/client/security/password', passwords, { method: 'PUT' })),
  ];
  for (const leave of roads) {
    await expect(leave()).rejects.toThrow('Finaliza el recorrido antes de cerrar sesión.');
  }
  // The same account may sign in again and keeps its session: the form may have failed after
  // biometrics had already opened the app.
  const session = await getStoredItem(REFRESH_TOKEN_KEY);
  await app.signIn('mixta@example.com', DEMO_PASSWORD);
  expect(await getStoredItem(REFRESH_TOKEN_KEY)).toBe(session);
  expect(app.email()).toBe('mixta@example.com');
  expect(await api('/auth/me')).toMatchObject({ email: 'mixta@example.com' });
  stopUnit(service.world, unit);
  await app.signOut();
  expect(app.email()).toBeNull();
});

test('nobody can replace the session of a driver at work from another page of the browser', async () => {
  const page = await startApp();
  await createSession().actions.signIn('mixta@example.com', DEMO_PASSWORD);
  const unit = service.world.units.get('unidad-mixta')!;
  startUnit(service.world, unit, 'trayecto-t-01', { lat: 9.7431, lng: -63.1779 });
  await expect(page.signIn(ANA, DEMO_PASSWORD)).rejects.toThrow('Finaliza el recorrido');
  expect(await api('/auth/me')).toMatchObject({ email: 'mixta@example.com' });
  await page.signIn('mixta@example.com', DEMO_PASSWORD);
  expect(page.email()).toBe('mixta@example.com');
});

test.each(['here', 'elsewhere'])(
  'no destinations stay on the device after a session was ended %s',
  async (where) => {
    const app = await startApp();
    await app.signIn(ANA, DEMO_PASSWORD);
    const key = ridePlacesKey('cuenta-pasajera');
    await setStoredItem(key, JSON.stringify({ recent: ['Calle Monagas 12'] }));
    if (where === 'here') await app.signOut();
    else {
      await (await signInElsewhere(service, ANA)).call('POST', '/client/security/revoke-sessions');
      await startApp();
    }
    expect(await getStoredItem(key)).toBeNull();
  },
);

test("the session of the driver's former app is taken over", async () => {
  await (await startApp()).signIn(ANA, DEMO_PASSWORD);
  const [token, refreshToken] = await stored(TOKEN_KEY, REFRESH_TOKEN_KEY);
  await Promise.all([TOKEN_KEY, REFRESH_TOKEN_KEY, USER_KEY].map(deleteStoredItem));
  await setStoredItem(LEGACY_TOKEN_KEY, token ?? '');
  await setStoredItem(LEGACY_REFRESH_TOKEN_KEY, refreshToken ?? '');
  expect((await startApp()).email()).toBe(ANA);
  expect(await stored(LEGACY_TOKEN_KEY, LEGACY_REFRESH_TOKEN_KEY)).toEqual([null, null]);

  await setStoredItem(LEGACY_BIOMETRIC_ENABLED_KEY, '1');
  expect((await startApp()).email()).toBeNull();
  expect(await getStoredItem(BIOMETRIC_ENABLED_KEY)).toBe('1');
});
