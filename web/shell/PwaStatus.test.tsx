import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { WEB_PUSH_OWNER_KEY } from '@/core/storage/keys';
import { appStateControls } from '@/device/app-state/index.simulated';
import { installationControls } from '@/device/installation/index.simulated';
import { reachabilityControls } from '@/device/reachability/index.simulated';
import { webPush, webPushControls } from '@/device/web-push/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { PwaStatus } from './PwaStatus';

serviceInTests();

const DRIVER = { as: 'mixta@example.com' };
const OFFER = 'Recibe avisos de tus viajes';

/** The user looks at something else and then returns to the page. */
async function comeBack() {
  act(() => appStateControls.set('background'));
  await act(async () => appStateControls.set('active'));
}

test('alerts are offered, turned on, and then checked without any message', async () => {
  webPushControls.set({ worker: 'active' });
  await openScreen('home', PwaStatus, DRIVER);
  await screen.findByText(OFFER);
  fireEvent.press(screen.getByText('Activar'));
  await waitFor(() => expect(webPush.storage.getItem(WEB_PUSH_OWNER_KEY)).toBeTruthy());
  await comeBack();
  expect(screen.queryByText(/alertas|avisos/i)).toBeNull();
});

test('after refusing the permission, the user reads what to do and no longer gets a button', async () => {
  webPushControls.set({ worker: 'active', answer: 'denied' });
  await openScreen('home', PwaStatus, DRIVER);
  await screen.findByText(OFFER);
  fireEvent.press(screen.getByText('Activar'));
  await screen.findByText('Permite notificaciones de KELTO en los ajustes del navegador.');
  await screen.findByText('Permite alertas en tu navegador');
  expect(screen.queryByText('Activar')).toBeNull();

  webPushControls.set({ permission: 'granted' });
  await comeBack();
  await screen.findByText(OFFER);
});

test('on the operation screen, only a lost connection is reported', async () => {
  webPushControls.set({ worker: 'active' });
  installationControls.set({});
  await openScreen('operation', PwaStatus, DRIVER);
  act(() => reachabilityControls.set(false));
  await screen.findByText(/No confirmes viajes ni pagos/);
  expect(screen.queryByText(OFFER)).toBeNull();
  expect(screen.queryByText('KELTO web')).toBeNull();
  act(() => reachabilityControls.set(true));
  await waitFor(() => expect(screen.queryByText(/No confirmes/)).not.toBeOnTheScreen());
});

test('the app can be installed through the browser’s offer or by hand', async () => {
  installationControls.set({ isOffered: true });
  await openScreen('login', PwaStatus);
  fireEvent.press(await screen.findByText('Instalar'));
  fireEvent.press(await screen.findByText('Cómo instalar'));
  await screen.findByText(/^Abre web.localhost en Chrome o Edge/);
  act(() => installationControls.set({ isInstalled: true }));
  expect(screen.queryByText('KELTO web')).toBeNull();
});
