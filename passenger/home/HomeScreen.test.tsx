import { router } from 'expo-router';
import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';
import type { ReactNode } from 'react';

import { openDemoRun } from '@/backend/demo/demoTown';
import { cancelRide, createRide, matchRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { directionsOf } from '@/backend/town/trayectos';
import { postInterest } from '@/backend/tracking/following';
import { api } from '@/core/api/client';
import { passengerKeys } from '@/core/data/keys';
import { passengerQueries } from '@/core/data/queryClient';
import { pause } from '@/core/tools/pause';
import { appStateControls } from '@/device/app-state/index.simulated';
import { locationControls } from '@/device/location/index.simulated';
import { mapControls } from '@/device/map/MemoryMap';
import type { PublishedRoute } from '@/domain/corridors';
import { pointAlong } from '@/domain/geometry';
import { handSearchToHome } from '@/passenger/ride/automatic/handSearchToHome';
import { KeltoSpotlightProvider } from '@/passenger/shell/tour/KeltoSpotlightProvider';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';
import { workingUnit } from '@/testing/workingUnit';

import { HomeScreen } from './HomeScreen';

const service = serviceInTests({ sim: true });

const Frame = ({ children }: { children: ReactNode }) => (
  <KeltoSpotlightProvider userId="">{children}</KeltoSpotlightProvider>
);
const open = () =>
  openScreen('passenger/(tabs)/index', HomeScreen, {
    as: 'pasajera@example.com',
    neighbours: [
      'passenger/(tabs)/routes/index',
      'passenger/automatic-request',
      'passenger/quick-request',
    ],
    Frame,
  });
const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }));

test('a passenger sees the next vehicle and the length of the walk, and requests a seat', async () => {
  const { leadsTo } = await open();
  await screen.findByText(/^Próximo Kelto · \d+ min · \d+ puestos$/);
  await screen.findByRole('button', { name: /^Estás fuera del trayecto\. A pie\. \d+ m/ });
  press('Solicitar Kelto');
  await leadsTo('/passenger/automatic-request');
});

test('at the last stop of a direction, the home shows the other one', async () => {
  const { lat, lng } = directionsOf('trayecto-t-01')[0]!.line.at(-1)!;
  locationControls.setPermission('granted', 'denied');
  await locationControls.moveTo({ latitude: lat, longitude: lng });
  await open();
  await screen.findAllByText('T-01 · Vuelta · Hacia Centro');
});

const CENTRE = { lat: 9.7509, lng: -63.1766 };
const [start, further] = [500, 1500].map((meters) =>
  pointAlong(directionsOf('trayecto-t-01')[0]!.line, meters),
);
test.each([
  ['in the same place shows its direction', CENTRE, CENTRE, /^T-01 · Vuelta/],
  ['further along its trayecto shows it, too', start!, further!, /^T-01 · Vuelta/],
  ['at another trayecto shows that one', further!, CENTRE, /^T-03 · Ida/],
])('with an active alert, a home that opens %s', async (_, awaitedAt, { lat, lng }, way) => {
  const { zoneId } = directionsOf('trayecto-t-01')[1]!;
  const wish = { zoneId, ...awaitedAt, seats: 1, comfort: 'ANY' } as const;
  const expiresAt = service.clock.now() + 900_000;
  postInterest(service.world, { id: 'cuenta-pasajera', ...wish, expiresAt });
  locationControls.setPermission('granted', 'denied');
  await locationControls.moveTo({ latitude: lat, longitude: lng });
  locationControls.setDelay(500); // by then, the home has asked about the middle of the town
  await open();
  await screen.findByText(/^(Buscando tu KELTO|Aviso|Hay un KELTO)/);
  await act(() => pause(1000)); // until the answer about another trayecto would have arrived
  await screen.findAllByText(way);
});

test('a new map reads the vehicles again before the usual time, so that they soon move', async () => {
  const { layOut } = await open();
  await screen.findByText(/^Próximo Kelto/);
  layOut();
  const looks = () => service.faults.calls('/client/kelto/flows');
  const first = looks();
  // The usual pause is 5 s.
  await waitFor(() => expect(looks()).toBeGreaterThan(first + 1), { timeout: 4500 });
});

test('two taps lead from a vehicle that is coming to the request for a seat in it', async () => {
  const { leadsTo, layOut } = await open();
  await screen.findByText(/^Próximo Kelto/);
  await screen.findByText(/ antes →$/);
  layOut();
  const coming = await screen.findAllByRole('button', { name: /min de llegada estimada/ });
  fireEvent.press(coming.at(-1)!);
  fireEvent.press(await screen.findByRole('button', { name: 'Solicitar' }));
  await leadsTo('/passenger/quick-request');
});

test('a vehicle’s card offers another one as soon as this one is known to have passed', async () => {
  const { leadsTo, layOut } = await open();
  await screen.findByText(/^Próximo Kelto/);
  service.faults.next('/client/kelto/approach', { delayMs: 3000 });
  press('Cambiar sentido del trayecto');
  await screen.findByText(/ después →$/);
  layOut();
  fireEvent.press((await screen.findAllByRole('button', { name: / después del acceso/ }))[0]!);
  await screen.findByText('Calculando llegada…');
  expect(screen.getByRole('button', { name: 'No disponible' })).toBeDisabled();

  await screen.findAllByText('Ya pasó tu acceso', undefined, { timeout: 8000 });
  press('Solicitar Kelto');
  await leadsTo('/passenger/automatic-request');
});

/** Opens the home, whose map then shows a vehicle that the passenger has tapped. */
async function openAtVehicle() {
  const { layOut } = await open();
  await screen.findByText(/^Próximo Kelto/);
  await screen.findByText(/ antes →$/);
  layOut();
  fireEvent.press((await screen.findAllByRole('button', { name: /min de llegada estimada/ }))[0]!);
}
const { lat: latitude, lng: longitude } = directionsOf('trayecto-t-01')[0]!.line.at(-1)!;
const ELSEWHERE = { latitude, longitude };

test('after a ride, the map shows the passenger, not the vehicle that they had chosen before', async () => {
  await openAtVehicle();
  const look = () =>
    act(() => passengerQueries.refetchQueries({ queryKey: passengerKeys.activeRide }));
  const ride = createRide(service.world, 'cuenta-pasajera', sampleRide());
  await look();
  await act(() => locationControls.moveTo(ELSEWHERE));
  cancelRide(service.world, ride, '');
  await look();
  await waitFor(() => expect(mapControls.region()).toMatchObject(ELSEWHERE));
});

test('until the passenger gets on, the home leads them to the meeting point of their ride', async () => {
  locationControls.setPermission('granted', 'denied');
  await locationControls.moveTo({ latitude: start!.lat, longitude: start!.lng });
  const { layOut } = await open();
  await screen.findByText(/ antes →$/);
  layOut();
  await screen.findByText('Tú');
  const meetingPoint = { ...further!, label: 'Salida' };
  const ride = createRide(service.world, 'cuenta-pasajera', sampleRide({ meetingPoint }));
  const look = () =>
    act(() => passengerQueries.refetchQueries({ queryKey: passengerKeys.activeRide }));
  await look();
  await screen.findByRole('button', { name: /^Tu punto de encuentro\. A pie\. 1,0 km · 13 min/ });
  screen.getByText('Tu acceso');
  cancelRide(service.world, ride, '');
  await look();
  await screen.findByText('Tú');
  expect(screen.queryByText('A pie')).toBeNull();
});

test.each([
  ['has walked to the meeting point sees its pin', further!, 1],
  ['asked for the ride there sees only themselves', start!, 0],
])('when the home opens, a passenger who %s', async (_, from, pins) => {
  locationControls.setPermission('granted', 'denied');
  await locationControls.moveTo({ latitude: start!.lat, longitude: start!.lng });
  const places = {
    origin: { ...from, label: 'Casa' },
    meetingPoint: { ...start!, label: 'Salida' },
  };
  createRide(service.world, 'cuenta-pasajera', sampleRide(places));
  const { layOut } = await open();
  await screen.findByText(/ antes →$/);
  layOut();
  await screen.findByText('Ver mi viaje');
  await act(() => pause(1000)); // until the answer about the meeting point has arrived
  await waitFor(() => {
    const titles = mapControls.markers().map(({ title }) => title);
    expect(titles).toContain('Tu ubicación');
    expect(titles.filter((title) => title === 'Tu punto de encuentro')).toHaveLength(pins);
  });
});

test('a passenger who refuses the position is told why it matters, and still sees vehicles', async () => {
  locationControls.answerPermission('deny');
  await open();
  await screen.findByText('Permite el acceso a tu ubicación');
  await screen.findByText(/ unidades · \d+ puestos · en vivo$/);

  locationControls.answerPermission('grant');
  fireEvent.press(screen.getAllByRole('button', { name: 'Actualizar ubicación' })[0]!);
  await screen.findByText(/^Próximo Kelto/);
});

test('a passenger who refuses the position again, after a press, is told where to allow it', async () => {
  locationControls.answerPermission('deny');
  await open();
  await screen.findByText('Permite el acceso a tu ubicación');
  locationControls.answerPermission('deny');
  fireEvent.press(screen.getAllByRole('button', { name: 'Actualizar ubicación' })[0]!);
  await screen.findByRole('button', { name: 'Ahora no' });
});

test('a passenger who allows the position in the settings is found when they come back', async () => {
  locationControls.setPermission('blocked', 'blocked');
  await open();
  await screen.findByText('Permite el acceso a tu ubicación');
  await act(async () => {
    appStateControls.set('background');
    locationControls.setPermission('granted', 'blocked');
    appStateControls.set('active');
  });
  await screen.findByText(/^Próximo Kelto/);
  expect(screen.queryByText('Permite el acceso a tu ubicación')).toBeNull();
});

const { now } = Date;
afterEach(() => {
  Date.now = now;
});

/** Leaves the app in the background for ten minutes, while something changes. */
async function comeBack(change: () => unknown) {
  await act(async () => appStateControls.set('background'));
  Date.now = () => now() + 600_000;
  await change();
  await act(async () => appStateControls.set('active'));
}

test.each([
  { until: 'the passenger closes its card', isClosed: true },
  { until: 'it disappears', isClosed: false },
])('the map shows a vehicle until $until, then the passenger again', async ({ isClosed }) => {
  await openAtVehicle();
  if (isClosed) fireEvent.press(await screen.findByRole('button', { name: /^Cerrar información/ }));
  await comeBack(async () => {
    const body = JSON.stringify({ ok: true, data: { units: [], flows: [] } });
    if (!isClosed) service.faults.always('/client/kelto/flows', { delayMs: 1000, body });
    await locationControls.moveTo(ELSEWHERE);
  });
  await waitFor(() => expect(mapControls.region()).toMatchObject(ELSEWHERE), { timeout: 4000 });
});

test('a map that shows the walk to the trayecto shows the new walk after the passenger has moved', async () => {
  const { layOut } = await open();
  await screen.findByText(/^Próximo Kelto/);
  fireEvent.press(await screen.findByRole('button', { name: /^Estás fuera del trayecto/ }));
  await screen.findByRole('button', { name: 'Cerrar mapa' });
  layOut();
  await comeBack(() => locationControls.moveTo(ELSEWHERE));
  await waitFor(() => expect(mapControls.region()).toMatchObject(ELSEWHERE), { timeout: 4000 });
});

test('after a pause, no old arrival is shown as live while the answers are on their way', async () => {
  await open();
  await screen.findByText(/^Próximo Kelto/);
  await comeBack(() => {
    for (const what of ['flows', 'approach']) {
      service.faults.next(`/client/kelto/${what}`, { delayMs: 1500 });
    }
  });
  await screen.findByText('Buscando unidades…');
  expect(screen.queryByText(/^Próximo Kelto/)).toBeNull();
  await screen.findByText(/^Próximo Kelto/, undefined, { timeout: 4000 });
});

test('once the position is switched off, no arrivals are shown for the place that was left', async () => {
  await open();
  await screen.findByText(/^Próximo Kelto/);
  await comeBack(() => locationControls.setServicesEnabled(false));
  await screen.findByText('La ubicación está desactivada');
  expect(screen.queryByText(/^Próximo Kelto/)).toBeNull();
});

test('a passenger who stands still is found again after the phone has used an old position', async () => {
  await open();
  await screen.findByText(/^Próximo Kelto/);
  locationControls.failNext();
  press('Centrar mi ubicación');
  await screen.findByText('Buscando tu ubicación…');
  await screen.findByText(/^Desde · /);
  const note = () => screen.queryByText('Usando tu última ubicación disponible');
  await waitFor(() => expect(note()).not.toBeOnTheScreen());
  await screen.findByText(/^Próximo Kelto/);
});

test('the greeting uses a new name at once, not only after the next sign-in', async () => {
  await open();
  await screen.findByText('Hola, Pasajera');
  const { accounts } = service.world;
  accounts.update(accounts.find('pasajera@example.com')!, { name: 'Rosa Marcano' });
  await act(() => passengerQueries.refetchQueries({ queryKey: passengerKeys.profile }));
  await screen.findByText('Hola, Rosa');
});

test('a trial run disappears as soon as nobody can confirm it any more', async () => {
  const wanted = { scope: 'INDIVIDUAL', direction: 'BOTH', minutes: 10 } as const;
  openDemoRun(service.world, 'cuenta-pasajera', wanted);
  await open();
  await screen.findByText(/ · DEMO$/);
  service.faults.always('/client/kelto/demo-session', { status: 503 });
  await act(() => passengerQueries.refetchQueries({ queryKey: passengerKeys.demoSession }));
  await screen.findByText(/^Próximo Kelto/);
});

test('a panel that the passenger has closed stays closed when they look at the alert’s settings', async () => {
  await open();
  await screen.findByText(/^Próximo Kelto/);
  press('Explorar mapa');
  fireEvent.press(await screen.findByRole('button', { name: 'Ocultar panel del trayecto' }));
  press('Configurar aviso');
  await screen.findByText('Puestos necesarios');
  press('Configurar aviso');
  expect(screen.queryByText('Puestos necesarios')).toBeNull();
  screen.getByRole('button', { name: 'Mostrar panel del trayecto' });
});

test('the expanded map closes when a notification opens another screen', async () => {
  await open();
  await screen.findByText(/^Próximo Kelto/);
  press('Explorar mapa');
  await screen.findByRole('button', { name: 'Cerrar mapa' });
  act(() => router.push('/passenger/automatic-request'));
  const close = () => screen.queryByLabelText('Cerrar mapa', { includeHiddenElements: true });
  await waitFor(() => expect(close()).toBeNull());
  act(() => router.back());
  await screen.findByRole('button', { name: 'Explorar mapa' });
});

test('a passenger who follows their vehicle on the expanded map is told that the ride was cancelled', async () => {
  const ride = createRide(service.world, 'cuenta-pasajera', sampleRide());
  matchRide(service.world, ride, workingUnit(service));
  await open();
  await screen.findByText('Tu KELTO aceptó');
  press('Explorar mapa');
  await screen.findByRole('button', { name: 'Cerrar mapa' });
  cancelRide(service.world, ride, '');
  await act(() => passengerQueries.refetchQueries({ queryKey: passengerKeys.activeRide }));
  // The home behind the map shows it, too.
  await waitFor(() => expect(screen.queryAllByText('Viaje cancelado').length).toBe(2));
  press('Cerrar mapa');
  await waitFor(() => expect(screen.queryAllByText('Viaje cancelado').length).toBe(1));
});

test('in a trial run, the passenger sees its own vehicles and requests a seat in one', async () => {
  const run = { scope: 'INDIVIDUAL', direction: 'BOTH', minutes: 10 } as const;
  openDemoRun(service.world, 'cuenta-pasajera', run);
  const { leadsTo, layOut } = await open();
  await screen.findByText(/ · DEMO$/);
  await screen.findByText(/ antes →$/);
  layOut();
  const coming = await screen.findAllByRole('button', { name: /min de llegada estimada/ });
  fireEvent.press(coming.at(-1)!);
  fireEvent.press(await screen.findByRole('button', { name: 'Solicitar' }));
  await leadsTo('/passenger/quick-request');
});

test('in a trial run, the home itself finds the next vehicle, for an alert and for a search', async () => {
  const wanted = { scope: 'INDIVIDUAL', direction: 'BOTH', minutes: 10 } as const;
  const run = openDemoRun(service.world, 'cuenta-pasajera', wanted);
  await open();
  await screen.findByText(/ · DEMO$/);
  press('Explorar mapa');
  fireEvent.press(await screen.findByRole('button', { name: 'Avisar próximo KELTO' }));
  press(/^Activar aviso/);
  await screen.findByText(/disponible en tu sentido/);
  press('Ver KELTO disponible');
  press('Mostrar panel del trayecto');
  await screen.findByText('Vehículo en seguimiento');
  expect(await api('/client/kelto/next-interest')).toBeNull();

  const [direction] = directionsOf(run.trayecto.id);
  const search = {
    routeId: run.trayecto.id,
    routeName: run.trayecto.name,
    directions: '[]',
    targetZoneId: direction!.id,
    seats: 2,
    comfort: 'AIR',
    payment: '',
    demoRunId: run.id,
    excludeUnitId: '',
  } as const;
  const position = { latitude: 9.7509, longitude: -63.1766 };
  await act(() => handSearchToHome(search, { userId: 'cuenta-pasajera', position }));
  press('Cerrar mapa');
  await screen.findByText('KELTO encontrado · Revisa tu viaje');
});

const USER = 'pasajera@example.com';

/** Opens the home, and waits until it knows that there is no alert yet. */
async function openWithoutSearch() {
  const { id: userId } = service.world.accounts.find(USER)!;
  await open();
  await screen.findByText(/^Próximo Kelto/);
  const interest = [...passengerKeys.nextInterest, userId];
  await waitFor(() => expect(passengerQueries.getQueryData(interest)).toBeNull());
  const routes = await api<PublishedRoute[]>('/client/routes/search');
  const route = routes.find(({ code }) => code === 'T-03');
  const search = {
    routeId: route!.id,
    routeName: 'Juncal',
    directions: '[]',
    targetZoneId: route!.directions[0].targetZoneId,
    seats: 4,
    comfort: 'ANY',
    payment: 'CASH',
    demoRunId: '',
    excludeUnitId: '',
  } as const;
  return { userId, search, back: route!.directions[1].targetZoneId };
}

test('a search that was handed to the home continues there until the passenger cancels it', async () => {
  const { userId, search, back } = await openWithoutSearch();
  await screen.findAllByText(/^T-03 · Ida/);
  const position = { latitude: 9.7509, longitude: -63.1766 };
  await act(() => handSearchToHome({ ...search, targetZoneId: back }, { userId, position }));
  await screen.findByRole('button', { name: /^(Buscando tu KELTO|Revisar viaje)/ });
  await screen.findAllByText(/^T-03 · Vuelta/);
  await act(() => passengerQueries.refetchQueries({ queryKey: passengerKeys.nextInterest }));
  expect(screen.getByRole('button', { name: /^(Buscando tu KELTO|Revisar viaje)/ })).toBeTruthy();

  service.faults.next('/client/kelto/next-interest', { status: 500, message: 'Hoy no.' });
  press('Cancelar búsqueda de KELTO');
  await screen.findByText('Hoy no.');
  press('Cancelar búsqueda de KELTO');
  await screen.findByRole('button', { name: 'Solicitar Kelto' });
  expect(await api('/client/kelto/next-interest')).toBeNull();
});

test('why an alert was refused is forgotten in the other direction', async () => {
  await openWithoutSearch();
  press('Explorar mapa');
  fireEvent.press(await screen.findByRole('button', { name: 'Configurar aviso' }));
  const message = 'Este sentido termina aquí. Elige el otro.';
  service.faults.next('/client/kelto/next-interest', { status: 409, message });
  press(/^Activar aviso/);
  await screen.findByText(message);
  press('Mostrar panel del trayecto');
  expect(screen.getByText(message)).toBeTruthy();
  press('Cambiar sentido del trayecto');
  await waitFor(() => expect(screen.queryByText(message)).toBeNull());
});

test('a late answer doesn’t change an alert that the passenger has just switched on or off', async () => {
  await openWithoutSearch();
  press('Explorar mapa');
  fireEvent.press(await screen.findByRole('button', { name: 'Configurar aviso' }));
  const isOn = () =>
    screen.queryByRole('button', { name: 'Cancelar aviso próximo KELTO' }) !== null;
  const queryKey = passengerKeys.nextInterest;
  /** Presses a button while an answer from before that press is still on its way. */
  async function pressAhead(name: string | RegExp) {
    const data = await api('/client/kelto/next-interest');
    const body = JSON.stringify({ ok: true, data });
    service.faults.next('/client/kelto/next-interest', { delayMs: 1000, body });
    const late = passengerQueries.refetchQueries({ queryKey }, { cancelRefetch: false });
    press(name);
    const wasOn = isOn();
    await waitFor(() => expect(isOn()).toBe(!wasOn));
    await act(() => late);
    await act(() => pause(1100));
    expect(isOn()).toBe(!wasOn);
  }
  await pressAhead(/^Activar aviso/);
  await pressAhead('Cancelar aviso próximo KELTO');
});

test('a search that the service doesn’t know ends, and the passenger is told', async () => {
  const { userId, search } = await openWithoutSearch();
  const searchFor = (ms: number) =>
    act(() => {
      const key = [...passengerKeys.automaticSearch, userId];
      passengerQueries.setQueryData(key, { ...search, expiresAt: Date.now() + ms });
    });
  // The phone was asleep when this search ran out.
  searchFor(-3_600_000);
  await act(() => pause(100));
  expect(screen.getByText(/^Próximo Kelto/)).toBeTruthy();
  searchFor(60_000);
  await screen.findByText('El aviso ya no está activo. Puedes iniciar otra búsqueda.');
  expect(screen.getByRole('button', { name: 'Solicitar Kelto' })).toBeTruthy();
  await comeBack(() => (Date.now = () => now() + 3_600_000));
  await screen.findByText(/^Próximo Kelto/);
  await comeBack(() => {});
  await screen.findByText(/^El aviso ya no/);

  createRide(service.world, 'cuenta-pasajera', sampleRide());
  await act(() => passengerQueries.refetchQueries({ queryKey: passengerKeys.activeRide }));
  await waitFor(() => expect(screen.queryByText(/^El aviso ya no/)).not.toBeOnTheScreen());
});
