import { createRide, matchRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import type { Service } from '@/backend/service';
import { startUnit } from '@/backend/units/units';
import { ACTIVE_RIDE_TRACKING_KEY, ACTIVE_UNIT_KEY } from '@/core/storage/keys';

import { type Stage, flow, until } from '../flow';

flow('a closed app that is woken for a position sends the driver’s', async (stage) => {
  const { unit } = rideOnItsWay(stage.service);
  await stage.signIn('mixta');
  stage.memory.secure.set(ACTIVE_UNIT_KEY, unit.id);
  await wake(stage, 'kelto-driver-background-location', '/driver/location');
});

flow('a closed app that is woken for a position sends the waiting passenger’s', async (stage) => {
  const { ride } = rideOnItsWay(stage.service);
  await stage.signIn('pasajera');
  stage.memory.secure.set(ACTIVE_RIDE_TRACKING_KEY, ride.id);
  await wake(stage, 'kelto-passenger-pickup-location', `/client/ride-requests/${ride.id}/location`);
});

function rideOnItsWay({ world }: Service) {
  const unit = world.units.get('unidad-mixta');
  if (!unit) throw new Error('The town has lost a unit.');
  const ride = createRide(world, 'cuenta-pasajera', sampleRide());
  startUnit(world, unit, ride.routeId, { ...ride.origin, capturedAt: new Date().toISOString() });
  matchRide(world, ride, unit);
  return { unit, ride };
}

async function wake({ memory, start }: Stage, task: string, call: string) {
  memory.tasks.set(task, {});
  const { expo, network, diary } = start();
  const coords = { latitude: 9.75, longitude: -63.17, heading: 90, speed: 8, accuracy: 5 };
  expo.runTask(task, { locations: [{ coords, timestamp: Date.now() }] });
  await until(`the post to ${call}`, () =>
    network.requests.some(({ url, status }) => url.endsWith(call) && status === 200),
  );
  await until('the end of the task', () =>
    diary.calls.some(({ method }) => method === 'notifyTaskFinishedAsync'),
  );
}
