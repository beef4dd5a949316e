import { router, Stack, Tabs } from 'expo-router';
import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';
import type { ReactNode } from 'react';

import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { passengerQueries } from '@/core/data/queryClient';
import { useAuth } from '@/core/session/AuthProvider';
import { pause } from '@/core/tools/pause';
import { appStateControls } from '@/device/app-state/index.simulated';
import { backButtonControls } from '@/device/back-button/index.simulated';
import { mapControls } from '@/device/map/MemoryMap';
import { notificationsControls } from '@/device/notifications/index.simulated';
import { reachabilityControls } from '@/device/reachability/index.simulated';
import { systemAlertControls } from '@/device/system-alert/index.simulated';
import { clockTime, DAY_MS, dayStart, venezuelaClock } from '@/domain/venezuelaTime';
import { NotificationCenterBridge } from '@/passenger/shell/notifications/NotificationCenterBridge';
import { PlacePicker } from '@/passenger/trayectos/places/PlacePicker';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';
import { alongRoute } from '@/testing/workingUnit';

import { keepDraft } from './draft';
import ScheduledRides from './ScheduledRides';

// Each test starts at noon, since some need a later hour today, or an earlier one tomorrow. This
// comes before the service's own setup, so that its sample data is created at noon, too.
beforeEach(() => service.clock.set(dayStart(service.clock.now(), -1) + DAY_MS / 2));
const service = serviceInTests();
// Each test stands for a new start of the app.
afterEach(() => keepDraft(null));

const PATH = 'passenger/(tabs)/profile/scheduled-rides';
const BOOKINGS = '/client/scheduled-rides';
const [from, to] = [alongRoute(2500), alongRoute(5000)];
const TRIP = {
  originLat: String(from.lat),
  originLng: String(from.lng),
  originLabel: 'Casa de Ana',
  destinationLat: String(to.lat),
  destinationLng: String(to.lng),
  destinationLabel: 'Trabajo',
};

const open = (params = {}) =>
  openScreen(PATH, ScheduledRides, {
    as: 'pasajera@example.com',
    neighbours: ['passenger/(tabs)/routes', 'passenger/(tabs)/wallet'],
    params,
  });
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
const rides = () => {
  const { id } = service.world.accounts.find('pasajera@example.com')!;
  return service.world
    .reservationsOf(id)
    .filter(({ wishes }) => wishes.origin.label === 'Casa de Ana');
};

/** Lets time pass. The app learns of it from the next answer. */
async function wait(ms: number) {
  await service.clock.advance(ms);
  await act(() => read(BOOKINGS));
}

/** The days are the first choices of their step. */
const dayIn = (days: number) => screen.getAllByRole('radio')[days]!;

async function untilQuote(firstIn = 1) {
  await waitFor(() => expect(screen.getByRole('button', { name: 'Continuar' })).toBeEnabled());
  press('Continuar');
  fireEvent.press(dayIn(firstIn));
  fireEvent.press(screen.getByRole('radio', { name: 'Diario' }));
  press('Añadir un viaje');
  press('Continuar');
  press('Calcular tarifa');
  await waitFor(() =>
    expect(screen.getByRole('button', { name: 'Solicitar serie' })).toBeEnabled(),
  );
}

test('a series whose answer is lost is booked once, whatever is pressed next', async () => {
  await open(TRIP);
  await untilQuote();
  // The booking is sent twice, and neither answer arrives.
  service.faults.next(BOOKINGS, { lostAnswer: true });
  service.faults.next(BOOKINGS, { lostAnswer: true });
  press('Solicitar serie');
  await waitFor(() => expect(rides()).toHaveLength(3));
  await waitFor(() =>
    expect(screen.getByRole('button', { name: 'Calcular nuevamente' })).toBeEnabled(),
  );
  press('Calcular nuevamente');
  await screen.findByText('Reserva solicitada. Consulta su estado en tu agenda.');
  expect(rides()).toHaveLength(3);
  await screen.findAllByText(/Diario · Viaje 1 de 3/);
  fireEvent.press(screen.getAllByText('Más opciones')[0]!);
  press('Cancelar reservas futuras de la serie');
  act(() => systemAlertControls.press('Cancelar serie'));
  await waitFor(() =>
    expect(rides().map(({ state }) => state)).toEqual(['CANCELLED', 'CANCELLED', 'CANCELLED']),
  );

  // Opening the screen with the same trip again starts the wizard again.
  act(() => router.setParams(TRIP));
  screen.getByText('PASO 1 DE 4');
});

test.each([
  ['never arrived', { status: 503 }, '07:00'],
  ['has arrived', { lostAnswer: true }, '06:30'],
])(
  'after the hour was changed, an earlier booking that %s isn’t sent instead',
  async (_, fault, hour) => {
    await open(TRIP);
    await untilQuote();
    service.faults.next(BOOKINGS, fault);
    service.faults.next(BOOKINGS, fault);
    press('Solicitar serie');
    await waitFor(() => expect(screen.getByRole('button', { name: 'Fecha y hora' })).toBeEnabled());
    press('Fecha y hora');
    fireEvent.press(screen.getByRole('radio', { name: '07:00' }));
    press('Continuar');
    press('Calcular tarifa');
    if (hour === '07:00') {
      await waitFor(() =>
        expect(screen.getByRole('button', { name: 'Solicitar serie' })).toBeEnabled(),
      );
      expect(rides()).toHaveLength(0);
      press('Solicitar serie');
    } else await screen.findByText(/^Tu reserva anterior.*sí se hizo/);
    await screen.findByText('Mis reservas');
    const hours = rides().map((ride) => clockTime(venezuelaClock(ride.scheduledAt)).slice(0, 5));
    expect(hours).toEqual([hour, hour, hour]);
  },
);

test('the back button goes one step back, a new trip clears old messages, and no trip shows the agenda', async () => {
  await open(TRIP);
  await waitFor(() => expect(screen.getByRole('button', { name: 'Continuar' })).toBeEnabled());
  press('Continuar');
  screen.getByText('PASO 2 DE 4');
  act(() => void backButtonControls.press());
  screen.getByText('PASO 1 DE 4');
  screen.getByText('Casa de Ana');
  press('Continuar');
  fireEvent.changeText(screen.getByLabelText('Hora de recogida en formato 24 horas'), '7');
  press('Continuar');
  const wrong = screen.getByText(/escribe la hora en formato HH:MM/);
  act(() => router.setParams({ ...TRIP, destinationLabel: 'Casa de Eva' }));
  screen.getByText('Casa de Eva');
  expect(wrong).not.toBeOnTheScreen();
  const none = Object.fromEntries(Object.keys(TRIP).map((key) => [key, undefined]));
  act(() => router.setParams(none));
  screen.getByText('Mis reservas');
});

test('opening the screen with a trip replaces one that was changed there in the meantime', async () => {
  await open(TRIP);
  press('Mis lugares guardados');
  fireEvent.press(await screen.findByRole('button', { name: 'Universidad como destino' }));
  screen.getByRole('button', { name: /^DESTINO: Universidad de Oriente/ });
  await waitFor(() => expect(screen.getByRole('button', { name: 'Continuar' })).toBeEnabled());
  press('Continuar');
  act(() => router.setParams(TRIP));
  screen.getByText('PASO 1 DE 4');
  screen.getByRole('button', { name: 'DESTINO: Trabajo' });
});

test('a pickup without a name counts as chosen, and gets its name without losing the price', async () => {
  service.faults.next('/maps/reverse', { delayMs: 1500 });
  await open({ ...TRIP, originLabel: 'Tu ubicación actual' });
  screen.getByRole('button', { name: 'RECOGIDA: Punto seleccionado' });
  press('Mis lugares guardados');
  screen.getByText('Salida: Punto seleccionado · Destino: Trabajo');
  await untilQuote();
  await screen.findByText(/Avenida Alirio Ugarte Pelayo → Trabajo$/, {}, { timeout: 3000 });
  expect(screen.getByRole('button', { name: 'Solicitar serie' })).toBeEnabled();
});

test('a booking is confirmed even if its wizard was opened the day before', async () => {
  await open(TRIP);
  await wait(DAY_MS);
  await untilQuote();
  press('Solicitar serie');
  await screen.findByText('Reserva solicitada. Consulta su estado en tu agenda.');
});

test('the review names the walk after getting off, too', async () => {
  await open({ ...TRIP, destinationLng: String(to.lng + 0.004) });
  await untilQuote();
  screen.getByText(/^Al bajar caminas \d{3} m · \d min/);
});

test('the day after a booking, the next one starts as a single ride tomorrow', async () => {
  await open(TRIP);
  await untilQuote();
  press('Solicitar serie');
  await screen.findByText('Mis reservas');
  await wait(DAY_MS);
  press('Actualizar');
  await screen.findByText(/^Diario · Viaje 2 de 3/);
  expect(screen.queryByText(/^Reserva solicitada/)).not.toBeOnTheScreen();
  press('Programar un viaje');
  press('Continuar');
  expect(screen.getByRole('radio', { name: /^Mañana/ })).toBeChecked();
  expect(screen.getByRole('radio', { name: 'Una vez' })).toBeChecked();
});

test('another trip from the planner starts as a single ride, even right after a series was booked', async () => {
  await open(TRIP);
  await untilQuote();
  press('Solicitar serie');
  await screen.findByText('Mis reservas');
  const other = { destinationLat: String(alongRoute(4500).lat), destinationLabel: 'Casa de Eva' };
  act(() => router.setParams({ ...TRIP, ...other }));
  await waitFor(() => expect(screen.getByRole('button', { name: 'Continuar' })).toBeEnabled());
  screen.getByText('Casa de Eva');
  press('Continuar');
  expect(screen.getByRole('radio', { name: 'Una vez' })).toBeChecked();
});

test('a late answer to a booking isn’t reported as one for the trip that was started since', async () => {
  await open(TRIP);
  await untilQuote();
  service.faults.next(BOOKINGS, { delayMs: 300 });
  press('Solicitar serie');
  const other = { destinationLat: String(alongRoute(4500).lat), destinationLabel: 'Casa de Eva' };
  act(() => router.setParams({ ...TRIP, ...other }));
  await screen.findByText(/^Tu reserva anterior, para el .* sí se hizo/);
  await begin();
  screen.getByText('Casa de Eva');
});

test('a review stays visible without a connection, and can be sent when it returns', async () => {
  await open(TRIP);
  await untilQuote();
  act(() => reachabilityControls.set(false));
  press('Solicitar serie');
  await screen.findByText('No se pudo consultar la configuración de reservas.');
  screen.getByText('Revisa tu reserva');
  expect(screen.getByRole('button', { name: 'Solicitar serie' })).toBeDisabled();
  act(() => reachabilityControls.set(true));
  await waitFor(() =>
    expect(screen.getByRole('button', { name: 'Solicitar serie' })).toBeEnabled(),
  );
  expect(rides()).toHaveLength(0);
});

test('a notification about a reservation opens the tab that has it, even from the wizard', async () => {
  await open(TRIP);
  await untilQuote();
  press('Solicitar serie');
  await screen.findByText('Mis reservas');
  const [first, , last] = rides();
  service.world.reservations.update(first!, { state: 'CANCELLED' });
  press('Actualizar');
  // Open the screen with the next trip, as the planner and the map do.
  act(() => router.setParams(TRIP));
  screen.getByText('PASO 1 DE 4');
  const isChosen = (name: RegExp) => expect(screen.getByRole('tab', { name })).toBeSelected();
  for (const [id, name] of [
    [first!.id, /^Historial/],
    [last!.id, /^Próximos/],
    [first!.id, /^Historial/],
  ] as const) {
    act(() => router.setParams({ reservation: id }));
    await waitFor(() => isChosen(name));
  }
  fireEvent.press(screen.getByRole('tab', { name: /^Hoy/ }));
  isChosen(/^Hoy/);
});

test.each([
  ['was booked', false],
  ['was in a notification', true],
])('today’s rides are shown first, whatever %s the day before', async (_, isTold) => {
  await open(TRIP);
  await untilQuote();
  press('Solicitar serie');
  const tab = (name: RegExp) => screen.findByRole('tab', { name });
  expect(await tab(/^Próximos/)).toBeSelected();
  const [first, second] = rides();
  if (isTold) act(() => router.setParams({ reservation: first!.id }));
  act(() => router.push('/passenger/wallet'));
  await wait(DAY_MS);
  service.world.reservations.update(first!, { state: 'CANCELLED' });
  service.world.reservations.update(second!, { scheduledAt: service.clock.now() });
  act(() => router.back());
  press('Actualizar');
  await waitFor(async () => expect(await tab(/^Hoy/)).toBeSelected());
});

test('until the reservations are loaded, the tabs don’t count them as none', async () => {
  service.faults.always(BOOKINGS, { status: 503, delayMs: 500 });
  await open();
  await screen.findByText('Mis reservas');
  expect(screen.queryByText('0')).toBeNull();
  await screen.findByText(/^No se pudo consultar la agenda/);
  expect(screen.queryByText('0')).toBeNull();
  service.faults.clear();
  press('Actualizar');
  fireEvent.press(await screen.findByText('Más opciones'));
  screen.getAllByText('0');
});

test('after today’s ride was cancelled, no later one takes its place', async () => {
  const [next] = service.world.openReservations();
  service.world.reservations.update(next!, { scheduledAt: service.clock.now() });
  await open();
  fireEvent.press(await screen.findByText('Más opciones'));
  press('Cancelar reserva');
  act(() => systemAlertControls.press('Cancelar reserva'));
  await screen.findByText('No hay viajes para hoy');
});

test('the agenda is loaded again as soon as a notification arrives', async () => {
  // Otherwise, "a driver has accepted" would appear above a card that is still waiting for one.
  const Frame = ({ children }: { children: ReactNode }) => (
    <>
      {useAuth().user && <NotificationCenterBridge />}
      {children}
    </>
  );
  await openScreen(PATH, ScheduledRides, { as: 'pasajera@example.com', Frame });
  await screen.findByText('Mis reservas');
  await waitFor(() =>
    expect(screen.getByRole('button', { name: 'Programar un viaje' })).toBeEnabled(),
  );
  const asked = service.faults.calls(BOOKINGS);
  const data = { targetMode: 'PASSENGER', type: 'RIDE_SCHEDULED' };
  act(() => void notificationsControls.receive({ title: 'Reserva', body: '', data }));
  await waitFor(() => expect(service.faults.calls(BOOKINGS)).toBe(asked + 1));
});

test.each([
  ['a notification says that the driver can come', 'receive'],
  ['the passenger leaves the app', 'leave'],
  ['the passenger opens another screen', 'open'],
])('the message that the driver isn’t online disappears when %s', async (_, way) => {
  const [next] = service.world.openReservations();
  service.world.reservations.update(next!, {
    scheduledAt: service.clock.now() + 600_000,
    preference: 'DRIVER',
    fallbackAllowed: false,
  });
  await open();
  const notify = (message: string) =>
    service.world.raise({ type: 'reservation-news', reservation: next!, message });
  const load = () =>
    act(async () => {
      await passengerQueries.invalidateQueries({ queryKey: passengerKeys.notifications });
      await pause(0); // until the screen knows
    });
  const button = await screen.findByText('Activar viaje');
  notify('Actívalo para que te recojan.');
  await service.clock.advance(2000);
  fireEvent.press(button);
  act(() => systemAlertControls.press('Activar'));
  await screen.findByText(/todavía no está conectado/);
  if (way === 'receive') {
    await load();
    expect(screen.getByText(/todavía no está conectado/)).toBeOnTheScreen();
    notify('Ya viene.');
    await load();
  }
  if (way === 'leave') act(() => appStateControls.set('background'));
  if (way === 'open') act(() => router.push('/passenger/wallet'));
  if (way === 'leave') act(() => appStateControls.set('active'));
  if (way === 'open') act(() => router.back());
  await screen.findByText('Activar viaje');
  await waitFor(() =>
    expect(screen.queryByText(/todavía no está conectado/)).not.toBeOnTheScreen(),
  );
});

test('one cent short is not enough, unless Kelto pays the first ride', async () => {
  const balanceUsd = (cents: number, freeRidesToBook = 0) =>
    JSON.stringify({ ok: true, data: { wallet: { balanceUsd: cents / 100, freeRidesToBook } } });
  await open(TRIP);
  await untilQuote();
  const total = screen.getByText(/Total de la serie/).children.join('');
  const needed = Math.round(Number(/\$([\d.]+)/.exec(total)?.[1]) * 100);
  service.faults.always('/client/access-wallet', { body: balanceUsd(needed - 1) });
  press('Calcular nuevamente');
  await screen.findByText('Faltan $0.01');
  expect(screen.getByRole('button', { name: 'Solicitar serie' })).toBeDisabled();
  service.faults.clear();
  service.faults.always('/client/access-wallet', { body: balanceUsd(needed) });
  press('Calcular nuevamente');
  await screen.findByText('Suficiente para reservar');
  service.faults.clear();
  service.faults.always('/client/access-wallet', { body: balanceUsd((needed / 3) * 2, 1) });
  press('Calcular nuevamente');
  await screen.findByText('Kelto paga el primero: es tu viaje gratis.');
  const { accounts } = service.world;
  accounts.update(accounts.get('cuenta-vecindad-5')!, { firstPaidTripAt: service.clock.now() });
  press('Solicitar serie');
  await screen.findByText('Mis reservas');
  expect(rides()).toHaveLength(3);
  await screen.findByText('Viaje gratis · lo paga Kelto · activación manual.');
});

/** The "Perfil" tab closes this screen, so a passenger who comes back opens a new one. */
async function reopen(params = {}) {
  act(() => router.replace('/passenger/wallet'));
  await waitFor(() => expect(screen.queryByText(/^PASO|^Mis reservas/)).not.toBeOnTheScreen());
  act(() => router.push({ pathname: '/passenger/(tabs)/profile/scheduled-rides', params }));
}
async function begin() {
  const name = 'Programar un viaje';
  await waitFor(() => expect(screen.getByRole('button', { name })).toBeEnabled());
  press(name);
}

test.each([
  { firstIn: 1, days: 0, isIn: 1 },
  { firstIn: 3, days: 1, isIn: 2 },
  // Its first day has passed, so it starts tomorrow.
  { firstIn: 1, days: 2, isIn: 1 },
])(
  'a series that starts in $firstIn days is still there $days days later, until it is booked',
  async (series) => {
    await open(TRIP);
    await untilQuote(series.firstIn);
    await wait(series.days * DAY_MS);
    await reopen();
    await begin();
    screen.getByText('Casa de Ana');
    press('Continuar');
    expect(dayIn(series.isIn)).toBeChecked();
    expect(screen.getByRole('radio', { name: 'Diario' })).toBeChecked();
    press('Continuar');
    // The price has to be calculated again.
    press('Calcular tarifa');
    await waitFor(() =>
      expect(screen.getByRole('button', { name: 'Solicitar serie' })).toBeEnabled(),
    );
    press('Solicitar serie');
    await screen.findByText('Mis reservas');
    expect(rides()).toHaveLength(3);
    await reopen();
    await begin();
    expect(screen.queryByText('Casa de Ana')).not.toBeOnTheScreen();
  },
);

test('a trip that is to be booked again unchanged is kept if the passenger leaves before that', async () => {
  await open(TRIP);
  const untilPrice = async () => {
    await waitFor(() => expect(screen.getByRole('button', { name: 'Continuar' })).toBeEnabled());
    press('Continuar');
    press('Continuar');
    press('Calcular tarifa');
    await waitFor(() =>
      expect(screen.getByRole('button', { name: 'Solicitar reserva' })).toBeEnabled(),
    );
  };
  await untilPrice();
  press('Solicitar reserva');
  await screen.findByText('Mis reservas');
  await wait(DAY_MS);
  act(() => router.push('/passenger/wallet'));
  act(() => router.back());
  await begin();
  await untilPrice();
  await reopen();
  await begin();
  screen.getByText('Casa de Ana');
});

test('a passenger who only looked at the agenda yesterday starts with tomorrow, even before dawn', async () => {
  await open();
  await screen.findByText('Mis reservas');
  // It is four in the morning.
  await wait((2 / 3) * DAY_MS);
  await reopen();
  await begin();
  act(() => router.setParams(TRIP));
  await waitFor(() => expect(screen.getByRole('button', { name: 'Continuar' })).toBeEnabled());
  press('Continuar');
  expect(dayIn(1)).toBeChecked();
});

test('a trip from the planner starts as a single ride, unless it was entered before', async () => {
  await open(TRIP);
  await untilQuote();
  const isSeries = async (params: object) => {
    await reopen(params);
    await waitFor(() => expect(screen.getByRole('button', { name: 'Continuar' })).toBeEnabled());
    press('Continuar');
    return screen.queryByRole('radio', { name: 'Diario', checked: true }) !== null;
  };
  expect(await isSeries(TRIP)).toBe(true);
  expect(await isSeries({ ...TRIP, destinationLat: String(alongRoute(4500).lat) })).toBe(false);
});

test('under the tabs, only a place that was chosen on the map keeps the series', async () => {
  await openScreen(PATH, ScheduledRides, {
    as: 'pasajera@example.com',
    neighbours: ['passenger/(tabs)/routes'],
    others: {
      'passenger/(tabs)/_layout': () => <Tabs backBehavior="history" />,
      'passenger/(tabs)/profile/_layout': () => <Stack />,
      'passenger/(tabs)/place-picker': PlacePicker,
    },
    params: TRIP,
  });
  await untilQuote();
  press('Recorrido');
  const openMap = async () => {
    fireEvent.press(screen.getByRole('button', { name: /^DESTINO/ }));
    await waitFor(() =>
      expect(screen.getByRole('button', { name: 'Usar este destino' })).toBeEnabled(),
    );
  };
  const isSeries = async () => {
    await screen.findByText('PASO 1 DE 4');
    press('Continuar');
    return screen.queryByRole('radio', { name: 'Diario', checked: true }) !== null;
  };
  const other = alongRoute(4500);
  const region = { latitude: other.lat, longitude: other.lng };
  await openMap();
  act(() => mapControls.drag({ ...region, latitudeDelta: 0.02, longitudeDelta: 0.02 }));
  press('Usar este destino');
  expect(await isSeries()).toBe(true);
  press('Recorrido');
  await openMap();
  act(() => router.back());
  await screen.findByText('PASO 1 DE 4');
  act(() => router.navigate('/passenger/(tabs)/routes'));
  // Like "Programar viaje" in the planner.
  act(() => router.push({ pathname: '/passenger/(tabs)/profile/scheduled-rides', params: TRIP }));
  expect(await isSeries()).toBe(false);
  // The last change of the tabs ends a moment later.
  await act(() => new Promise((resolve) => setTimeout(resolve, 100)));
});

test.each([
  ['is not made twice when the passenger comes back', 'PENDING', 3],
  ['is made again after it was cancelled', 'CANCELLED', 6],
] as const)(
  'a booking whose answer comes after the passenger has left %s',
  async (_, state, count) => {
    await open(TRIP);
    await untilQuote();
    const calls = service.faults.calls(BOOKINGS);
    service.faults.next(BOOKINGS, { delayMs: 60_000 });
    press('Solicitar serie');
    await waitFor(() => expect(service.faults.calls(BOOKINGS)).toBe(calls + 1));
    await reopen();
    await service.clock.advance(60_000);
    await waitFor(() => expect(rides()).toHaveLength(3));
    for (const ride of rides()) service.world.reservations.update(ride, { state });
    await begin();
    press('Continuar');
    press('Continuar');
    press('Calcular tarifa');
    if (state === 'CANCELLED') {
      fireEvent.press(
        await screen.findByRole('button', { name: 'Solicitar serie', disabled: false }),
      );
    }
    await screen.findByText('Reserva solicitada. Consulta su estado en tu agenda.');
    expect(rides()).toHaveLength(count);
  },
);

test('the next account on the phone sees nothing of what was entered', async () => {
  const { signIn } = await open(TRIP);
  await untilQuote();
  act(() => router.replace('/passenger/wallet'));
  await signIn('mixta@example.com');
  await reopen();
  await begin();
  expect(screen.queryByText('Casa de Ana')).not.toBeOnTheScreen();
});
