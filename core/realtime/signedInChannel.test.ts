import { createRide, matchRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { type Service, startService } from '@/backend/service';
import { memoryStore } from '@/backend/testing/memoryStore';
import { reachabilityControls } from '@/device/reachability/index.simulated';
import { resetPhone } from '@/device/simulated/phone';
import { createConnection } from '@/testing/connection';
import { DEMO_PASSWORD } from '@/testing/localService';
import { signInAs } from '@/testing/signInAs';

import { createSignedInChannel } from './signedInChannel';

const FRESH_MS = 3000;

let service: Service;
let connection: Awaited<ReturnType<typeof createConnection>>;
let store = memoryStore().store;
let closeChannel = () => {};

const start = async () => {
  service = await startService({ port: 0, seedPassword: DEMO_PASSWORD, store });
};
beforeEach(async () => {
  resetPhone();
  ({ store } = memoryStore());
  await start();
  connection = await createConnection(() => Number(new URL(service.url).port));
});
afterEach(async () => {
  closeChannel();
  connection.close();
  await service.stop();
});

const pause = (ms: number) => new Promise((resolve) => void setTimeout(resolve, ms));

async function openChannel() {
  await signInAs('pasajera@example.com');
  const channel = createSignedInChannel({
    'kelto:session:ready': 'SYNC',
    'kelto:ride:matched': 'MATCHED',
  });
  closeChannel = channel.open();
  const hears = async (type: string, withinMs = FRESH_MS) => {
    const since = Date.now();
    const isHeard = () => {
      const { event } = channel.store.getState();
      return event?.type === type && event.receivedAt >= since;
    };
    while (!isHeard()) {
      if (Date.now() - since > withinMs) throw new Error(`No ${type} within ${withinMs} ms`);
      await pause(10);
    }
  };
  await hears('SYNC');
  return { channel, hears, now: channel.store.getState };
}

// The client itself tries again after about 1, 2 and 6 seconds, and then every 5. A connection that
// returns just after such an attempt would keep the driver waiting longest.
const CUTS = (process.env.CUT_SECONDS ?? '2,6').split(',').map(Number);

test.each(CUTS)(
  'after %i s without a connection, new data arrives as soon as it returns',
  async (seconds) => {
    const { hears, now } = await openChannel();
    reachabilityControls.set(false);
    connection.cut();
    await pause(seconds * 1000);
    expect(now()).toMatchObject({ connected: false, hasConnected: true, connectionEpoch: 1 });
    connection.mend();
    reachabilityControls.set(true);
    await hears('SYNC');
    expect(now()).toMatchObject({ connected: true, connectionEpoch: 2 });
  },
  300_000,
);

test('a connection that died silently is replaced when no answer comes', async () => {
  const { hears, channel } = await openChannel();
  connection.cut({ silently: true });
  connection.mend();
  channel.resync();
  await hears('SYNC');
});

test('a token that expires is renewed on the same connection', async () => {
  const { hears, now } = await openChannel();
  await service.clock.advance(15 * 60_000);
  await hears('SYNC');
  expect(now().connectionEpoch).toBe(1);
});

test('a token that expired while the connection was lost is renewed, even if the first try fails', async () => {
  const { hears, channel } = await openChannel();
  connection.cut();
  await service.clock.advance(15 * 60_000);
  service.faults.next('/auth/refresh', { status: 500 });
  connection.mend();
  channel.resync();
  await hears('SYNC', 8000);
  expect(service.faults.calls('/auth/refresh')).toBe(2);
});

test('after a restart of the service, the app reconnects at once and gets new events', async () => {
  const { hears } = await openChannel();
  await service.stop();
  await start();
  await hears('SYNC');
  const { world } = service;
  const unit = world.units.get('unidad-mixta');
  if (!unit) throw new Error('The seeds lost a unit');
  matchRide(world, createRide(world, 'cuenta-pasajera', sampleRide()), unit);
  await hears('MATCHED');
});

test('a closed channel receives nothing more', async () => {
  const { channel, now } = await openChannel();
  closeChannel();
  expect(now()).toEqual({ connected: false, hasConnected: false, event: null, connectionEpoch: 1 });
  channel.resync();
  await pause(300);
  expect(now().connectionEpoch).toBe(1);
});
