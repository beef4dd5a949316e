import { render } from '@testing-library/react-native';
import { useFonts } from 'expo-font';
import { ExpoRoot, router, usePathname } from 'expo-router';
import { act, fireEvent, getMockContext, screen, waitFor } from 'expo-router/testing-library';
import { useEffect } from 'react';
import { Text } from 'react-native';

import { useAuth } from '@/core/session/AuthProvider';
import { backButtonControls } from '@/device/back-button/index.simulated';
import { motionControls } from '@/device/motion/index.simulated';
import { DEMO_PASSWORD } from '@/testing/localService';
import { layOut } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { AnimatedDriverSplash } from './AnimatedDriverSplash';
import { Index } from './Entry';
import Layout from './Layout';
import { ModeScreen } from './mode/ModeScreen';
import { RootError } from './RootError';

jest.mock('expo-font', () => ({ ...jest.requireActual('expo-font'), useFonts: jest.fn() }));
const fonts = (loaded: boolean, error: Error | null) =>
  jest.mocked(useFonts).mockReturnValue([loaded, error]);

const service = serviceInTests();
beforeEach(() => {
  fonts(true, null);
  motionControls.setReduced(true);
});

/** Says where the user is. */
const Place = () => <Text>{usePathname()}</Text>;

function startApp(location: string, screens = {}) {
  const places = { index: Place, mode: Place, login: Place, operation: Place };
  const root = { default: Layout, ErrorBoundary: RootError };
  const routes = { _layout: root, ...places, ...screens };
  process.env.EXPO_ROUTER_IMPORT_MODE = 'sync';
  render(<ExpoRoot context={getMockContext(routes)} location={location} />);
}

/** Long enough for the device to tell what it has stored. */
const settle = () => act(() => new Promise((resolve) => void setTimeout(resolve, 400)));
const isCovered = () => screen.UNSAFE_queryByType(AnimatedDriverSplash) !== null;
const lifts = () => waitFor(() => expect(isCovered()).toBe(false));

test('the start picture lifts over a whole mode screen, and then the store is asked', async () => {
  const checks = () => service.faults.calls('/app-update');
  const before = checks();
  startApp('/', { index: Index, mode: ModeScreen });
  layOut();
  await settle();
  layOut();
  await screen.findByLabelText('Elegir modo pasajero');
  await settle();
  expect(isCovered()).toBe(true);
  expect(checks()).toBe(before);
  layOut();
  await lifts();
  await waitFor(() => expect(checks()).toBe(before + 1));
});

test('the start picture never lifts over the entry', async () => {
  startApp('/');
  await settle();
  layOut();
  expect(isCovered()).toBe(true);
  act(() => router.replace('/login'));
  await lifts();
});

test.each([
  ['are waited for', null],
  ['hold nobody when they can’t be had', new Error('No such file')],
])('the app’s letters %s', async (_name, problem) => {
  fonts(false, problem);
  startApp('/login');
  await settle();
  layOut();
  expect(isCovered()).toBe(problem === null);
});

test('where movement is welcome the start picture takes its time', async () => {
  motionControls.setReduced(false);
  startApp('/login');
  await settle();
  layOut();
  expect(isCovered()).toBe(true);
  await lifts();
});

test('a link to a driver’s screen leads a signed-out user to the entry', async () => {
  startApp('/operation?unitId=unidad-1');
  await screen.findByText('/');
});

test('no screen of an ended session comes alive under the next account', async () => {
  const alive = new Set<string>();
  let session: ReturnType<typeof useAuth>;
  const worker = (name: string) =>
    function Worker() {
      session = useAuth();
      const owner = session.user?.email ?? 'nobody';
      useEffect(() => {
        const work = `${name} of ${owner}`;
        alive.add(work);
        return () => void alive.delete(work);
      }, [owner]);
      return <Text>{name}</Text>;
    };
  startApp('/login', {
    login: worker('login'),
    home: worker('home'),
    operation: worker('operation'),
  });
  await screen.findByText('login');
  await act(() => session.signIn('mixta@example.com', DEMO_PASSWORD, 'DRIVER'));
  act(() => router.push('/home'));
  act(() => router.push('/operation'));
  await waitFor(() => expect([...alive]).toContain('operation of mixta@example.com'));

  await act(() => session.signOut({ forgetDevice: true }));
  await screen.findByText('/');
  await act(() => session.signIn('conductor@example.com', DEMO_PASSWORD, 'DRIVER'));
  expect([...alive]).toEqual([]);
});

test('the back button asks once before it leaves the app, and only where nothing is behind', async () => {
  startApp('/login');
  await screen.findByText('/login');
  expect(backButtonControls.press()).toBe(false);

  act(() => router.replace('/mode'));
  await screen.findByText('/mode');
  const press = () => act(() => void expect(backButtonControls.press()).toBe(true));
  press();
  press();
  fireEvent.press(screen.getByText('Seguir en KELTO'));
  await waitFor(() => expect(screen.queryByText('¿Salir de KELTO?')).not.toBeOnTheScreen());
  expect(backButtonControls.exits()).toBe(0);

  press();
  fireEvent.press(await screen.findByText('Salir'));
  await waitFor(() => expect(backButtonControls.exits()).toBe(1));
});

test('a screen that fails to draw leaves a way to try again', async () => {
  const log = jest.spyOn(console, 'error').mockImplementation(() => undefined);
  let isBroken = true;
  startApp('/login', {
    login: () => {
      if (isBroken) throw new TypeError('x of undefined');
      return <Place />;
    },
  });
  const retry = await screen.findByText('Reintentar');
  isBroken = false;
  fireEvent.press(retry);
  await screen.findByText('/login');
  log.mockRestore();
});
