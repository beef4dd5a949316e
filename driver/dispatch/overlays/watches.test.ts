import { waitFor } from '@testing-library/react-native';

import { acceptRide } from '@/backend/journeys/offers';
import { cancelRide } from '@/backend/rides/rides';
import {
  ACTIVE_UNIT_KEY,
  LOCATION_TASK,
  prepareTracking,
  startBackgroundTracking,
} from '@/core/location/driverTracking';
import { deleteStoredItem } from '@/core/storage/secureItems';
import { backgroundLocation } from '@/device/background-location';
import { backgroundLocationControls } from '@/device/background-location/index.simulated';
import { locationControls } from '@/device/location/index.simulated';
import { notificationsControls } from '@/device/notifications/index.simulated';
import { freshContext } from '@/device/simulated/scriptContext';
import { acceptKeltoJourneyCandidate } from '@/driver/journey/journeyInterface';
import { askAt, goToWork, post, UNIT_ID, UNIT_PATH } from '@/testing/driverAtWork';
import { serviceInTests } from '@/testing/serviceInTests';

import { resolveActiveUnitId } from '../activeUnit';
import { createNewPassengersWatch } from './newPassengers';
import { createRepositionOffer } from './repositionOffer';

const service = serviceInTests({ accessTokenSeconds: 86_400 });
beforeEach(async () => {
  notificationsControls.setPermission('granted');
  await goToWork();
});
afterEach(() => jest.useRealTimers());

const alerts = () => notificationsControls.shown().map(({ title, body }) => [title, body]);

test('hidden guidance returns with the next poll, not with an event, and is announced only once', async () => {
  for (const who of ['pasajera', 'sinfoto', 'sinunidad', 'postulante']) {
    askAt(service, who, 5, { direction: 'VUELTA', partySize: 4 });
  }
  await service.clock.advance(95_000);
  const offer = createRepositionOffer();
  const shown = () => offer.store.getState().guidance?.status ?? null;
  await offer.poll();
  expect(shown()).toBe('OFFERED');
  offer.hide();
  await offer.reload();
  expect(shown()).toBeNull();
  await offer.poll();
  expect(shown()).toBe('OFFERED');
  expect(alerts()).toHaveLength(1);

  expect(await offer.accept()).toBe(UNIT_ID);
  await offer.poll();
  expect(shown()).toBeNull();
});

test('passengers who join the journey are announced once, and those who were there before never', async () => {
  const { world } = service;
  const unit = world.units.get(UNIT_ID)!;
  const join = async (who: string, index: number) => {
    const ride = askAt(service, who, index);
    acceptRide(world, unit, ride);
    return ride;
  };
  const watch = createNewPassengersWatch();
  const card = () => watch.store.getState().card;
  await join('pasajera', 20);
  await watch.check();
  expect(card()).toBeNull();

  // Passengers whom the driver has accepted personally aren't announced.
  const chosen = askAt(service, 'conductor', 25);
  await acceptKeltoJourneyCandidate(UNIT_ID, chosen.id);
  await watch.check();
  expect(card()).toBeNull();
  cancelRide(world, chosen, 'Prueba.');

  await join('sinfoto', 30);
  await watch.check();
  expect(card()).toMatchObject({ count: 1, body: 'Conductor sin foto · Parada 30' });
  watch.close();
  await watch.check();
  expect(card()).toBeNull();
  expect(alerts()).toEqual([
    ['Pasajero añadido automáticamente', 'Conductor sin foto · Parada 30'],
  ]);

  // Two passengers join while the journey can't be loaded.
  service.faults.next(`${UNIT_PATH}/kelto-journey`, { status: 503 });
  const first = await join('sinunidad', 40);
  const last = await join('postulante', 50);
  await watch.check();
  expect(card()).toBeNull();
  await watch.check();
  expect(card()).toMatchObject({ count: 2, title: '2 pasajeros añadidos' });

  // They cancel before the driver has read the card.
  cancelRide(world, first, 'Prueba.');
  await watch.check();
  expect(card()).not.toBeNull();
  cancelRide(world, last, 'Prueba.');
  await watch.check();
  expect(card()).toBeNull();
});

test('a check without an answer is given up, so that the next one can run', async () => {
  jest.useFakeTimers({ advanceTimers: true, doNotFake: ['nextTick', 'setImmediate'] });
  const path = `${UNIT_PATH}/kelto-journey`;
  const watch = createNewPassengersWatch();
  await watch.check();
  const asked = service.faults.calls(path);
  service.faults.next(path, { delayMs: 3_600_000 });
  const lost = watch.check();
  await waitFor(() => expect(service.faults.calls(path)).toBe(asked + 1));
  await jest.advanceTimersByTimeAsync(20_000);
  await lost;
  await watch.check();
  expect(service.faults.calls(path)).toBe(asked + 2);
});

test('the phone stops sending the unit’s position if the workday ended on another device', async () => {
  locationControls.setPermission('granted', 'granted');
  await startBackgroundTracking(UNIT_ID);
  const isShared = () => LOCATION_TASK in backgroundLocationControls.running();
  expect(await resolveActiveUnitId(true)).toBe(UNIT_ID);
  expect(isShared()).toBe(true);
  await post(`${UNIT_PATH}/stop`);
  expect(await resolveActiveUnitId(true)).toBeNull();
  expect(isShared()).toBe(false);
});

test('position updates left over from the start of a workday end once no unit needs them', async () => {
  locationControls.setPermission('granted', 'granted');
  const isRunning = () => LOCATION_TASK in backgroundLocationControls.running();
  await freshContext(() => require('@/core/location/driverTracking').prepareTracking());
  await deleteStoredItem(ACTIVE_UNIT_KEY);

  // The service has started the workday, but can't say so yet.
  service.faults.next('/driver/me', { status: 503 });
  await resolveActiveUnitId(true);
  expect(isRunning()).toBe(true);
  expect(await resolveActiveUnitId(true)).toBe(UNIT_ID);
  expect(isRunning()).toBe(true);

  await post(`${UNIT_PATH}/stop`);
  await deleteStoredItem(ACTIVE_UNIT_KEY);
  expect(await resolveActiveUnitId(true)).toBeNull();
  expect(isRunning()).toBe(false);
});

test('looking up the unit while a workday starts doesn’t stop its position updates', async () => {
  locationControls.setPermission('granted', 'granted');
  await post(`${UNIT_PATH}/stop`);
  const start = backgroundLocation.start;
  jest.spyOn(backgroundLocation, 'start').mockImplementationOnce(async (...updates) => {
    await start(...updates);
    await resolveActiveUnitId(true);
  });
  await prepareTracking();
  await resolveActiveUnitId(true);
  expect(backgroundLocationControls.running()).toHaveProperty(LOCATION_TASK);
});
