import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';
import type { ReactNode } from 'react';

import type { RideWishes } from '@/backend/rides/ride';
import { createRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { type Person, signIn } from '@/backend/testing/people';
import { directionsOf } from '@/backend/town/trayectos';
import { hapticsControls } from '@/device/haptics/index.simulated';
import { notificationsControls } from '@/device/notifications/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { KeltoDriverRealtimeProvider } from '../realtime/KeltoDriverRealtimeProvider';
import { DriverOverlays } from './DriverOverlays';

const UNIT = '/driver/units/unidad-mixta';
const ROUTE = 'trayecto-t-01';
const [there] = directionsOf(ROUTE);
const line = there?.line ?? [];

const service = serviceInTests();
let driver: Person;

const Frame = ({ children }: { children: ReactNode }) => (
  <KeltoDriverRealtimeProvider>
    {children}
    <DriverOverlays />
  </KeltoDriverRealtimeProvider>
);

beforeEach(async () => {
  notificationsControls.setPermission('granted');
  driver = await signIn(service, 'mixta');
  await driver.call('POST', `${UNIT}/start`, { routeId: ROUTE, ...line[0] });
  const journey = { targetZoneId: there?.zoneId, seatCapacity: 4 };
  await driver.call('POST', `${UNIT}/kelto-journey`, journey);
});

const openHome = () =>
  openScreen('home', () => null, { as: 'mixta@example.com', neighbours: ['operation'], Frame });

function ask(who: string, index: number, changes: Partial<RideWishes> = {}) {
  const meetingPoint = { ...(line[index] ?? { lat: 0, lng: 0 }), label: `Parada ${index}` };
  const wishes = sampleRide({ origin: meetingPoint, meetingPoint, ...changes });
  return createRide(service.world, `cuenta-${who}`, wishes);
}

const askTogether = () => [ask('pasajera', 20), ask('sinfoto', 30, { partySize: 2 })];
const press = (text: string) => fireEvent.press(screen.getByText(text));
const alerts = () => notificationsControls.shown().map(({ title }) => title);
const passengersOf = async () =>
  (await driver.call('GET', `${UNIT}/kelto-journey`)).data.passengers as { requestId: string }[];

test('a group is announced once, and accepted as a whole', async () => {
  const { leadsTo } = await openHome();
  const rides = askTogether();
  await screen.findByText('3 pasajeros para tu recorrido');
  // Another passenger's news makes the app read the same group again.
  const before = service.faults.calls(`${UNIT}/kelto-journey/bundle`);
  await act(() => driver.call('PATCH', `${UNIT}/kelto-journey/auto-direction`, { enabled: true }));
  await waitFor(() =>
    expect(service.faults.calls(`${UNIT}/kelto-journey/bundle`)).toBeGreaterThan(before),
  );
  expect(alerts()).toEqual(['2 pasajeros recomendados']);
  expect(hapticsControls.felt()).toEqual(['success']);

  const accept = screen.getByLabelText('Agregar grupo recomendado');
  fireEvent.press(accept);
  fireEvent.press(accept);
  await leadsTo('/operation');
  expect(screen.queryByText('AUTOPILOTO KELTO')).toBeNull();
  expect((await passengersOf()).map(({ requestId }) => requestId).sort()).toEqual(
    rides.map(({ id }) => id).sort(),
  );
});

test('an accept whose answer is lost counts when the journey holds the passengers', async () => {
  const { leadsTo } = await openHome();
  askTogether();
  await screen.findByText('3 pasajeros para tu recorrido');
  service.faults.next(`${UNIT}/kelto-journey/bundle/accept`, { lostAnswer: true });
  press('Agregar grupo recomendado');
  await leadsTo('/operation');
  expect(await passengersOf()).toHaveLength(2);
});

test('an ignored group goes to other drivers; a hidden one stays reserved', async () => {
  await openHome();
  askTogether();
  await screen.findByText('3 pasajeros para tu recorrido');
  fireEvent.press(screen.getByLabelText('Ocultar'));
  expect(screen.queryByText('AUTOPILOTO KELTO')).toBeNull();
  const bundle = () => driver.call('GET', `${UNIT}/kelto-journey/bundle`);
  expect((await bundle()).data.passengerCount).toBe(2);

  ask('sinunidad', 40);
  await screen.findByText('4 pasajeros para tu recorrido');
  press('Ignorar esta recomendación');
  press('Sí, ignorar');
  await waitFor(() => expect(screen.queryByText('AUTOPILOTO KELTO')).not.toBeOnTheScreen());
  expect((await bundle()).data.passengerCount).toBe(0);
});
