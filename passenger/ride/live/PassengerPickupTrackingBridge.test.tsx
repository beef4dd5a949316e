import { act, waitFor } from '@testing-library/react-native';

import { boardPassenger, createRide, matchRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { passengerKeys } from '@/core/data/keys';
import { passengerQueries } from '@/core/data/queryClient';
import { PASSENGER_LOCATION_TASK } from '@/core/location/pickupTracking';
import { pause } from '@/core/tools/pause';
import { appStateControls } from '@/device/app-state/index.simulated';
import { backgroundLocationControls } from '@/device/background-location/index.simulated';
import { locationControls } from '@/device/location/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';
import { workingUnit } from '@/testing/workingUnit';

import { PassengerPickupTrackingBridge } from './PassengerPickupTrackingBridge';

const service = serviceInTests();

const isTracked = () => PASSENGER_LOCATION_TASK in backgroundLocationControls.running();
const polls = () => service.faults.calls('/client/ride-requests/active');
const pollAgain = () =>
  act(() => passengerQueries.refetchQueries({ queryKey: passengerKeys.pickupTracking }));

/** Opens some screen for a passenger whose vehicle is on its way. */
async function openAwaited() {
  locationControls.setPermission('granted', 'granted');
  const { world } = service;
  const ride = createRide(world, 'cuenta-pasajera', sampleRide());
  matchRide(world, ride, workingUnit(service));
  await openScreen('passenger/support', PassengerPickupTrackingBridge, {
    as: 'pasajera@example.com',
  });
  await waitFor(() => expect(isTracked()).toBe(true));
  return ride;
}

test('the passenger is tracked until they board, even if a poll fails', async () => {
  const ride = await openAwaited();
  service.faults.next('/client/ride-requests/active', { status: 503 });
  await pollAgain();
  expect(isTracked()).toBe(true);

  boardPassenger(service.world, ride);
  await pollAgain();
  await waitFor(() => expect(isTracked()).toBe(false));
});

test('an app in the background keeps tracking, and checks the ride as soon as it comes back', async () => {
  const ride = await openAwaited();
  // Positions fail without being refused, since a refusal would end the updates, too.
  service.faults.always(/\/location$/, { status: 503 });
  act(() => appStateControls.set('background'));
  boardPassenger(service.world, ride);
  const before = polls();
  await act(() => pause(100));
  expect([isTracked(), polls()]).toEqual([true, before]);

  act(() => appStateControls.set('active'));
  await waitFor(() => expect(isTracked()).toBe(false));
});
