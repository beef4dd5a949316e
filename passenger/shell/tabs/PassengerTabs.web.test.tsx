/*
 * Runs the passenger tabs in a browser DOM, with a small map from file names to components in
 * place of real route files. Each test shows the app at the home, presses tabs or calls the
 * router, and then reads the paragraphs in the document. A placeholder page prints its own route
 * name, so the text tells which pages are mounted and which of them are visible.
 */
import { ExpoRoot, router } from 'expo-router';
import { act, type ReactNode } from 'react';

import { KeltoThemeProvider } from '@/passenger/kit/KeltoThemeProvider';
import { show } from '@/testing/browserPage';

import { ProfileStackLayout } from '../PassengerStack';
import { PassengerTabs } from './PassengerTabs';

// Icons wait for a font that never loads here.
jest.mock('@/core/ui/Icon', () => ({ Icon: () => null }));
// With reduced motion, useFocusMotion sets the final pose as soon as the promise answers. The
// tests can then read the scale without waiting for an animation.
jest.mock('@/device/motion', () => ({
  motion: { isReduced: async () => true, onChange: () => () => undefined },
}));
jest.mock('@/core/session/AuthProvider', () => ({
  useAuth: () => ({ loading: false, user: { id: 'ana', role: 'CLIENT' } }),
}));
jest.mock('../notifications/NotificationCenterBridge', () => ({
  NotificationCenterBridge: () => null,
}));
jest.mock('@/passenger/wallet/fare/FareConfirmation', () => ({ FareConfirmation: () => null }));

const TABS = ['index', 'wallet', 'routes', 'activity', 'profile/index', 'profile/edit'];
const OTHERS = ['qr', 'tracking', 'shared', 'place-picker'];
/**
 * The entries for the home and the layouts are set further down. The context looks a page up only
 * when it is asked for, so it gets those later values.
 */
const pages: Record<string, () => ReactNode> = Object.fromEntries(
  [...TABS, ...OTHERS].map((name) => [`./passenger/${name}.tsx`, () => <p>{name}</p>]),
);
/**
 * The flag is read on each render, so a test can let the home fail first and recover later without
 * a new page map.
 */
const home = { isBroken: false };
pages['./passenger/index.tsx'] = () => {
  if (home.isBroken) throw new Error();
  return <p>index</p>;
};
pages['./passenger/profile/_layout.tsx'] = ProfileStackLayout;
pages['./passenger/_layout.tsx'] = () => (
  <KeltoThemeProvider>
    <PassengerTabs />
  </KeltoThemeProvider>
);
/**
 * The router expects the shape of a bundler's require.context: a function that returns a module
 * for a file name, with keys, resolve and id attached to it.
 */
const context = Object.assign((file: string) => ({ default: pages[file] }), {
  keys: () => Object.keys(pages),
  resolve: (file: string) => file,
  id: 'pages',
});

/** The pages that touch, keyboard and screen readers can reach. */
const shown = () =>
  [...document.querySelectorAll('p')]
    .filter((page) => !page.closest('[style*="display: none"]'))
    .map((page) => page.textContent);

/** The tabs whose icon is raised. */
const raised = () =>
  [...document.querySelectorAll('[role=tab]')]
    .filter((tab) => tab.querySelector('[style*="scale(1.08)"]'))
    .map((tab) => tab.textContent);

/**
 * The async act lets promises that the click starts, such as the question about reduced motion,
 * settle before the test goes on. An unknown name clicks nothing, so only the expectation after it
 * can notice a wrong label.
 */
const press = (name: string) =>
  act(async () => {
    const tabs = [...document.querySelectorAll<HTMLElement>('[role=tab]')];
    tabs.find(({ textContent }) => textContent === name)?.click();
  });

test('even without an animation, the old tab’s page is hidden and its icon isn’t raised', async () => {
  // The context returns modules and not promises, so the routes have to be loaded synchronously.
  process.env.EXPO_ROUTER_IMPORT_MODE = 'sync';
  await show(<ExpoRoot context={context} location="/passenger" />);
  expect(shown()).toEqual(['index']);
  expect(raised()).toEqual(['Inicio']);
  await press('Saldo');
  expect(shown()).toEqual(['wallet']);
  expect(raised()).toEqual(['Saldo']);
});

test('the tab “Perfil” leaves only the first page of the profile open', async () => {
  process.env.EXPO_ROUTER_IMPORT_MODE = 'sync';
  await show(<ExpoRoot context={context} location="/passenger" />);
  // Unlike `shown`, this also lists hidden pages, so it tells what is still mounted in the stacks.
  const open = () => [...document.querySelectorAll('p')].map(({ textContent }) => textContent);
  const edit = () => act(async () => router.push('/passenger/profile/edit'));

  await edit();
  await press('Perfil');
  expect(open()).toEqual(['index', 'profile/index']);
  // Keep the DOM node of the profile's first page, to check later that it was kept and not mounted
  // anew.
  const [, page] = document.querySelectorAll('p');
  await edit();
  await press('Inicio');
  await press('Perfil');
  expect(open()).toEqual(['index', 'profile/index']);
  expect(page?.isConnected).toBe(true);
  // Going back from the profile leads to the home, not to the edit page that was closed.
  await act(async () => router.back());
  expect(shown()).toEqual(['index']);
});

test('“Volver a Inicio” loads the home again if it has failed', async () => {
  process.env.EXPO_ROUTER_IMPORT_MODE = 'sync';
  // React reports the error of the broken home with console.error, which would fill the test's
  // output.
  const log = jest.spyOn(console, 'error').mockImplementation(() => undefined);
  home.isBroken = true;
  await show(<ExpoRoot context={context} location="/passenger" />);
  expect(shown()).toEqual([]);
  // Repair the home before the click, because the click renders it again.
  home.isBroken = false;
  const buttons = [...document.querySelectorAll<HTMLElement>('[role=button]')];
  const back = buttons.find(({ textContent }) => textContent === 'Volver a Inicio');
  await act(async () => back?.click());
  expect(shown()).toEqual(['index']);
  log.mockRestore();
});
