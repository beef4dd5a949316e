import { act, fireEvent, screen } from 'expo-router/testing-library';

import { appStateControls } from '@/device/app-state/index.simulated';
import { motionControls } from '@/device/motion/index.simulated';
import { line, post, UNIT_ID } from '@/testing/driverAtWork';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';
import { workingUnit } from '@/testing/workingUnit';

import DriverWebHome from './DriverWebHome';

const service = serviceInTests();

async function press(name: string | RegExp) {
  const [button] = await screen.findAllByRole('button', { name });
  if (!button) throw new Error(`${name} is not there`);
  await act(async () => void fireEvent.press(button));
}

async function openHome(email: string) {
  motionControls.setReduced(true);
  const app = await openScreen('home', DriverWebHome, {
    as: email,
    neighbours: ['operation', 'index'],
  });
  await screen.findByText('Mi actividad');
  // Wait until everything has appeared.
  await act(() => new Promise((resolve) => void setTimeout(resolve, 300)));
  return app;
}

test('the home asks for what is missing, and then leads to the operation screen', async () => {
  const app = await openHome('mixta@example.com');
  await press('Preparar jornada');
  await press('Hacia Tipuro');
  await press('Preparar jornada en el mapa');
  await app.leadsTo('/operation');
});

test('the map can still be opened if the directions fail to load', async () => {
  service.faults.always('/driver/work-zones', { status: 503 });
  const app = await openHome('mixta@example.com');
  await screen.findByText(/^HTTP 503: .* · Reintentar$/, undefined, { timeout: 12_000 });
  await press('Preparar jornada');
  await press('Abrir mapa');
  await app.leadsTo('/operation');
});

test('a list that hasn’t loaded isn’t described as empty', async () => {
  service.faults.always('/driver/trayectos', { status: 503, message: 'Ahora no.' });
  await openHome('mixta@example.com');
  await press('Elegir');
  await screen.findByLabelText('Cargando');
  expect(screen.queryByText('No hay trayectos publicados')).toBeNull();
  await screen.findByText('Ahora no.', undefined, { timeout: 12_000 });
  expect(screen.queryByText('No hay trayectos publicados')).toBeNull();
});

test('a running workday can still be opened if the account fails to load again', async () => {
  workingUnit(service);
  const app = await openHome('mixta@example.com');
  service.faults.always('/driver/me', { status: 503 });
  act(() => appStateControls.set('background'));
  act(() => appStateControls.set('active'));
  await screen.findByText('No pudimos cargar tu operación', undefined, { timeout: 12_000 });
  await press('Abrir mapa de operación');
  await app.leadsTo('/operation');
});

test('a user without a driver’s account can sign out', async () => {
  const app = await openHome('pasajera@example.com');
  await act(async () => void fireEvent.press(screen.getByRole('tab', { name: 'Perfil' })));
  await press(/^Cerrar sesión/);
  await press('Salir');
  await app.leadsTo('/');
});

test('a driver with two units continues with that of the last workday, even after a reload', async () => {
  const first = service.world.units.get(UNIT_ID)!;
  service.world.units.add({ ...first, id: 'otra', code: 'KEL-99', plate: 'ZZ999ZZ' });
  await openHome('mixta@example.com');
  const comeBack = () =>
    act(async () => {
      appStateControls.set('background');
      appStateControls.set('active');
    });
  await post('/driver/units/otra/start', { routeId: 'trayecto-t-01', ...line[0] });
  await comeBack();
  await screen.findByText('DISPONIBLE');
  await post('/driver/units/otra/stop');
  await comeBack();
  await screen.findByText('FUERA DE LÍNEA');
  screen.getByText(/^ZZ999ZZ/);
  screen.unmount();
  await openHome('mixta@example.com');
  await screen.findByText(/^ZZ999ZZ/);
});
