import { act, fireEvent, screen, waitFor, within } from '@testing-library/react-native';
import { router } from 'expo-router';
import { Profiler } from 'react';

import { followPassenger } from '@/backend/rides/passengerPosition';
import { boardPassenger } from '@/backend/rides/rides';
import { KeltoNavigationProvider } from '@/core/guidance/KeltoNavigationProvider';
import { isOperationHeld } from '@/core/push/heldOperation';
import { locationControls } from '@/device/location/index.simulated';
import { reachabilityControls } from '@/device/reachability/index.simulated';
import { nearestOnLine } from '@/domain/geometry';
import { askAt, line, post, UNIT_ID, UNIT_PATH } from '@/testing/driverAtWork';
import { standAt, startDay } from '@/testing/driverDay';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { assertOperationDependencies } from './dependencies';
import { OperationScreen } from './OperationScreen';

const service = serviceInTests();

const open = (params: Record<string, string> = { unitId: UNIT_ID }) =>
  openScreen('operation', OperationScreen, {
    neighbours: ['home'],
    params,
    Frame: KeltoNavigationProvider,
  });
/** Presses the last button with this name, since overlays come after the page that they cover. */
const press = async (name: string | RegExp) => {
  const button = (await screen.findAllByRole('button', { name })).at(-1);
  await act(async () => void (button && fireEvent.press(button)));
};

test('from the offer to boarding, the screen always offers the next step', async () => {
  await startDay();
  askAt(service, 'pasajera', 12);
  await standAt(12);
  await open();
  expect(isOperationHeld()).toBe(false);
  await press('Agregar al recorrido');
  await press('Llegué');
  expect(isOperationHeld()).toBe(true);
  await press('Sí, avisar');
  await screen.findByText('TIEMPO DE ESPERA');
  await press('Se montó');
  await press('Sí, está a bordo');
  await screen.findByText('Pasajero a bordo. Ahora confirma el cobro.');
  await screen.findByText('Pasajeros a bordo');

  act(() => reachabilityControls.set(false));
  await screen.findByText('Sin red');
  expect(screen.getByRole('button', { name: 'Llegué' })).toBeDisabled();
});

test('a marked stop closes after “No, sigue a bordo”, and opens again once the unit stands there', async () => {
  await startDay();
  const ride = askAt(service, 'pasajera', 0);
  await post(`${UNIT_PATH}/kelto-candidates/${ride.id}/accept`);
  boardPassenger(service.world, ride);
  const notice = { id: 'aviso', status: 'REQUESTED', mode: 'POINT', requestedAt: 1 } as const;
  const point = { ...line[20]!, along: nearestOnLine(line, line[20]!).alongMeters };
  service.world.rides.update(ride, { stopRequest: { ...notice, point } });
  await open();
  await press('No, sigue a bordo');
  const isOpen = () => screen.queryByText('Punto de bajada marcado', { exact: false }) !== null;
  await waitFor(() => expect(isOpen()).toBe(false));
  await service.clock.advance(2000);
  await post('/driver/location', { unitId: UNIT_ID, ...line[20], accuracy: 9 });
  await screen.findByText('Punto de bajada marcado · Ya llegaste');
});

test('when the driver closes an offer, the dock takes its place at once', async () => {
  const shown = new Set<string>();
  const look = () => {
    const [button] = ['Agregar al recorrido', 'Ver'].filter((name) =>
      screen.queryByRole('button', { name }),
    );
    shown.add(button ?? 'nothing');
  };
  await startDay();
  askAt(service, 'pasajera', 12);
  await openScreen('operation', OperationScreen, {
    params: { unitId: UNIT_ID },
    Frame: ({ children }) => (
      <Profiler id="screen" onRender={() => shown.size > 0 && look()}>
        {children}
      </Profiler>
    ),
  });
  await screen.findByRole('button', { name: 'Agregar al recorrido' });
  look();
  await press('Cerrar');
  expect([...shown]).toEqual(['Agregar al recorrido', 'Ver']);
});

test('after a refused boarding, the next stop shows, and the boarding can be confirmed from the list', async () => {
  await startDay();
  const ride = askAt(service, 'pasajera', 12);
  for (const { id } of [ride, askAt(service, 'sinfoto', 50)]) {
    await post(`${UNIT_PATH}/kelto-candidates/${id}/accept`);
  }
  const pass = async (index: number) => {
    await service.clock.advance(2000);
    // The ride was requested for somebody else, and the phone that requested it stays at home.
    followPassenger(service.world, ride, { ...line[10]!, accuracy: 9, sessionId: 'casa' });
    await post('/driver/location', { unitId: UNIT_ID, ...line[index], accuracy: 9 });
  };
  await pass(12);
  await post(`${UNIT_PATH}/kelto-stops/subida-${ride.id}/arrive`);
  await standAt(30);
  await pass(30);
  await open();
  await press('Se montó');
  await press('Sí, está a bordo');
  await screen.findByText(/^Tu pasajero está lejos/);
  await screen.findByText(/^Parada 50/);
  await service.clock.advance(120_000);
  await press(/^Recorrido: /);
  await press('Se montó');
  await press('Está a bordo');
  await screen.findByText('Pasajero a bordo.');
  expect(ride.status).toBe('PICKED_UP');
});

test('the workday ends with a summary, whose only button leads home', async () => {
  await startDay();
  const { leadsTo } = await open();
  await press('Herramientas');
  await press(/^Finalizar jornada/);
  await press('Finalizar');
  await screen.findByText('Resumen del recorrido');
  await press('Volver al inicio');
  await leadsTo('/home');
});

test('a break that is confirmed late shows that it is under way, and can’t be ended by a hurried tap', async () => {
  await startDay();
  await open();
  await screen.findByText('Operación activa');
  service.faults.next(`${UNIT_PATH}/pause`, { delayMs: 3000 });
  await press('Herramientas');
  await press('Pausar');
  await screen.findByText('Esperando la respuesta de Kelto.');
  await press('Herramientas');
  const sheet = within(screen.getAllByLabelText('Herramientas').at(-1)!);
  const shield = () => sheet.queryByTestId('first-moment', { includeHiddenElements: true });
  await waitFor(() => expect(shield()).not.toBeOnTheScreen());
  await sheet.findByText('Reanudar', {}, { timeout: 5000 });
  expect(shield()).not.toBeNull();
  await screen.findByText('Operación en pausa');

  // The end of the break can take as long.
  await waitFor(() => expect(shield()).not.toBeOnTheScreen());
  service.faults.next(`${UNIT_PATH}/resume`, { delayMs: 3000 });
  await press('Reanudar');
  await screen.findByText('Esperando la respuesta de Kelto.');
  await screen.findByText('Operación activa', {}, { timeout: 5000 });
});

test('a unit marked as full still says so once the driver has closed the message about it', async () => {
  await startDay();
  const ride = askAt(service, 'pasajera', 12);
  await post(`${UNIT_PATH}/kelto-candidates/${ride.id}/accept`);
  await open();
  await press('Herramientas');
  await press('Unidad llena');
  await press('Marcar llena');
  await press(/Cerrar aviso$/);
  await screen.findByText(/^Sin pasajeros nuevos/);
  screen.getByRole('button', { name: 'Llegué' });
});

test('an open sheet doesn’t cover a screen that opens afterwards', async () => {
  await startDay();
  const { leadsTo } = await open();
  await press('Herramientas');
  await screen.findByRole('button', { name: /^Finalizar jornada/ });
  act(() => router.push('/home'));
  await leadsTo('/home');
  expect(screen.queryByRole('button', { name: /^Finalizar jornada/ })).toBeNull();
});

test('an app that starts without coverage makes no guesses about the workday, and catches up later', async () => {
  await startDay();
  service.faults.always(`${UNIT_PATH}/operation`, { status: 503 });
  await open();
  await screen.findByText('Buscando tu jornada…');
  expect(screen.queryByText('Buscando la mejor combinación')).toBeNull();
  expect(screen.queryByText('En ruta')).toBeNull();
  expect(screen.queryByRole('button', { name: /^Cupos/ })).toBeNull();
  service.faults.clear();
  await screen.findByText('Buscando la mejor combinación', {}, { timeout: 15_000 });
  screen.getByRole('button', { name: /^Cupos/ });
});

test('a map that can’t guide the driver reports it as an error', async () => {
  await startDay();
  locationControls.setPermission('blocked', 'blocked');
  await open();
  await screen.findByRole('alert', { name: /^No se pudo completar. Activa la ubicación/ });
});

test('without a unit, the driver can go back home', async () => {
  const { leadsTo } = await open({});
  await press('Volver a Inicio');
  await leadsTo('/home');
});

test('for somebody else’s unit, the screen leads home and doesn’t blame the connection', async () => {
  await startDay();
  const { leadsTo } = await open({ unitId: 'unidad-ajena' });
  await screen.findByText('Esta unidad no está entre las tuyas');
  expect(screen.queryByText(/conexión/)).toBeNull();
  await press('Volver a Inicio');
  await leadsTo('/home');
});

test('a missing import is named before anything is rendered', () => {
  expect(() =>
    assertOperationDependencies({ paid: 1, initials: undefined, useAuth: null }),
  ).toThrow('KELTO_OPERATION_DEPENDENCY: initials, useAuth');
  expect(() => assertOperationDependencies()).not.toThrow();
});
