import { router } from 'expo-router';
import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { boardPassenger, completeRide, createRide, matchRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { pause } from '@/core/tools/pause';
import { locationControls } from '@/device/location/index.simulated';
import { accountRide } from '@/passenger/ride/live/liveRide';
import { QuickRequestScreen } from '@/passenger/ride/QuickRequestScreen';
import { TravelPlanner } from '@/passenger/ride/TravelPlanner';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';
import { alongRoute, workingUnit, ZONE_ID } from '@/testing/workingUnit';

import { PassengerLayout } from './PassengerLayout';

const service = serviceInTests();

/** Asks for a vehicle, waits until it is on its way, and goes back to the home. */
async function waitAtHome() {
  const { world } = service;
  const unit = workingUnit(service);
  const ride = createRide(world, 'cuenta-pasajera', sampleRide());
  matchRide(world, ride, unit);
  const { lat, lng } = alongRoute(1500);
  locationControls.setPermission('granted', 'denied');
  await locationControls.moveTo({ latitude: lat, longitude: lng });
  const journey = world.journeys.all().find(({ unitId }) => unitId === unit.id);
  const vehicle = {
    quickUnitId: unit.id,
    quickJourneyId: journey!.id,
    quickTargetZoneId: ZONE_ID,
    quickFlexible: '1',
    originMapLat: `${lat}`,
    originMapLng: `${lng}`,
  };
  const { signOut } = await openScreen('passenger/quick-request', QuickRequestScreen, {
    as: 'pasajera@example.com',
    neighbours: ['passenger/index'],
    others: { 'passenger/_layout': PassengerLayout, 'passenger/routes': () => <TravelPlanner /> },
    params: { ...vehicle, quickNonce: '1' },
  });
  const followed = () => accountRide().store.getState().ride;
  await waitFor(() => expect(followed()?.status).toBe('MATCHED'));
  await waitFor(() => expect(accountRide().store.getState().isLive).toBe(true));
  act(() => router.replace('/passenger'));
  // Let the screen's last request finish before the trip ends.
  await act(() => pause(500));
  return { ride, vehicle, followed, signOut };
}

const askForVehicle = (vehicle: Record<string, string>) =>
  router.push({ pathname: '/passenger/quick-request', params: { ...vehicle, quickNonce: '2' } });

/** Opens the planner with what the automatic request hands over to it. */
const askForPrivateRide = () =>
  router.push({
    pathname: '/passenger/routes',
    params: {
      customPickupNonce: '2',
      customPickupRideMode: 'PRIVATE',
      customPickupSeats: '1',
      customPickupMode: 'AUTO_DETOUR',
    },
  });

const seesVehicle = () => screen.findByText('Solicitud a KELTO seleccionado');
async function seesPrivateRide() {
  fireEvent.press(await screen.findByRole('button', { name: 'Universidad' }));
  fireEvent.press(await screen.findByRole('button', { name: 'Continuar' }));
  await screen.findByRole('radio', { name: /Privado/, checked: true });
}

test.each([
  ['a vehicle', askForVehicle, seesVehicle],
  ['a private ride', askForPrivateRide, seesPrivateRide],
])(
  'after a trip that ended unseen, a request for %s opens, and not the old rating',
  async (_, ask, sees) => {
    const { ride, vehicle, followed } = await waitAtHome();
    boardPassenger(service.world, ride);
    completeRide(service.world, ride);
    // Shorter than anybody needs to choose the next vehicle.
    await act(() => pause(1500));
    await act(async () => ask(vehicle));
    await sees();
    expect(followed()).toBeNull();
  },
);

test('a ride is no longer followed once its passenger has signed out', async () => {
  const { signOut } = await waitAtHome();
  const { store } = accountRide();
  /** The store's clock runs as long as the ride is followed. */
  const isFollowed = async () => {
    const { nowMs } = store.getState();
    await act(() => pause(1200));
    return store.getState().nowMs !== nowMs;
  };
  expect(await isFollowed()).toBe(true);
  await signOut();
  expect(await isFollowed()).toBe(false);
  expect(accountRide().store.getState().ride).toBeNull();
});
