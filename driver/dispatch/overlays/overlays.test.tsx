import { router, useLocalSearchParams } from 'expo-router';
import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';
import type { ReactNode } from 'react';
import { Text } from 'react-native';

import { OFFER_MS } from '@/backend/rides/aim';
import { cancelRide } from '@/backend/rides/rides';
import { api } from '@/core/api/client';
import { takeConsentQuestions } from '@/core/session/terms';
import { hapticsControls } from '@/device/haptics/index.simulated';
import { notificationsControls } from '@/device/notifications/index.simulated';
import type { KeltoJourney } from '@/domain/journeys';
import {
  getKeltoJourneyBundle,
  setKeltoJourneyAutoDirection,
} from '@/driver/journey/journeyInterface';
import { askAt, goToWork, post, UNIT_ID, UNIT_PATH } from '@/testing/driverAtWork';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { resolveActiveUnitId } from '../activeUnit';
import { KeltoDriverRealtimeProvider } from '../realtime/KeltoDriverRealtimeProvider';
import { createBundleOffer } from './bundleOffer';
import { DriverOverlays } from './DriverOverlays';

const service = serviceInTests();

const Frame = ({ children }: { children: ReactNode }) => (
  <KeltoDriverRealtimeProvider>
    {children}
    <DriverOverlays />
  </KeltoDriverRealtimeProvider>
);

beforeEach(async () => {
  notificationsControls.setPermission('granted');
  await goToWork();
});

const openHome = () => openScreen('home', () => null, { neighbours: ['operation'], Frame });
const askTogether = () => [
  askAt(service, 'pasajera', 20),
  askAt(service, 'sinfoto', 30, { partySize: 2 }),
];
const press = (text: string) => fireEvent.press(screen.getByText(text));
const alerts = () => notificationsControls.shown().map(({ title }) => title);
const passengersNow = async () =>
  (await api<KeltoJourney>(`${UNIT_PATH}/kelto-journey`)).passengers;

test('a group is announced once, and accepted as a whole', async () => {
  const { leadsTo } = await openHome();
  const rides = askTogether();
  await screen.findByText('3 pasajeros para tu recorrido');
  // An event makes the app load the same group again.
  const before = service.faults.calls(`${UNIT_PATH}/kelto-journey/bundle`);
  // The group may have been found before the channel was open, so send events until one arrives.
  let isAutomatic = false;
  await waitFor(async () => {
    isAutomatic = !isAutomatic;
    await act(() => setKeltoJourneyAutoDirection(UNIT_ID, isAutomatic));
    expect(service.faults.calls(`${UNIT_PATH}/kelto-journey/bundle`)).toBeGreaterThan(before);
  });
  expect(alerts()).toEqual(['2 pasajeros recomendados']);
  expect(hapticsControls.felt()).toEqual(['success']);

  const accept = screen.getByLabelText('Agregar grupo recomendado');
  fireEvent.press(accept);
  fireEvent.press(accept);
  await leadsTo('/operation');
  expect(screen.queryByText('AUTOPILOTO KELTO')).toBeNull();
  expect((await passengersNow()).map(({ requestId }) => requestId).sort()).toEqual(
    rides.map(({ id }) => id).sort(),
  );
});

test('a request is only announced again if the driver has missed it', async () => {
  await openScreen('home', () => null);
  const offer = createBundleOffer(undefined, () => {});
  askAt(service, 'pasajera', 20, { exclusive: true });
  const announced = async (afterMs: number) => {
    await service.clock.advance(afterMs);
    await offer.reload();
    return [offer.store.getState().bundle?.passengerCount, ...hapticsControls.felt()];
  };
  expect(await announced(0)).toEqual([1, 'success']);
  // The private ride gives way to a group for a while.
  const others = ['sinfoto', 'vecindad-1'].map((who) => askAt(service, who, 30));
  expect(await announced(0)).toEqual([2, 'success']);
  for (const ride of others) cancelRide(service.world, ride, '');
  expect(await announced(0)).toEqual([1]);
  expect(await announced(OFFER_MS)).toEqual([undefined]);
  expect(await announced(25_000)).toEqual([1, 'success']);
});

test('a driver who has just gone online sees a request at once', async () => {
  await post(`${UNIT_PATH}/stop`);
  await openHome();
  // An open home looks every few seconds, so remember for a moment that no unit is at work.
  const asked = () => service.faults.calls('/driver/me');
  await waitFor(async () => {
    const before = asked();
    await resolveActiveUnitId();
    expect(asked()).toBe(before);
  });

  void goToWork().then(() => askAt(service, 'pasajera', 20));
  await screen.findByText('1 pasajero para tu recorrido');
});

test('a driver who is too late for a single passenger can read so, and then sees the next one', async () => {
  const { leadsTo } = await openHome();
  const gone = askAt(service, 'pasajera', 20, { exclusive: true });
  await screen.findByText('1 pasajero para tu recorrido');
  // The phone doesn't learn of the cancellation before the driver presses.
  const path = `${UNIT_PATH}/kelto-journey/bundle`;
  service.faults.next(path, { status: 503 });
  cancelRide(service.world, gone, '');
  press('Agregar grupo recomendado');
  const refusal = 'La recomendación cambió. Revisa la combinación actualizada.';
  await screen.findByText(refusal);
  await act(() => new Promise((resolve) => void setTimeout(resolve, 1500)));
  expect(screen.getByText(refusal)).toBeOnTheScreen();

  const next = askAt(service, 'sinfoto', 30);
  await screen.findByText('Conductor sin foto');
  press('Agregar grupo recomendado');
  await leadsTo('/operation');
  expect(next.status).toBe('MATCHED');
});

test('an acceptance whose answer was lost counts if the journey contains the passengers', async () => {
  const { leadsTo } = await openHome();
  askTogether();
  await screen.findByText('3 pasajeros para tu recorrido');
  service.faults.next(`${UNIT_PATH}/kelto-journey/bundle/accept`, { lostAnswer: true });
  press('Agregar grupo recomendado');
  await leadsTo('/operation');
  expect(await passengersNow()).toHaveLength(2);
});

test('a group that couldn’t be accepted isn’t loaded again once the driver is on the operation screen', async () => {
  const { leadsTo } = await openHome();
  askTogether();
  await screen.findByText('3 pasajeros para tu recorrido');
  const path = `${UNIT_PATH}/kelto-journey/bundle`;
  service.faults.next(`${path}/accept`, { status: 409, delayMs: 200 });
  press('Agregar grupo recomendado');
  act(() => router.push('/operation'));
  await leadsTo('/operation');
  const before = service.faults.calls(path);
  // By now the refusal has arrived, and the group would have been loaded again.
  await act(() => new Promise((resolve) => void setTimeout(resolve, 1200)));
  expect(service.faults.calls(path)).toBe(before);
  expect(screen.queryByText('AUTOPILOTO KELTO')).toBeNull();
});

test('accepting a group first asks the driver to accept new terms', async () => {
  const leave = takeConsentQuestions(async (type) => type === 'DRIVER_TERMS');
  const { leadsTo } = await openHome();
  askTogether();
  await screen.findByText('3 pasajeros para tu recorrido');
  service.faults.next(`${UNIT_PATH}/kelto-journey/bundle/accept`, { status: 428 });
  press('Agregar grupo recomendado');
  await leadsTo('/operation');
  leave();
});

test('an ignored group goes to other drivers; a hidden one stays reserved', async () => {
  await openHome();
  askTogether();
  await screen.findByText('3 pasajeros para tu recorrido');
  fireEvent.press(screen.getByLabelText('Ocultar'));
  expect(screen.queryByText('AUTOPILOTO KELTO')).toBeNull();
  const groupNow = async () => (await getKeltoJourneyBundle(UNIT_ID)).passengerCount;
  await waitFor(async () => expect(await groupNow()).toBe(2));

  askAt(service, 'sinunidad', 40);
  await screen.findByText('4 pasajeros para tu recorrido');
  press('Ignorar esta recomendación');
  press('Sí, ignorar');
  await waitFor(() => expect(screen.queryByText('AUTOPILOTO KELTO')).not.toBeOnTheScreen());
  await waitFor(async () => expect(await groupNow()).toBe(0));
});

test('following a recommendation on the operation screen doesn’t open that screen again', async () => {
  for (const who of ['pasajera', 'sinfoto', 'sinunidad', 'postulante']) {
    askAt(service, who, 5, { direction: 'VUELTA', partySize: 4 });
  }
  await service.clock.advance(95_000);
  const Opened = () => <Text>{JSON.stringify(useLocalSearchParams())}</Text>;
  const params = { unitId: UNIT_ID, zoneName: 'Tipuro' };
  await openScreen('operation', Opened, { params, Frame });
  fireEvent.press(await screen.findByText(/^Ir hacia/));
  await waitFor(() => expect(screen.queryByText(/^Ir hacia/)).not.toBeOnTheScreen());
  await act(() => new Promise((resolve) => void setTimeout(resolve, 50)));
  expect(screen.getByText(JSON.stringify(params))).toBeOnTheScreen();
});
