import { router } from 'expo-router';
import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';
import type { ReactNode } from 'react';
import { RefreshControl, Text } from 'react-native';

import { cancelByPassenger } from '@/backend/rides/rides';
import { signIn } from '@/backend/testing/people';
import { driverQueries } from '@/core/data/queryClient';
import { ACTIVE_UNIT_KEY, LOCATION_TASK } from '@/core/location/driverTracking';
import { isDriverCapable } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import { setBiometricLoginEnabled } from '@/core/session/biometrics';
import { TOKEN_KEY } from '@/core/storage/keys';
import { deleteStoredItem, getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { appStateControls } from '@/device/app-state/index.simulated';
import { backgroundLocation } from '@/device/background-location';
import { backgroundLocationControls } from '@/device/background-location/index.simulated';
import { location } from '@/device/location';
import { locationControls } from '@/device/location/index.simulated';
import { motionControls } from '@/device/motion/index.simulated';
import { notificationsControls } from '@/device/notifications/index.simulated';
import { openPageControls } from '@/device/open-page/index.simulated';
import { reachabilityControls } from '@/device/reachability/index.simulated';
import { areNews } from '@/driver/dispatch/offerNews';
import {
  askAt,
  goToWork,
  line,
  post,
  signInDriver,
  UNIT_ID,
  UNIT_PATH,
} from '@/testing/driverAtWork';
import { handOn, openOperation } from '@/testing/driverDay';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import Home from './Home';

const service = serviceInTests();

async function press(name: string | RegExp) {
  const button = await screen.findByRole('button', { name });
  await act(async () => void fireEvent.press(button));
}

async function slide(name: string) {
  const knob = await screen.findByRole('button', { name });
  const nativeEvent = { actionName: 'activate' };
  await act(async () => void fireEvent(knob, 'accessibilityAction', { nativeEvent }));
}

const isTracked = () => LOCATION_TASK in backgroundLocationControls.running();

async function openHome(email: string) {
  // The driver has already granted the phone's permissions.
  await location.requestForegroundPermission();
  await backgroundLocation.requestPermission();
  motionControls.setReduced(true);
  const page = await openScreen('home', Home, {
    as: email,
    neighbours: ['operation', 'agenda', 'index'],
  });
  await screen.findByText('FUERA DE LÍNEA');
  await act(() => new Promise((resolve) => void setTimeout(resolve, 50))); // everything has appeared
  return page;
}

async function chooseDirection() {
  await press('Ver qué falta para conectarte');
  await press('Hacia Tipuro');
}

test('a driver chooses a direction, goes online and ends the workday', async () => {
  await openHome('mixta@example.com');
  await screen.findByRole('button', { name: 'Elige el sentido inicial' });
  await chooseDirection();
  await slide('Desliza para conectar');
  await press('Sí, ofrecer aire');
  await screen.findByText('DISPONIBLE');
  expect([isTracked(), openPageControls.isAwake()]).toEqual([true, true]);
  // Passengers pay for the air conditioning that the driver promised.
  expect(service.world.journeysOfUnit(UNIT_ID)).toMatchObject([{ hasAir: true }]);

  service.faults.next(`${UNIT_PATH}/stop`, { lostAnswer: true });
  service.faults.next('/driver/me', { delayMs: 500 });
  await slide('Desliza para desconectar');
  await screen.findByText('FUERA DE LÍNEA');
  screen.getByRole('button', { name: 'Desconectando...' });
  await screen.findByRole('button', { name: 'Elige el sentido inicial' });
  await waitFor(() => expect(isTracked()).toBe(false));
  expect(openPageControls.isAwake()).toBe(false);
  expect(screen.queryByText('No pudimos finalizar la jornada')).not.toBeOnTheScreen();
});

/** Puts the phone away while an action is running. From then on, no updates can start. */
const pocketSoon = () =>
  act(async () => {
    await new Promise((resolve) => void setTimeout(resolve, 100));
    appStateControls.set('background');
  });

test('a unit goes online even if the phone is put away while it looks for its position', async () => {
  await openHome('mixta@example.com');
  await chooseDirection();
  locationControls.failNext();
  await slide('Desliza para conectar');
  await press('Operar sin aire');
  await screen.findByText('No encontramos tu ubicación. Inténtalo afuera.');
  await press('Entendido');
  await waitFor(() => expect(isTracked()).toBe(false));

  await slide('Desliza para conectar');
  locationControls.setDelay(400);
  await press('Operar sin aire');
  await pocketSoon();
  await screen.findByText('DISPONIBLE');
  expect(isTracked()).toBe(true);
});

test('a driver whose account can’t be loaded may sign out, unless this phone is at work', async () => {
  service.faults.always('/driver/me', { status: 500, message: 'Ahora no.' });
  motionControls.setReduced(true);
  const { leadsTo } = await openScreen('home', Home, {
    as: 'mixta@example.com',
    neighbours: ['index'],
  });
  await screen.findByText('Ahora no.');
  const show = (name: string) =>
    act(async () => void fireEvent.press(screen.getByRole('tab', { name })));
  await setStoredItem(ACTIVE_UNIT_KEY, UNIT_ID);
  await show('Perfil');
  await press(/^Finaliza la jornada para salir/);
  await screen.findByText('Finaliza el recorrido antes de cerrar sesión.');
  await press('Entendido');
  await press('Cambiar al modo pasajero');
  await screen.findByText('Finaliza tu jornada');
  await press('Entendido');

  await deleteStoredItem(ACTIVE_UNIT_KEY);
  await show('Inicio');
  await show('Perfil');
  await press(/^Cerrar sesión/);
  await leadsTo('/');
});

test('a session that doesn’t know of the approval asks until it does', async () => {
  const Watched = ({ children }: { children: ReactNode }) => (
    <>
      <Text>{isDriverCapable(useAuth().user) ? 'Recibe solicitudes' : 'No recibe'}</Text>
      {children}
    </>
  );
  const user = { id: 'cuenta-mixta', role: 'CLIENT', status: 'ACTIVE' };
  service.faults.next('/auth/me', { body: JSON.stringify({ data: user }) });
  service.faults.next('/auth/me', { status: 503 });
  await openScreen('home', Home, { as: 'mixta@example.com', Frame: Watched });
  await screen.findByText('No recibe');
  await screen.findByText('Recibe solicitudes', {}, { timeout: 15_000 });
});

test('a locked app doesn’t renew its session', async () => {
  await openHome('mixta@example.com');
  // With the fingerprint switched on, signing out only locks the app.
  await setBiometricLoginEnabled(true);
  await act(async () => void fireEvent.press(screen.getByRole('tab', { name: 'Perfil' })));
  const asked = service.faults.calls('/auth/me');
  await press(/^Cerrar sesión/);
  await waitFor(async () => expect(await getStoredItem(TOKEN_KEY)).toBeNull());
  await act(() => new Promise((resolve) => void setTimeout(resolve, 200)));
  expect(service.faults.calls('/auth/me')).toBe(asked);
  expect(await getStoredItem(TOKEN_KEY)).toBeNull();
});

test('an app that starts without coverage doesn’t call its unit offline, and tries again', async () => {
  service.faults.always('/driver/me', { status: 503 });
  await openScreen('home', Home, { as: 'mixta@example.com' });
  await screen.findByText('SIN CONEXIÓN');
  screen.getByLabelText('Esperando conexión…');
  service.faults.clear();
  await screen.findByText('FUERA DE LÍNEA', {}, { timeout: 15_000 });
});

test('the home appears after the first failure, while the next tries hang', async () => {
  service.faults.next('/driver/me', { status: 503 });
  service.faults.always('/driver/me', { delayMs: 60_000 });
  await openScreen('home', Home, { as: 'mixta@example.com' });
  await screen.findByText('SIN CONEXIÓN');
  screen.getByLabelText('Esperando conexión…');
  await lookAway();
  screen.getByText('SIN CONEXIÓN');
  service.faults.clear();
  await lookAway();
  await screen.findByText('FUERA DE LÍNEA');
});

test('a new workday starts without the last answers of the previous one', async () => {
  await openHome('mixta@example.com');
  const goOnline = async () => {
    await chooseDirection();
    await slide('Desliza para conectar');
    await press('Operar sin aire');
    await screen.findByText('DISPONIBLE');
  };
  const body = JSON.stringify({ data: { keltoLive: { manualFull: true } } });
  service.faults.next(`${UNIT_PATH}/operation`, { body });
  await goOnline();
  await screen.findByText('LLENO');
  await slide('Desliza para desconectar');
  await screen.findByText('FUERA DE LÍNEA');

  service.faults.always(`${UNIT_PATH}/operation`, { status: 503 });
  await goOnline();
  expect(screen.queryByText('LLENO')).not.toBeOnTheScreen();
});

test('after a workday that ended on the operation screen, no direction is selected', async () => {
  await openHome('mixta@example.com');
  await chooseDirection();
  await slide('Desliza para conectar');
  await press('Operar sin aire');
  await screen.findByText('DISPONIBLE');
  act(() => router.push('/operation'));
  const operation = openOperation();
  const { see, until, agree } = handOn(operation);
  await until(() => see().operation);
  await act(() => agree(operation.actions.confirmStop()));
  await until(() => see().summary);
  act(() => router.back());
  await screen.findByText('FUERA DE LÍNEA');
  await screen.findByRole('button', { name: 'Elige el sentido inicial' });
});

test('during a break, the driver can open the operation screen to let passengers off or end the workday', async () => {
  await goToWork();
  await post(`${UNIT_PATH}/pause`);
  motionControls.setReduced(true);
  const { leadsTo } = await openScreen('home', Home, {
    as: 'mixta@example.com',
    neighbours: ['operation'],
  });
  await screen.findByText('PAUSADO');
  fireEvent.press(await screen.findByRole('tab', { name: 'Abrir viaje en curso' }));
  await leadsTo('/operation');
});

test('a start whose answer is lost leaves no unit running', async () => {
  await openHome('mixta@example.com');
  await chooseDirection();
  service.faults.next(/\/start$/, { lostAnswer: true });
  await slide('Desliza para conectar');
  await press('Operar sin aire');
  await screen.findByText('No pudimos iniciar la jornada');
  await press('Entendido');
  await screen.findByText('FUERA DE LÍNEA');
});

test('the home names its unit, and keeps the last choice after a restart', async () => {
  const unit = service.world.units.get(UNIT_ID)!;
  service.world.units.add({ ...unit, id: 'otra', code: 'KEL-99', plate: 'ZZ999ZZ' });
  await openHome('mixta@example.com');
  await screen.findByText(`${unit.plate} · ${unit.capacity} puestos`);
  fireEvent.press(screen.getByRole('tab', { name: 'Operar con Kelto' }));
  await press(/ZZ999ZZ/);
  screen.unmount();
  await openHome('mixta@example.com');
  await screen.findByText(`ZZ999ZZ · ${unit.capacity} puestos`);
});

test('a unit that another phone put to work stays selected when the workday ends', async () => {
  const unit = service.world.units.get(UNIT_ID)!;
  service.world.units.add({ ...unit, id: 'otra', code: 'KEL-99', plate: 'ZZ999ZZ' });
  await signInDriver();
  await post('/driver/units/otra/start', { routeId: 'trayecto-t-01', ...line[0] });
  await openScreen('home', Home, { as: 'mixta@example.com' });
  await slide('Desliza para desconectar');
  await screen.findByText('FUERA DE LÍNEA');
  screen.getByText(`ZZ999ZZ · ${unit.capacity} puestos`);
});

/** Switches to another app and back. */
const lookAway = () =>
  act(async () => {
    appStateControls.set('background');
    appStateControls.set('active');
  });

test('a workday that was paused elsewhere is resumed, not ended', async () => {
  await openHome('mixta@example.com');
  await act(async () => {
    const driver = await signIn(service, 'mixta');
    const unit = '/driver/units/unidad-mixta';
    const place = { routeId: 'trayecto-t-01', lat: 9.75, lng: -63.17 };
    expect((await driver.call('POST', `${unit}/start`, place)).status).toBe(200);
    expect((await driver.call('POST', `${unit}/pause`, {})).status).toBe(200);
  });

  await lookAway();
  await screen.findByText('PAUSADO');
  locationControls.setServicesEnabled(false);
  await slide('Desliza para reanudar');
  await screen.findByText('Activa la ubicación del teléfono para activar tu unidad.');
  await press('Entendido');
  expect(isPaused()).toBe(true);
  locationControls.setServicesEnabled(true);
  service.faults.next(/\/resume$/, { delayMs: 400 });
  service.faults.next('/driver/me', { delayMs: 500 });
  await slide('Desliza para reanudar');
  await pocketSoon();
  await screen.findByText('DISPONIBLE');
  screen.getByRole('button', { name: 'Reanudando...' });
  expect(isTracked()).toBe(true);
  // The vehicle was moved during the break and is standing still now, so its phone reports no new
  // position.
  const { latitude: lat, longitude: lng } = await location.currentFix('high');
  await waitFor(() => expect(service.world.fixes.get(UNIT_ID)).toMatchObject({ lat, lng }));
});

test.each([
  ['refused leaves no position updates running', { status: 409 }, 'PAUSADO', false],
  [
    'carried out but not answered keeps the position updates running',
    { lostAnswer: true },
    'DISPONIBLE',
    true,
  ],
])('a resume that is %s', async (_name, fault, status, isFollowed) => {
  await goToWork();
  await post(`${UNIT_PATH}/pause`);
  locationControls.setPermission('granted', 'granted');
  motionControls.setReduced(true);
  await openScreen('home', Home, { as: 'mixta@example.com' });
  await screen.findByText('PAUSADO');
  service.faults.always(/\/resume$/, fault);
  await slide('Desliza para reanudar');
  await pocketSoon();
  await screen.findByText('No pudimos reanudar');
  await press('Entendido');
  await screen.findByText(status);
  await act(() => new Promise((resolve) => void setTimeout(resolve, 50)));
  expect(isTracked()).toBe(isFollowed);
});

const isPaused = () => service.world.units.get(UNIT_ID)?.workday?.paused;

test('a pause without coverage also shows on the home screen, even before the service knows of it', async () => {
  await openHome('mixta@example.com');
  await chooseDirection();
  await slide('Desliza para conectar');
  await press('Operar sin aire');
  await screen.findByText('DISPONIBLE');
  // The phone knows the service's time only to the second.
  await service.clock.advance(2000);
  const operation = openOperation();
  const { see, until } = handOn(operation);
  await until(() => see().operation);
  act(() => reachabilityControls.set(false));
  await act(() => operation.actions.pauseOrResume());
  await screen.findByText('PAUSADO');

  service.faults.always('/driver/offline-sync', { status: 503 });
  await act(async () => reachabilityControls.set(true));
  const asked = service.faults.calls('/driver/me');
  await lookAway();
  await waitFor(() => expect(service.faults.calls('/driver/me')).toBeGreaterThan(asked));
  await act(() => new Promise((resolve) => void setTimeout(resolve, 100)));
  expect(screen.getByText('PAUSADO')).toBeOnTheScreen();
  expect(isPaused()).toBe(false);

  service.faults.clear();
  await lookAway();
  await waitFor(() => expect(isPaused()).toBe(true));
  expect(screen.getByText('PAUSADO')).toBeOnTheScreen();
});

test('a failed refresh keeps the known data, and says so', async () => {
  await openHome('mixta@example.com');
  service.faults.always('/driver/me', { status: 403, message: 'Hoy no.' });
  await lookAway();
  await screen.findByText('Hoy no.');
  expect(screen.getByText('T-01 · Centro → Tipuro')).toBeOnTheScreen();
  expect(screen.queryByRole('button', { name: 'Ver qué falta para conectarte' })).toBeNull();

  service.faults.clear();
  await press('Reintentar');
  await screen.findByRole('button', { name: 'Ver qué falta para conectarte' });
});

test.each(['Actividad', 'Perfil'])(
  '"%s" shows that it is refreshing when it is pulled down',
  async (name) => {
    await openHome('mixta@example.com');
    fireEvent.press(screen.getByRole('tab', { name }));
    const wheel = () => screen.UNSAFE_getByType(RefreshControl).props;
    service.faults.next('/driver/me', { delayMs: 300 });
    act(() => wheel().onRefresh());
    await waitFor(() => expect(wheel().refreshing).toBe(true));
    await waitFor(() => expect(wheel().refreshing).toBe(false));
  },
);

test('a service that failed once doesn’t keep a driver from going online', async () => {
  await openHome('mixta@example.com');
  service.faults.always('/driver/me', { status: 503, message: 'Volvemos pronto.' });
  await lookAway();
  await screen.findByText('Volvemos pronto.');
  service.faults.clear();
  await screen.findByRole('button', { name: 'Ver qué falta para conectarte' }, { timeout: 15_000 });
});

test('the home reports a lost connection at once, and recovers when it returns', async () => {
  await openHome('mixta@example.com');
  const { now } = Date;
  Date.now = () => now() + 600_000;
  act(() => reachabilityControls.set(false));
  await screen.findByText(/^Sin internet/);
  await lookAway();
  await screen.findByText(/^No pudimos conectar con Kelto/, {}, { timeout: 8000 });
  // This phone's clock was ahead. It is corrected when the connection returns.
  Date.now = now;
  await act(async () => reachabilityControls.set(true));
  await screen.findByRole('button', { name: 'Ver qué falta para conectarte' });
});

test('the earnings are loaded again whenever they are opened', async () => {
  await openHome('mixta@example.com');
  // Otherwise, the page would wait for the answer that is already on its way.
  await waitFor(() => expect(driverQueries.isFetching()).toBe(0));
  const asked = service.faults.calls('/driver/finance');
  fireEvent.press(screen.getByRole('tab', { name: 'Ganancias' }));
  await waitFor(() => expect(service.faults.calls('/driver/finance')).toBe(asked + 1));
});

test('the operation screen announces no request that a notification has announced to this driver', async () => {
  const { signIn } = await openHome('mixta@example.com');
  const data = { targetMode: 'DRIVER', type: 'KELTO_CANDIDATE', requestId: 'viaje-1' };
  act(() => void notificationsControls.receive({ title: 'Nueva solicitud', body: '', data }));
  expect([areNews(['viaje-1']), areNews(['viaje-2'])]).toEqual([false, true]);
  await signIn('conductor@example.com');
  expect(areNews(['viaje-1'])).toBe(true);
});

test('the bell forgets a passenger who cancelled unnoticed, and keeps the others', async () => {
  await goToWork();
  const rides = ['pasajera', 'conductor'].map((who) => askAt(service, who, 12));
  for (const { id } of rides) await post(`${UNIT_PATH}/kelto-candidates/${id}/accept`);
  await openScreen('home', Home, { as: 'mixta@example.com' });
  await screen.findByText('DISPONIBLE');
  for (const { id } of rides) {
    const data = { type: 'PASSENGER_ASSIGNED', unitId: UNIT_ID, requestId: id };
    act(() => void notificationsControls.receive({ title: 'Pasajero asignado', body: id, data }));
  }
  await press('Abrir centro de alertas');
  await screen.findByText(rides[1]!.id);
  cancelByPassenger(service.world, rides[0]!);
  const isListed = () => screen.queryByText(rides[0]!.id) !== null;
  await waitFor(() => expect(isListed()).toBe(false), { timeout: 15_000 });
  screen.getByText(rides[1]!.id);
});
