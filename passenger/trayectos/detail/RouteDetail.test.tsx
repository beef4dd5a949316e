/*
 * Opens the route page as a signed-in passenger and drives it through presses, against a service
 * whose world and failures the tests control. The simulated map, share sheet and clipboard record
 * what the page did, so the tests can check effects that leave no text on the screen. Each test
 * opens the page itself, after setting any fault that the first load must meet.
 */
import { router } from 'expo-router';
import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';
import { RefreshControl } from 'react-native';

import { pauseUnit } from '@/backend/units/units';
import { clipboardControls } from '@/device/clipboard/index.simulated';
import { mapControls } from '@/device/map/MemoryMap';
import { shareControls } from '@/device/share/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';
import { ROUTE, workingUnit } from '@/testing/workingUnit';

import { RouteDetail } from './RouteDetail';

const service = serviceInTests();

/**
 * Opens by the route's code unless told otherwise, as a link would. The parameter is set after the
 * screen is open, inside `act` because it renders the page again.
 */
async function open(id = ROUTE.code) {
  const app = await openScreen('passenger/(tabs)/routes/[id]', RouteDetail, {
    as: 'pasajera@example.com',
    neighbours: ['passenger/(tabs)/tracking', 'passenger/(tabs)/routes/index'],
  });
  act(() => router.setParams({ id }));
  return app;
}
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));

test('a trayecto shows its line and its vehicles, and a tap on one opens the tracking screen', async () => {
  const unit = workingUnit(service);
  const { leadsTo } = await open();
  await screen.findByText('Actualización en vivo');
  await waitFor(() => expect(mapControls.lines()).toHaveLength(1));
  screen.getByText(`${(ROUTE.lengthMeters / 1000).toFixed(1)} km`);
  fireEvent.press(screen.getByText(unit.code));
  // The page pushes `/passenger/(tabs)/tracking`, but expo-router leaves group names in
  // parentheses out of the path.
  await leadsTo('/passenger/tracking');
});

test('a vehicle that stops working leaves the page', async () => {
  const unit = workingUnit(service);
  await open();
  // Waits for the live connection, so that the pause happens while the page is already following
  // its vehicles.
  await screen.findByText('Actualización en vivo');
  // Changes the service's world directly. Nothing is pressed or pulled, so the page has to find
  // out by itself.
  act(() => pauseUnit(service.world, unit));
  await screen.findByText('Sin unidades activas');
});

test('the heart changes only once the service has saved the favourite', async () => {
  await open();
  await screen.findByText(`TRAYECTO ${ROUTE.code}`);
  // The link named the trayecto by its code, but the favourite is saved under its id.
  const path = `/client/favorites/routes/${ROUTE.id}`;
  // Only the next request fails, so the second press below goes through.
  service.faults.next(path, { status: 409, message: 'Ahora no.' });
  press('Guardar en favoritos');
  await screen.findByText('Ahora no.');
  // Finding the button under its old name also proves that the refused change didn't turn the
  // heart.
  press('Guardar en favoritos');
  await screen.findByRole('button', { name: 'Quitar de favoritos' });
  expect(screen.queryByText('Ahora no.')).toBeNull();
});

test('a trayecto is shared, or copied if the phone can’t share', async () => {
  await open();
  await screen.findByText(`TRAYECTO ${ROUTE.code}`);
  const message = `Kelto · ${ROUTE.code} ${ROUTE.name}\n${ROUTE.origin} → ${ROUTE.destination}`;
  press('Compartir ruta');
  expect(shareControls.shared()).toEqual([{ title: `Ruta ${ROUTE.code}`, message }]);
  shareControls.setMissing(true);
  press('Compartir ruta');
  await screen.findByText('Recorrido copiado');
  // The copied text must be the very message that the share sheet would have got.
  expect(clipboardControls.content()).toBe(message);
});

test('a failed load can be repeated, and a later failure keeps the trayecto on the screen', async () => {
  service.faults.next(`/client/routes/${ROUTE.code}`, {
    status: 404,
    message: 'No encontramos esa ruta.',
  });
  await open();
  await screen.findByText('No encontramos esa ruta.');
  press('Reintentar');
  await screen.findByText(`TRAYECTO ${ROUTE.code}`);

  // Once the trayecto is loaded, a later failure leaves it on the screen.
  const path = `/client/routes/${ROUTE.code}`;
  service.faults.always(path, { status: 404, message: 'No encontramos esa ruta.' });
  // Counted before the refresh, because the first load and the retry have already called this
  // path.
  const asked = service.faults.calls(path);
  fireEvent(screen.UNSAFE_getByType(RefreshControl), 'refresh');
  await waitFor(() => expect(service.faults.calls(path)).toBeGreaterThan(asked));
  // The call is counted before its answer has necessarily reached the page. Without this pause,
  // the last check could pass before the failure had any chance to remove the trayecto.
  await act(() => new Promise((resolve) => setTimeout(resolve, 300)));
  screen.getByText(`TRAYECTO ${ROUTE.code}`);
});
