import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { appStateControls } from '@/device/app-state/index.simulated';
import { motionControls } from '@/device/motion/index.simulated';
import { notificationsControls } from '@/device/notifications/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { notificationStatus, savedMessage } from './preferenceRules';
import { PreferencesPage } from './Preferences';

const service = serviceInTests();
beforeEach(() => motionControls.setReduced(true));

const open = async () => {
  await openScreen('passenger/(tabs)/profile/preferences', PreferencesPage, {
    as: 'pasajera@example.com',
  });
  await screen.findByText('Kelto a tu manera');
};
const turn = (name: string, isOn: boolean) =>
  fireEvent(screen.getByLabelText(name), 'valueChange', isOn);
const saveButton = () => screen.queryByRole('button', { name: 'Guardar cambios' });

test('turning alerts off turns quiet mode off too, and only real changes can be saved', async () => {
  await open();
  turn('Modo silencioso', true);
  turn('Alertas del servicio', false);
  turn('Alertas del servicio', true);
  expect(saveButton()).toBeNull();
  turn('Alertas del servicio', false);
  fireEvent.press(saveButton()!);
  await screen.findByText('Preferencias guardadas');
  const account = service.world.accounts.find('pasajera@example.com')!;
  expect(account.preferences).toMatchObject({ alerts: false, quiet: false });
  // Without alerts, the passenger isn't asked for the permission to show notifications.
  expect(notificationsControls.promptsShown()).toBe(0);
  await waitFor(() => expect(saveButton()).not.toBeOnTheScreen());
});

test('if the phone blocks notifications, the page says so and leads to the settings', async () => {
  notificationsControls.setPermission('blocked');
  await open();
  await screen.findByText('Notificaciones bloqueadas por el teléfono');
  turn('Sugerencias cercanas', false);
  fireEvent.press(saveButton()!);
  await screen.findByRole('button', { name: 'Abrir Ajustes' });

  // The passenger allows them in the settings and comes back.
  act(() => appStateControls.set('background'));
  notificationsControls.setPermission('granted');
  act(() => appStateControls.set('active'));
  await screen.findByText('Alertas activas');
});

test.each([
  [{ alerts: false, quiet: true }, 'denied', 'Alertas push desactivadas'],
  [{ alerts: true, quiet: true }, 'unavailable', 'Notificaciones no disponibles aquí'],
  [{ alerts: true, quiet: true }, 'undetermined', 'Comprobando permisos'],
  [{ alerts: true, quiet: true }, 'granted', 'Modo silencioso activo'],
  [{ alerts: true, quiet: false }, 'granted', 'Alertas activas'],
] as const)('the status for %j with the permission "%s"', (flags, permission, title) => {
  expect(notificationStatus(flags, permission).title).toBe(title);
});

test('the confirmation depends on quiet mode', () => {
  expect(savedMessage({ alerts: true, quiet: true })).toContain('sin sonido');
  expect(savedMessage({ alerts: true, quiet: false })).toContain('importantes');
});
