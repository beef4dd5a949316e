import { router } from 'expo-router';
import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { pauseUnit, recordFix } from '@/backend/units/units';
import { locationControls } from '@/device/location/index.simulated';
import { mapControls } from '@/device/map/MemoryMap';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';
import { alongRoute, ROUTE, workingUnit } from '@/testing/workingUnit';

import { Tracking } from './Tracking';

const service = serviceInTests();

beforeEach(() => {
  locationControls.setPermission('granted', 'denied');
  locationControls.moveTo({ latitude: 9.7457, longitude: -63.1832 });
});

const open = () =>
  openScreen('passenger/(tabs)/tracking', Tracking, {
    as: 'pasajera@example.com',
    neighbours: ['passenger/(tabs)/routes/[id]', 'passenger/(tabs)/routes/index'],
  });
const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }));
const marker = (code: string) => mapControls.markers().find(({ title }) => title === code);

test('a link chooses a vehicle; it drives on the map, is watched for, and leads to its route', async () => {
  const unit = workingUnit(service);
  const { leadsTo } = await open();
  // People hand on a route by its code.
  act(() => router.setParams({ routeId: ROUTE.code, unitId: unit.id }));
  await screen.findByText(`${unit.code} · ${unit.plate}`);
  await screen.findByText(`Unidades de ${ROUTE.code}`);
  await screen.findByText('Tiempo real activo');

  const to = alongRoute(650);
  await waitFor(() => expect(marker(unit.code)).toBeDefined());
  act(() => recordFix(service.world, unit, to));
  await waitFor(() => expect(marker(unit.code)?.coordinate.latitude).toBe(to.lat), {
    timeout: 15_000,
  });

  press('Avisarme cuando se acerque');
  await screen.findByText('Alerta activa');
  expect(service.world.alertsForUnit(unit.id)).toMatchObject([{ radiusMeters: 700 }]);
  press('Alerta activa');
  await screen.findByText('Avisarme cuando se acerque');

  press('Abrir recorrido');
  await leadsTo(`/passenger/routes/${ROUTE.id}`);
}, 30_000);

test('a hidden vehicle keeps its panel, one that stops working takes it along', async () => {
  const unit = workingUnit(service);
  await open();
  fireEvent.press(await screen.findByText(unit.code));
  const panel = await screen.findByText(`${unit.code} · ${unit.plate}`);
  press('Favoritas');
  await screen.findByText('No hay unidades con este filtro');
  expect(panel).toBeOnTheScreen();

  act(() => pauseUnit(service.world, unit));
  await waitFor(() => expect(panel).not.toBeOnTheScreen());
  press('Mostrar todas');
  await screen.findByText('No hay unidades transmitiendo');
});

test('a failed answer says so and leaves the channel’s vehicles on the map', async () => {
  const unit = workingUnit(service);
  service.faults.always('/client/tracking', { status: 404, message: 'Hoy no.' });
  await open();
  await screen.findByText('Hoy no.');
  await waitFor(() => expect(marker(unit.code)).toBeDefined());
  service.faults.clear();
  press('Reintentar');
  await screen.findByText(unit.code);
});
