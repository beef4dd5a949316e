import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';
import { RefreshControl } from 'react-native';

import { cancelRide, createRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { motionControls } from '@/device/motion/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { Notifications } from './Notifications';

const service = serviceInTests();

beforeEach(() => {
  motionControls.setReduced(true);
  const { world } = service;
  const account = world.accounts.find('pasajera@example.com')!;
  const tell = (title: string, message: string) =>
    world.raise({ type: 'service-notice', account, kind: 'WARNING', title, message });
  tell('Desvío', 'La avenida Bolívar está cerrada.');
  cancelRide(world, createRide(world, account.id, sampleRide()), 'Cambio de planes');
  tell('Más unidades', 'Entre las 4 y las 7.');
});

const open = () =>
  openScreen('passenger/(tabs)/profile/notifications', Notifications, {
    as: 'pasajera@example.com',
    neighbours: ['passenger/(tabs)/routes/index'],
  });
const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }));

test('a service notice opens in a dialog and counts as read, another row opens its screen', async () => {
  const { leadsTo } = await open();
  await screen.findByText('3 pendientes');
  screen.getByText('3 resultados en esta vista');
  press(/^Desvío/);
  screen.getByText('Comunicado de KELTO');
  press('Entendido');
  expect(screen.queryByText('Comunicado de KELTO')).toBeNull();
  await screen.findByText('2 pendientes');

  press(/^Tu viaje fue cancelado/);
  await leadsTo('/passenger/routes');
});

test('notifications can be deleted, filtered, marked as read and cleared', async () => {
  await open();
  await screen.findByText('3 pendientes');
  press('Eliminar la alerta Desvío');
  await screen.findByText('2 pendientes');
  press(/^Viajes/);
  screen.getByText('1 resultado en esta vista');
  press('Leer todas');
  await screen.findByText('Todo al día');
  fireEvent.press(screen.getByText('Solo no leídas'));
  screen.getByText('No tienes alertas pendientes');

  press('Limpiar leídas');
  await screen.findByText('Se eliminarán 2 alertas ya revisadas.');
  press('Limpiar');
  await waitFor(() => expect(screen.queryByText('Limpiar leídas')).not.toBeOnTheScreen());
});

test('a failed first load can be repeated, and a later failure keeps the list', async () => {
  const PATH = '/client/notifications';
  service.faults.next(PATH, { status: 404, message: 'Hoy no.' });
  await open();
  await screen.findByText('Hoy no.');
  press('Reintentar');
  await screen.findByText('3 pendientes');

  service.faults.always(PATH, { status: 404 });
  const before = service.faults.calls(PATH);
  const pull = () => screen.UNSAFE_getByType(RefreshControl).props;
  await act(async () => pull().onRefresh());
  await waitFor(() => expect(service.faults.calls(PATH)).toBe(before + 1));
  await waitFor(() => expect(pull().refreshing).toBe(false));
  screen.getByText('3 pendientes');
});
