import { type Service, startService } from '@/backend/service';
import { pauseUnit, recordFix } from '@/backend/units/units';
import { serviceNow } from '@/core/api/serviceTime';
import { reachabilityControls } from '@/device/reachability/index.simulated';
import { resetPhone } from '@/device/simulated/phone';
import { createConnection } from '@/testing/connection';
import { alongRoute, ROUTE, workingUnit } from '@/testing/workingUnit';

import { mergeTrackedUnits, mergeUnitUpdate, type ShownUnit } from './shownUnits';
import { createTrackingChannel, type Followed, type TrackingState } from './trackingChannel';
import { connectionStateOf } from './useRouteTracking';

let service: Service;
let connection: Awaited<ReturnType<typeof createConnection>>;
let close = () => {};
beforeEach(async () => {
  resetPhone();
  service = await startService({ port: 0 });
  connection = await createConnection(() => Number(new URL(service.url).port));
});
afterEach(async () => {
  close();
  connection.close();
  await service.stop();
});

function follow(followed: Followed) {
  const channel = createTrackingChannel();
  const { getState } = channel.store;
  close = channel.follow(followed);
  async function reaches(isThere: (state: TrackingState) => unknown, withinMs = 7000) {
    const since = Date.now();
    while (!isThere(getState())) {
      if (Date.now() - since > withinMs) throw new Error(`Not within ${withinMs} ms: ${isThere}`);
      await new Promise((resolve) => void setTimeout(resolve, 10));
    }
    return getState();
  }
  return { channel, reaches, state: () => connectionStateOf(getState()) };
}

test('lists change when a vehicle leaves, but not when it only moves', async () => {
  const unit = workingUnit(service);
  const { reaches, state } = follow({ routeId: ROUTE.id });
  expect(state()).toBe('FALLBACK');
  const { listed } = await reaches(({ ready }) => ready);
  expect(listed).toMatchObject([{ id: unit.id, signal: 'LIVE' }]);
  expect(state()).toBe('LIVE');

  recordFix(service.world, unit, alongRoute(700));
  const { lat } = alongRoute(700);
  const moved = await reaches(({ units }) => units.get(unit.id)?.lat === lat);
  expect(moved.listed).toBe(listed);

  pauseUnit(service.world, unit);
  await reaches(({ units }) => units.size === 0);
  expect((await reaches(() => true)).listed).toEqual([]);
});

const pause = (ms: number) => new Promise((resolve) => void setTimeout(resolve, ms));

test.each([
  ['a lost connection', {}, 6000],
  ['a connection that died silently', { silently: true }, 500],
  ['a dead zone in which calls hang', { deadZone: true }, 2000],
])(
  'after %s, a new position arrives within three seconds',
  async (_name, how, cutMs) => {
    const unit = workingUnit(service);
    const { reaches, state } = follow('all');
    await reaches(({ ready }) => ready);
    reachabilityControls.set(false);
    connection.cut(how);
    await pause(cutMs);
    // The phone reports the lost network, even when the connection itself hasn't noticed.
    expect(state()).toBe('RECONNECTING');
    // Known vehicles stay on the map while their positions are recent enough.
    expect((await reaches(() => true)).listed).toHaveLength(1);

    recordFix(service.world, unit, alongRoute(900));
    connection.mend();
    reachabilityControls.set(true);
    const { lat } = alongRoute(900);
    await reaches(({ units }) => units.get(unit.id)?.lat === lat, 3000);
    expect(state()).toBe('LIVE');
    // No call may be left hanging: in a browser the next one would wait for it.
    expect(connection.hanging()).toBe(0);
  },
  20_000,
);

test('a slow connection succeeds even if the phone keeps reporting network changes', async () => {
  connection.slowDown(800);
  const { reaches } = follow('all');
  let isRoaming = true;
  const news = setInterval(() => {
    reachabilityControls.set(isRoaming ? null : true);
    isRoaming = !isRoaming;
  }, 200);
  await reaches(({ ready }) => ready).finally(() => clearInterval(news));
});

test('a closed channel keeps its list, and another trayecto starts with an empty one', async () => {
  workingUnit(service);
  const { channel, reaches } = follow('all');
  await reaches(({ ready }) => ready);
  close();
  expect(channel.store.getState()).toMatchObject({ connected: false, listed: [{}] });
  close = channel.follow({ routeId: 'ninguna' });
  expect(channel.store.getState()).toMatchObject({ hasConnected: false, listed: [] });
  await reaches(({ error }) => error === 'No encontramos esa ruta.');
});

const seen = (secondsAgo: number) => new Date(serviceNow() - secondsAgo * 1000).toISOString();
const unit = (id: string, secondsAgo: number, more: object = {}): ShownUnit => ({
  id,
  lat: 9.75,
  lng: -63.17,
  status: 'ACTIVE',
  lastSeenAt: seen(secondsAgo),
  ...more,
});

test('the newer of two reports on a vehicle wins', () => {
  const polled = [unit('a', 5, { lat: 9.76, etaMinutes: 4 }), unit('b', 5)];
  const live = [unit('c', 5), unit('a', 200, { lat: 9.7 }), unit('old', 301)];
  const merged = (authoritative: boolean) =>
    mergeTrackedUnits(polled, live, authoritative).map(({ id, lat }) => [id, lat]);
  expect(merged(false)).toEqual([
    ['a', 9.76],
    ['b', 9.75],
    ['c', 9.75],
  ]);
  expect(merged(true)).toEqual([
    ['c', 9.75],
    ['a', 9.76],
  ]);
  expect(mergeTrackedUnits(polled, [], true)).toEqual([]);
  const [latest] = mergeTrackedUnits(polled, [unit('a', 1, { lat: 9.8 })], true);
  expect(latest).toMatchObject({ lat: 9.8, etaMinutes: 4 });
});

test('a standing vehicle keeps its exact position, a moving one doesn’t', () => {
  const meters = (count: number) => 9.75 + count / 111_195;
  const after = (count: number) =>
    mergeUnitUpdate(unit('a', 9), unit('a', 0, { lat: meters(count), seatsAvailable: 2 }));
  expect(after(0.8)).toMatchObject({ lat: 9.75, seatsAvailable: 2 });
  expect(after(2).lat).toBe(meters(2));
});
