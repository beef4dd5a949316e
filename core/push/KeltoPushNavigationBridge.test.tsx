import { type Href, Redirect, router, Stack } from 'expo-router';
import { Tabs } from 'expo-router/js-tabs';
import { act, fireEvent, renderRouter, screen } from 'expo-router/testing-library';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { TextInput } from 'react-native';

import { api } from '@/core/api/client';
import { createSession } from '@/core/session/session';
import { appState, appStateControls } from '@/device/app-state/index.simulated';
import { createListeners } from '@/device/listeners';
import {
  notifications,
  notificationsControls as phone,
} from '@/device/notifications/index.simulated';
import { app } from '@/device/simulated/app';
import { resetPhone } from '@/device/simulated/phone';
import type { SessionUser } from '@/domain/session';

import { holdOperation } from './heldOperation';
import { KeltoPushNavigationBridge } from './KeltoPushNavigationBridge';

jest.mock('@/core/api/client', () => ({ api: jest.fn(async () => null) }));
jest.mock('@/core/session/AuthProvider', () => ({ useAuth: () => mockSession.use() }));

const both = { id: '1', role: 'CLIENT', status: 'ACTIVE', capabilities: { driver: true } };
const account = both as SessionUser;
const passenger: SessionUser = { id: '2', role: 'CLIENT', status: 'ACTIVE' };

const mockSession = {
  state: { user: null as SessionUser | null, loading: true },
  changes: createListeners<void>(),
  use: () => useSyncExternalStore(mockSession.changes.subscribe, () => mockSession.state),
  set(user: SessionUser | null) {
    mockSession.state = { user, loading: false };
    mockSession.changes.emit();
  },
};

/** Opens the next screen a moment after the sign-in, as the real one does after a call. */
function Login() {
  const { user } = mockSession.use();
  useEffect(() => {
    if (!user) return;
    const answer = setTimeout(() => router.replace('/home'), 50);
    return () => clearTimeout(answer);
  }, [user]);
  return null;
}

function Entry() {
  const { user, loading } = mockSession.use();
  return loading ? null : <Redirect href={user ? '/home' : '/login'} />;
}

const blank = () => null;

/** Keeps the typed text as long as it stays the same screen. */
function Field() {
  const [text, setText] = useState('');
  return <TextInput accessibilityLabel="Destino" value={text} onChangeText={setText} />;
}
const layout = () => <Stack />;

let opened: ReturnType<typeof renderRouter>;

function openApp(initialUrl: string) {
  opened = renderRouter(
    {
      _layout: () => (
        <>
          <KeltoPushNavigationBridge />
          <Stack />
        </>
      ),
      index: Entry,
      login: Login,
      home: blank,
      operation: blank,
      'passenger/_layout': layout,
      'passenger/quick-request': Field,
      'passenger/automatic-request': blank,
      'passenger/(tabs)/_layout': () => <Tabs backBehavior="history" />,
      'passenger/(tabs)/index': blank,
      'passenger/(tabs)/routes/_layout': layout,
      'passenger/(tabs)/routes/index': Field,
      'passenger/(tabs)/routes/[id]': blank,
      'passenger/(tabs)/profile/notifications': blank,
    },
    { initialUrl },
  );
}

// The router's test library has replaced the real clock with a fake one.
const settle = (ms = 0) => act(() => jest.advanceTimersByTimeAsync(ms));

async function tap(data: object, isDefaultAction = true) {
  const id = phone.receive({ title: 'Kelto', body: '', data: { ...data } });
  await act(async () => phone.tap(id, isDefaultAction));
  await settle();
}

const place = () => opened.getPathnameWithParams();
const screensOpen = () => {
  let depth = 1;
  while (router.canGoBack()) {
    act(() => router.back());
    depth += 1;
  }
  return depth;
};

beforeEach(() => {
  resetPhone();
  phone.setPermission('granted');
  notifications.presentInForeground();
  appStateControls.set('active');
  mockSession.state = { user: null, loading: true };
  jest.mocked(api).mockClear();
});

const unit = { targetMode: 'DRIVER', unitId: 'u-1', zoneName: 'Centro' };
const OPERATION = '/operation?unitId=u-1&zoneName=Centro';

test('a tap that started the app waits for the session and the first screen, then opens its own', async () => {
  const id = phone.receive({ title: 'Pasajero asignado', body: '', data: unit });
  app.close();
  phone.tap(id);
  openApp('/');
  await settle();
  expect(place()).toBe('/');

  act(() => mockSession.set(account));
  await settle();
  expect(place()).toBe(OPERATION);
  expect(await notifications.lastTap()).toBeNull();
  expect(screensOpen()).toBe(2);
  expect(place()).toBe('/home');
});

test('a tap while signed out opens its screen after the sign-in', async () => {
  mockSession.set(null);
  openApp('/login');
  await tap(unit);
  expect(place()).toBe('/login');

  act(() => mockSession.set(account));
  await settle(100);
  expect(place()).toBe(OPERATION);
  expect(screensOpen()).toBe(2);
});

test('a tap that is reported again on the return to the app opens only one screen', async () => {
  mockSession.set(account);
  openApp('/home');
  await settle();
  // The system keeps the last tap: although it was handled, the app gets it whenever it asks.
  jest.spyOn(notifications, 'clearLastTap').mockRejectedValueOnce(new Error('busy'));
  await tap(unit);
  appStateControls.set('background');
  act(() => appStateControls.set('active'));
  await settle();
  expect(appState.current()).toBe('active');
  expect(await notifications.lastTap()).not.toBeNull();
  expect(screensOpen()).toBe(2);
});

test('an operation screen that is already open is brought back, even from a home above it', async () => {
  mockSession.set(account);
  openApp('/home');
  await tap(unit);
  await tap(unit);
  expect(place()).toBe(OPERATION);
  await tap({ targetMode: 'DRIVER' });
  expect(place()).toBe('/home');
  await tap(unit);
  expect(place()).toBe(OPERATION);
  expect(screensOpen()).toBe(2);
});

test.each([
  ['/passenger/routes', '/passenger/(tabs)', '/passenger/routes'],
  ['/passenger/routes', '/passenger/(tabs)/routes/linea-4', '/passenger/routes'],
  ['/passenger/quick-request?quickNonce=1', null, '/passenger/quick-request'],
])('the plan on %s comes back as it was left (screen on top: %s)', async (planner, above, path) => {
  mockSession.set(account);
  openApp(planner);
  await settle();
  fireEvent.changeText(screen.getByLabelText('Destino'), 'Centro');
  if (above) act(() => router.navigate(above as Href));
  const depth = () => opened.getRouterState()?.routes.length;
  const before = depth();
  for (const id of ['a', 'b']) {
    await tap({ targetMode: 'PASSENGER', actionPath: `/passenger/(tabs)/routes?rate=${id}` });
    expect(opened.getPathname()).toBe(path);
    expect(opened.getSearchParams()).toMatchObject({ rate: id });
  }
  expect(screen.getAllByLabelText('Destino')).toHaveLength(1);
  expect(screen.getByLabelText('Destino').props.value).toBe('Centro');
  expect(depth()).toBe(before);
});

test('a notification brings back the open tabs, but opens new ones over a plan that is filled in', async () => {
  mockSession.set(account);
  openApp('/passenger/(tabs)');
  act(() => router.push('/passenger/automatic-request'));
  await tap({ type: 'RIDE_MATCHED' });
  expect(place()).toBe('/passenger/routes?view=live');
  act(() => router.back());
  expect(place()).toBe('/passenger');

  act(() => router.push('/passenger/quick-request?quickNonce=1'));
  await tap({ targetMode: 'PASSENGER' });
  expect(place()).toBe('/passenger/profile/notifications');
  act(() => router.back());
  expect(opened.getPathname()).toBe('/passenger/quick-request');
});

test('no notification opens a second home, or covers the operation screen of a driver with passengers', async () => {
  mockSession.set(account);
  openApp('/home');
  await tap(unit);
  const letGo = holdOperation();
  for (const data of [{ targetMode: 'DRIVER' }, { ...unit, unitId: 'u-2' }, { type: 'REFUND' }]) {
    await tap(data);
    expect(place()).toBe(OPERATION);
  }
  letGo();
  await tap({ targetMode: 'DRIVER' });
  await tap({ targetMode: 'DRIVER' });
  expect(place()).toBe('/home');
  expect(screensOpen()).toBe(1);
});

test('a sign-out removes all notifications, and a tap that is still waiting', async () => {
  mockSession.set(null);
  openApp('/login');
  phone.receive({ title: 'Kelto', body: '', data: {} });
  await tap(unit);
  const session = createSession();
  await act(async () => {
    const left = session.actions.signOut({ forgetDevice: true });
    await jest.advanceTimersByTimeAsync(5000);
    await left;
  });
  expect(phone.shown()).toEqual([]);
  act(() => mockSession.set(account));
  await settle(100);
  expect(place()).toBe('/home');
});

test('a tap that the system reports again, after it had ended the app, opens nothing', async () => {
  mockSession.set(account);
  openApp('/home');
  await tap(unit);
  expect(place()).toBe(OPERATION);
  opened.unmount();

  phone.startAgain();
  openApp('/home');
  await settle();
  expect(await notifications.lastTap()).not.toBeNull();
  expect(place()).toBe('/home');
});

test('a notification that replaced an answered one opens its screen, too', async () => {
  mockSession.set(account);
  openApp('/home');
  const tag = 'kelto-solicitud';
  for (const unitId of ['u-1', 'u-2']) {
    await settle(1000);
    phone.receive({ title: 'Nueva solicitud', body: '', data: { ...unit, unitId, tag } });
    await act(async () => phone.tap(tag));
    await settle();
    expect(place()).toBe(`/operation?unitId=${unitId}&zoneName=Centro`);
  }
});

test('only a tap on the notification itself opens a screen', async () => {
  mockSession.set(account);
  openApp('/home');
  await tap(unit, false);
  expect(place()).toBe('/home');
});

test('a notification for a mode that the account lacks opens nothing', async () => {
  mockSession.set(passenger);
  openApp('/passenger/(tabs)');
  await tap(unit);
  expect(place()).toBe('/passenger');
  await tap({ type: 'RIDE_MATCHED' });
  expect(place()).toBe('/passenger/routes?view=live');
});

test('a notification without a mode opens in the current one, even from the passenger home', async () => {
  mockSession.set(account);
  openApp('/passenger/(tabs)');
  await tap({});
  expect(place()).toBe('/passenger/profile/notifications');
});

test.each([
  [
    '/home',
    'n-1',
    [['/client/notifications/n-1/read', { method: 'PATCH', timeout: 20_000 }, false]],
  ],
  ['/home', 'n/1', []],
  ['/passenger/(tabs)', 'n-1', []],
])(
  'on %s, a tap on the notification %s sends the calls %j',
  async (from, notificationId, calls) => {
    mockSession.set(account);
    openApp(from);
    await tap({ type: 'RIDE_MATCHED', notificationId });
    expect(place()).toBe('/passenger/routes?view=live');
    expect(jest.mocked(api).mock.calls).toEqual(calls);
  },
);
