import { fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { payLastTrip } from '@/backend/testing/people';
import { onSessionEnded } from '@/core/session/session';
import { motionControls } from '@/device/motion/index.simulated';
import { accountRide } from '@/passenger/ride/live/liveRide';
import { DEMO_PASSWORD } from '@/testing/localService';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { SecurityPage } from './Security';

const service = serviceInTests();
const ANA = 'pasajera@example.com';
beforeEach(() => motionControls.setReduced(true));

const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }));
const type = (name: string, text: string) =>
  fireEvent.changeText(screen.getByLabelText(name), text);

async function open() {
  const page = await openScreen('passenger/(tabs)/profile/security', SecurityPage, {
    as: ANA,
    neighbours: ['index'],
  });
  await screen.findByText('Cuenta protegida');
  return page;
}

test('a new password signs the user out and is reported once, even if its answer is lost', async () => {
  const ended = jest.fn();
  const stop = onSessionEnded(ended);
  const { leadsTo } = await open();
  press(/^Cambiar contraseña/);
  type('Contraseña actual', 'equivocada');
  type('Nueva contraseña', '1234567');
  press('Actualizar contraseña');
  await screen.findByText('Contraseña corta');
  press('Entendido');
  await waitFor(() => expect(screen.queryByText('Contraseña corta')).not.toBeOnTheScreen());
  type('Nueva contraseña', '12345678');
  type('Repite la contraseña', '12345678');
  press('Actualizar contraseña');
  await screen.findByText('Tu contraseña actual no es correcta.');

  type('Contraseña actual', DEMO_PASSWORD);
  service.faults.next('/client/security/password', { lostAnswer: true });
  press('Actualizar contraseña');
  await leadsTo('/');
  await screen.findByText('Contraseña actualizada');
  stop();
  expect(ended).not.toHaveBeenCalled();
});

test('deleting the account first says what is lost, and then signs the user out', async () => {
  payLastTrip(service);
  const { leadsTo } = await open();
  press(/^Eliminar mi cuenta/);
  await screen.findByText(/Perderás tu saldo de \$\d+\.\d\d\./);
  const { id } = service.world.accounts.find(ANA)!;
  type('Contraseña actual', DEMO_PASSWORD);
  type('Escribe ELIMINAR', 'eliminar ');
  expect(screen.getByRole('button', { name: 'Eliminar definitivamente' })).toBeDisabled();
  type('Escribe ELIMINAR', 'eliminar');
  const ride = accountRide();
  service.faults.next('/client/account', { status: 503 });
  service.faults.next('/client/security', { status: 503 });
  press('Eliminar definitivamente');
  await screen.findByRole('alert');
  expect(screen.queryByText('Cuenta eliminada')).toBeNull();

  press('Eliminar definitivamente');
  await leadsTo('/');
  await screen.findByText('Cuenta eliminada');
  // The next user doesn't get the ride of this account.
  expect(accountRide()).not.toBe(ride);
  expect(service.world.accounts.get(id)?.name).toBe('Usuario eliminado');
});

test('all sessions are closed after a confirmation, and a failure is reported', async () => {
  const { leadsTo } = await open();
  service.faults.next('/client/security/revoke-sessions', { status: 409, message: 'Hoy no.' });
  press(/^Sesiones activas/);
  fireEvent.press(await screen.findByRole('button', { name: 'Cerrar sesiones' }));
  await screen.findByText('Hoy no.');
  press('Entendido');
  await waitFor(() => expect(screen.queryByText('Hoy no.')).not.toBeOnTheScreen());
  press(/^Sesiones activas/);
  fireEvent.press(await screen.findByRole('button', { name: 'Cerrar sesiones' }));
  await leadsTo('/');
  await screen.findByText('Sesiones cerradas');
});
