import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { Modal } from 'react-native';

import { STORE_LISTING_URL } from '@/core/settings';
import { updateDismissedKey } from '@/core/storage/keys';
import { KeltoDriverThemeProvider } from '@/core/theme/KeltoDriverThemeProvider';
import { appInfoControls } from '@/device/app-info/index.simulated';
import { linksControls } from '@/device/links/index.simulated';
import { plainStoreControls } from '@/device/plain-store/index.simulated';
import { serviceInTests } from '@/testing/serviceInTests';

import { KeltoPlayUpdateGate } from './KeltoPlayUpdateGate';

// Tests have no screen whose insets could be measured, and the real provider waits for them.
jest.mock(
  'react-native-safe-area-context',
  () => jest.requireActual('react-native-safe-area-context/jest/mock').default,
);

const service = serviceInTests();

beforeEach(() => {
  appInfoControls.set({ buildNumber: 40 });
});
afterEach(() => jest.restoreAllMocks());

async function start(minimumBuild: number) {
  const android = { packageName: 've.kelto.app', latestBuild: 41, minimumBuild };
  service.faults.always('/app-update', { body: JSON.stringify({ ok: true, android }) });
  const gate = (enabled: boolean) => (
    <KeltoDriverThemeProvider>
      <KeltoPlayUpdateGate enabled={enabled} />
    </KeltoDriverThemeProvider>
  );
  const fetched = jest.spyOn(globalThis, 'fetch');
  const { rerender } = render(gate(false));
  expect(fetched).not.toHaveBeenCalled();
  rerender(gate(true));
  await screen.findByText('Nueva: 41');
}

const back = () => fireEvent(screen.UNSAFE_getByType(Modal), 'requestClose');

test('an optional update can be put off with the back button', async () => {
  await start(39);
  expect(screen.getByText('Nueva versión de Kelto')).toBeTruthy();
  back();
  expect(screen.queryByText('Nueva: 41')).toBeNull();
  await waitFor(() => expect(plainStoreControls.contents()).toHaveProperty(updateDismissedKey(41)));
});

test('a required update leads to the store and nowhere else', async () => {
  jest.spyOn(console, 'warn').mockImplementation();
  await start(41);
  expect(screen.getByText('Esta versión necesita actualizarse para seguir usándose.')).toBeTruthy();
  expect(screen.queryByText('Más tarde')).toBeNull();
  back();

  const button = screen.getByRole('button', { name: 'Actualizar en Google Play' });
  linksControls.setMissing(['https:']);
  await act(async () => fireEvent.press(button));
  expect(linksControls.opened()).toEqual([]);
  linksControls.setMissing([]);
  await act(async () => fireEvent.press(button));
  expect(linksControls.opened()).toEqual([STORE_LISTING_URL]);
  expect(plainStoreControls.contents()).toEqual({});
});
