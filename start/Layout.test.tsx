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

// Only `useFonts` is replaced, so the other exports of the font module keep working for the code
// that imports them.
jest.mock('expo-font', () => ({ ...jest.requireActual('expo-font'), useFonts: jest.fn() }));
const fonts = (loaded: boolean, error: Error | null) =>
  jest.mocked(useFonts).mockReturnValue([loaded, error]);

const service = serviceInTests();
// Puts back the quick case, with fonts loaded and motion reduced, so a test that changes either
// doesn't affect the next one.
beforeEach(() => {
  fonts(true, null);
  motionControls.setReduced(true);
});

/** Shows the current path. */
const Place = () => <Text>{usePathname()}</Text>;

function startApp(location: string, screens = {}) {
  const places = { index: Place, mode: Place, login: Place, operation: Place };
  const root = { default: Layout, ErrorBoundary: RootError };
  // A test's own screens are spread last and so replace the path-printing ones of the same name.
  const routes = { _layout: root, ...places, ...screens };
  process.env.EXPO_ROUTER_IMPORT_MODE = 'sync';
  render(<ExpoRoot context={getMockContext(routes)} location={location} />);
}

/** Waits long enough for the app to read what the device has stored. */
const settle = () => act(() => new Promise((resolve) => void setTimeout(resolve, 400)));
const isCovered = () => screen.UNSAFE_queryByType(AnimatedDriverSplash) !== null;
const lifts = () => waitFor(() => expect(isCovered()).toBe(false));

test('the splash stays until the mode screen is complete, and then the app looks for updates', async () => {
  const checks = () => service.faults.calls('/app-update');
  // Counted as a difference, so that requests made before this test don't matter.
  const before = checks();
  startApp('/', { index: Index, mode: ModeScreen });
  layOut();
  await settle();
  layOut();
  await screen.findByLabelText('Elegir modo pasajero');
  // Waiting here gives the splash time to lift wrongly. The button can already be found, yet the
  // screen isn't complete until another round of layout.
  await settle();
  expect(isCovered()).toBe(true);
  expect(checks()).toBe(before);
  layOut();
  await lifts();
  await waitFor(() => expect(checks()).toBe(before + 1));
});

test('the splash stays over the entry, which only redirects', async () => {
  startApp('/');
  await settle();
  layOut();
  expect(isCovered()).toBe(true);
  act(() => router.replace('/login'));
  await lifts();
});

test.each([
  ['waits for the fonts', null],
  ['doesn’t wait for fonts that can’t be loaded', new Error('No such file')],
])('the splash %s', async (_name, problem) => {
  fonts(false, problem);
  startApp('/login');
  await settle();
  layOut();
  // With no error, `useAppFonts` stays false and the splash remains. With an error it returns true
  // although `loaded` is false, so the splash lifts.
  expect(isCovered()).toBe(problem === null);
});

test('without reduced motion, the splash stays a moment longer', async () => {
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

test('the screens of an ended session don’t start working for the next account', async () => {
  const alive = new Set<string>();
  let session: ReturnType<typeof useAuth>;
  // Each call makes a separate component. The workers share `session`, which holds the value from
  // the latest render.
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

test('the back button asks once before it closes the app, and only on root screens', async () => {
  startApp('/login');
  await screen.findByText('/login');
  expect(backButtonControls.press()).toBe(false);

  act(() => router.replace('/mode'));
  await screen.findByText('/mode');
  // The second press comes while the question is open. It is still handled, but opens no second
  // dialog, or `getByText` would find two matches and throw.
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

test('a screen that fails to render offers another try', async () => {
  const log = jest.spyOn(console, 'error').mockImplementation(() => undefined);
  let isBroken = true;
  startApp('/login', {
    login: () => {
      if (isBroken) throw new TypeError('x of undefined');
      return <Place />;
    },
  });
  const retry = await screen.findByText('Reintentar');
  // Repaired before the press, because the retry renders the screen again.
  isBroken = false;
  fireEvent.press(retry);
  await screen.findByText('/login');
  log.mockRestore();
});
