/*
 * Mounts the driver's theme provider around the passenger's and changes the mode through the
 * driver's context. `Modes` shows both modes as one text, the driver's first, and records each new
 * context value so that the tests can call its setters. The simulated phone is reset before each
 * test.
 */
import { act, render, screen, waitFor } from '@testing-library/react-native';
import { useEffect } from 'react';
import { Text } from 'react-native';

import { DRIVER_THEME_STORAGE_KEY, KELTO_THEME_STORAGE_KEY } from '@/core/storage/keys';
import { getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { secureStoreControls } from '@/device/secure-store/index.simulated';
import { resetPhone } from '@/device/simulated/phone';
import { KeltoThemeProvider, useKeltoTheme } from '@/passenger/kit/KeltoThemeProvider';

import { KeltoDriverThemeProvider, useKeltoDriverTheme } from './KeltoDriverThemeProvider';

type Driver = ReturnType<typeof useKeltoDriverTheme>;
const seen: Driver[] = [];

function Modes() {
  const driver = useKeltoDriverTheme();
  useEffect(() => void seen.push(driver), [driver]);
  return <Text>{`${driver.mode} ${useKeltoTheme().mode}`}</Text>;
}

/**
 * Read it anew for each call: `toggleTheme` is bound to the mode of the render that made it.
 */
const driver = () => seen.at(-1) as Driver;

const start = () =>
  render(
    <KeltoDriverThemeProvider>
      <KeltoThemeProvider>
        <Modes />
      </KeltoThemeProvider>
    </KeltoDriverThemeProvider>,
  );

beforeEach(resetPhone);

test('a choice holds for both sides of the app and for the next start', async () => {
  const first = start();
  await act(() => driver().toggleTheme());
  expect(screen.getByText('dark dark')).toBeTruthy();
  expect(await getStoredItem(KELTO_THEME_STORAGE_KEY)).toBe('dark');
  // The second start then gets a new provider instead of the state of the first.
  first.unmount();

  start();
  expect(await screen.findByText('dark dark')).toBeTruthy();
});

test('a choice from the old driver app is kept, and nothing is stored until there is a new one', async () => {
  await setStoredItem(DRIVER_THEME_STORAGE_KEY, 'dark');
  start();
  // Only the driver's side takes the old key, so the passenger's stays light.
  expect(await screen.findByText('dark light')).toBeTruthy();
  expect(await getStoredItem(KELTO_THEME_STORAGE_KEY)).toBeNull();
});

test('a choice that can’t be stored is reported, but still applies', async () => {
  start();
  secureStoreControls.failWith('full');
  // The rejection is expected inside `act`, which also applies the state change that comes with
  // it.
  await act(() => expect(driver().setMode('dark')).rejects.toThrow('full'));
  await waitFor(() => expect(screen.getByText('dark dark')).toBeTruthy());
  secureStoreControls.failWith(null);
});
