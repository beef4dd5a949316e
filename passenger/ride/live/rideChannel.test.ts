import { waitFor } from '@testing-library/react-native';

import { boardPassenger, createRide, matchRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { pause } from '@/core/tools/pause';
import { serviceInTests } from '@/testing/serviceInTests';
import { signInAs } from '@/testing/signInAs';
import { workingUnit } from '@/testing/workingUnit';

import { createRideChannel, type RideRealtimeEvent } from './rideChannel';

const service = serviceInTests();

test('a passenger gets every event about their ride, and none once the channel is closed', async () => {
  await signInAs('pasajera@example.com');
  const heard: RideRealtimeEvent[] = [];
  const { store, open } = createRideChannel();
  store.subscribe(({ event }, before) => {
    if (event && event !== before.event) heard.push(event);
  });
  const close = open();
  const types = () => heard.map(({ type }) => type);
  await waitFor(() => expect(types()).toContain('SYNC'));

  const { world } = service;
  const ride = createRide(world, 'cuenta-pasajera', sampleRide());
  await waitFor(() => expect(types()).toEqual(['SYNC', 'UPDATED']));
  matchRide(world, ride, workingUnit(service));
  await waitFor(() => expect(types()).toEqual(['SYNC', 'UPDATED', 'MATCHED']));
  expect(heard.at(-1)?.payload).toEqual({ id: ride.id });

  close();
  boardPassenger(world, ride);
  await pause(300);
  expect(heard).toHaveLength(3);
});
