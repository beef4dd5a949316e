import { renderHook, waitFor } from '@testing-library/react-native';

import { boardPassenger, createRide, matchRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { pause } from '@/core/tools/pause';
import { serviceInTests } from '@/testing/serviceInTests';
import { signInAs } from '@/testing/signInAs';
import { workingUnit } from '@/testing/workingUnit';

import { type RideRealtimeEvent, useKeltoRideRealtime } from './useKeltoRideRealtime';

const service = serviceInTests();

test('the screen hears each news of its ride, and nothing once it is gone', async () => {
  await signInAs('pasajera@example.com');
  const heard: RideRealtimeEvent[] = [];
  const screen = renderHook(() => useKeltoRideRealtime((event) => heard.push(event)));
  expect(screen.result.current.connectionState).toBe('CONNECTING');
  const types = () => heard.map(({ type }) => type);
  await waitFor(() => expect(types()).toContain('SYNC'));
  expect(screen.result.current).toEqual({
    connected: true,
    connectionEpoch: 1,
    connectionState: 'LIVE',
  });

  const { world } = service;
  const ride = createRide(world, 'cuenta-pasajera', sampleRide());
  await waitFor(() => expect(types()).toEqual(['SYNC', 'UPDATED']));
  matchRide(world, ride, workingUnit(service));
  await waitFor(() => expect(types()).toEqual(['SYNC', 'UPDATED', 'MATCHED']));
  expect(heard.at(-1)?.payload).toEqual({ id: ride.id });

  screen.unmount();
  boardPassenger(world, ride);
  await pause(300);
  expect(heard).toHaveLength(3);
});
