import { router, useGlobalSearchParams } from 'expo-router';
import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';
import type { ReactNode } from 'react';
import { FlatList, RefreshControl } from 'react-native';

import { pauseUnit, recordFix } from '@/backend/units/units';
import { passengerQueries } from '@/core/data/queryClient';
import { appStateControls } from '@/device/app-state/index.simulated';
import { locationControls } from '@/device/location/index.simulated';
import { mapControls } from '@/device/map/MemoryMap';
import * as deviceLocation from '@/passenger/maps/deviceLocation';
import type { LocationResult } from '@/passenger/maps/deviceLocation';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';
import { alongRoute, ROUTE, workingUnit } from '@/testing/workingUnit';

import { Tracking } from './Tracking';

const service = serviceInTests();

beforeEach(() => {
  locationControls.setPermission('granted', 'denied');
  locationControls.moveTo({ latitude: 9.7457, longitude: -63.1832 });
});

const address = { params: {} };
function Frame({ children }: { children: ReactNode }) {
  address.params = useGlobalSearchParams();
  return children;
}
const open = (params: Record<string, string> = {}, who = 'pasajera') =>
  openScreen('passenger/(tabs)/tracking', Tracking, {
    as: `${who}@example.com`,
    neighbours: ['passenger/(tabs)/routes/[id]', 'passenger/(tabs)/routes/index'],
    params,
    Frame,
  });
const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }));
const marker = (code: string) => mapControls.markers().find(({ title }) => title === code);

test('a linked vehicle moves on the map, can get an alert and leads to its trayecto', async () => {
  const unit = workingUnit(service);
  const { leadsTo } = await open();
  // Shared links may name a trayecto by its code.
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

test.each([
  ['to the app', () => appStateControls.set('background'), () => appStateControls.set('active')],
  ['from another screen', () => router.push('/passenger/routes'), () => router.back()],
])('an alert uses the passenger’s new position after a return %s', async (_, leave, comeBack) => {
  const unit = workingUnit(service);
  await open();
  fireEvent.press(await screen.findByText(unit.code));
  await screen.findByText('Avisarme cuando se acerque');
  act(leave);
  const { lat, lng } = alongRoute(3000);
  await locationControls.moveTo({ latitude: lat, longitude: lng });
  const search = jest.spyOn(deviceLocation, 'getLocationResult');
  act(comeBack);
  await act(() => search.mock.results[0]?.value);
  search.mockRestore();
  // The screen takes a moment to come back to the front.
  fireEvent.press(await screen.findByRole('button', { name: 'Avisarme cuando se acerque' }));
  await screen.findByText('Alerta activa');
  expect(service.world.alertsForUnit(unit.id)).toMatchObject([{ lat, lng }]);
});

test('a filter keeps the chosen vehicle’s panel, but the end of its work closes it', async () => {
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

test('a notification opens a vehicle that began to work after the screen was last open', async () => {
  await open();
  await screen.findByText('No hay unidades transmitiendo');
  act(() => router.push('/passenger/routes'));
  const unit = workingUnit(service);
  void passengerQueries.invalidateQueries({ refetchType: 'none' });
  act(() => router.dismissTo(`/passenger/tracking?unitId=${unit.id}`));
  await screen.findByText(`${unit.code} · ${unit.plate}`);
});

test('working drivers don’t see their own vehicle, although the channel sends it to everybody', async () => {
  const unit = workingUnit(service);
  await open({}, 'mixta');
  await screen.findByText('Tiempo real activo');
  await screen.findByText('No hay unidades transmitiendo');
  expect(marker(unit.code)).toBeUndefined();
});

test('if the list can’t be loaded, the channel’s vehicles stay on the map', async () => {
  const unit = workingUnit(service);
  service.faults.always('/client/tracking', { status: 404, message: 'Hoy no.' });
  await open();
  await screen.findByText('Hoy no.');
  await waitFor(() => expect(marker(unit.code)).toBeDefined());
  service.faults.clear();
  press('Reintentar');
  await screen.findByText(unit.code);

  // A list that is shown stays when a later request fails.
  service.faults.always('/client/tracking', { status: 404, message: 'Hoy no.' });
  const asked = service.faults.calls('/client/tracking');
  fireEvent(screen.UNSAFE_getByType(RefreshControl), 'refresh');
  await waitFor(() => expect(service.faults.calls('/client/tracking')).toBeGreaterThan(asked));
  await act(() => new Promise((resolve) => setTimeout(resolve, 300)));
  screen.getByText(unit.code);
});

test('if a linked vehicle turns out to be gone, the next screen’s address stays the same', async () => {
  const path = '/client/tracking';
  service.faults.always(path, { delayMs: 1000 });
  const { leadsTo } = await open({ unitId: 'ninguna' });
  await waitFor(() => expect(service.faults.calls(path)).toBeGreaterThan(0));
  act(() => router.push('/passenger/routes'));
  await leadsTo('/passenger/routes');
  await act(() => new Promise((resolve) => setTimeout(resolve, 2000)));
  expect(address.params).toEqual({});
});

test('a slow first search doesn’t replace the position that a later one found', async () => {
  const search = jest.spyOn(deviceLocation, 'getLocationResult');
  const found = (latitude: number, label: string) =>
    ({ status: 'ready', coords: { latitude, longitude: -63.17 }, label }) as LocationResult;
  let endFirst = (_result: LocationResult) => {};
  search.mockReturnValueOnce(new Promise((resolve) => (endFirst = resolve)));
  await open();
  search.mockResolvedValueOnce(found(9.76, 'Calle 9'));
  press('Actualizar ubicación');
  await screen.findByText('Calle 9');
  await act(async () => endFirst(found(9.7, 'Calle 1')));
  screen.getByText('Calle 9');
  search.mockRestore();
});

test('a refused position is only asked for again with the button, which says what is missing', async () => {
  locationControls.setPermission('undetermined', 'denied');
  locationControls.answerPermission('deny');
  const { leadsTo } = await open();
  const answer = () => locationControls.permissions().foreground;
  await waitFor(() => expect(answer()).toBe('denied'));
  act(() => router.push('/passenger/routes'));
  await leadsTo('/passenger/routes');
  act(() => router.back());
  await leadsTo('/passenger/tracking');
  await act(() => new Promise((resolve) => setTimeout(resolve, 100)));
  expect(answer()).toBe('denied');

  locationControls.answerPermission('deny');
  press('Actualizar ubicación');
  await screen.findByText('Permite el acceso a tu ubicación');
});

test('the keyboard’s search key scrolls to the vehicles found, which are below the map', async () => {
  const unit = workingUnit(service);
  const scroll = jest.spyOn(FlatList.prototype, 'scrollToOffset').mockImplementation();
  const { layOut } = await open();
  await screen.findByText(unit.code);
  layOut();
  const field = screen.getByPlaceholderText('Ruta, unidad o placa');
  fireEvent.changeText(field, unit.plate);
  fireEvent(field, 'submitEditing');
  expect(scroll.mock.calls).toEqual([[{ offset: expect.closeTo(804) }]]);
  scroll.mockRestore();
});
