/*
 * Delivers batches of fixes to the driver's and the passenger's tasks, and checks what reaches the
 * service, what stays in the phone's stores and whether the updates still run. Each test begins
 * with a ride matched to a unit, then `phoneOf` signs an account in, stores its keys and starts
 * the updates. `service.faults` sets the coming answers before `deliver` hands over a batch. In
 * each group `outcome` reads the resulting state, and expectations name only how it differs from
 * `unchanged`.
 */
import type { Ride } from '@/backend/rides/ride';
import { boardPassenger, createRide, matchRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { signIn } from '@/backend/testing/people';
import type { Unit } from '@/backend/units/unit';
import { startUnit } from '@/backend/units/units';
import {
  ACTIVE_RIDE_TRACKING_KEY,
  ACTIVE_UNIT_KEY,
  DRIVER_LAST_PUBLISH_KEY,
  OFFLINE_QUEUE_KEY,
  PASSENGER_LAST_PUBLISH_KEY,
  REFRESH_TOKEN_KEY,
  TOKEN_KEY,
} from '@/core/storage/keys';
import { deleteStoredItem, getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { backgroundLocation } from '@/device/background-location';
import type * as BackgroundLocation from '@/device/background-location/index.simulated';
import type { LocationBatch } from '@/device/background-location/types';
import { locationControls } from '@/device/location/index.simulated';
import type * as Location from '@/device/location/index.simulated';
import type { Fix } from '@/device/location/types';
import { plainStore } from '@/device/plain-store';
import { freshContext } from '@/device/simulated/scriptContext';
import { serviceInTests } from '@/testing/serviceInTests';

import type * as DriverTracking from './driverTracking';

/** Runs the tasks as the system does: in an app without screens, with only the device's stores. */

const service = serviceInTests();
let unit: Unit;
let ride: Ride;

// The ride is created before the unit starts, because the unit takes its route and its first
// position from the ride.
beforeEach(() => {
  locationControls.setPermission('granted', 'granted');
  const { world } = service;
  unit = world.units.get('unidad-mixta')!;
  ride = createRide(world, 'cuenta-pasajera', sampleRide());
  startUnit(world, unit, ride.routeId, { ...ride.origin, capturedAt: '2026-01-01T00:00:00Z' });
  matchRide(world, ride, unit);
});

/**
 * Starts the updates directly and not through `ensureUpdates`, so `startedByThisRun` doesn't hold
 * the task. That makes `letGoOf` wait for the whole post, and the result can be checked as soon as
 * `deliver` resolves.
 */
async function phoneOf(who: string, taskName: string, stored: Record<string, string>) {
  const { token, refreshToken } = await signIn(service, who);
  const items = { [TOKEN_KEY]: token, [REFRESH_TOKEN_KEY]: refreshToken, ...stored };
  await Promise.all(Object.entries(items).map(([key, value]) => setStoredItem(key, value)));
  const notice = { title: '', body: '', color: '' };
  await backgroundLocation.start(taskName, { intervalMs: 8000, distanceMeters: 10, notice });
}

/** Starts the app as the system does to deliver a position. */
const wakeApp = (): typeof BackgroundLocation & typeof Location & typeof DriverTracking =>
  freshContext(() => {
    require('./pickupTracking');
    return {
      ...require('./driverTracking'),
      ...require('@/device/location/index.simulated'),
      ...require('@/device/background-location/index.simulated'),
    };
  });

/**
 * Without `app`, each call loads the app anew, with no open posts and no memory of the latest one.
 * Tests whose posts overlap must pass the same app to each call, or the posts wouldn't know of
 * each other.
 */
const deliver = (taskName: string, batch: LocationBatch, app = wakeApp()): Promise<void> =>
  app.backgroundLocationControls.deliver(taskName, batch);

const fix = (changes: Partial<Fix> = {}): Fix => ({
  latitude: 9.75,
  longitude: -63.17,
  heading: 90,
  speed: 8,
  accuracy: 5,
  timestamp: Date.now(),
  ...changes,
});

/**
 * Polls every 5 ms in real time, so it can't be used with fake timers. After 20 seconds it throws,
 * and the message contains the source of the condition, which tells which wait failed.
 */
async function until(isSo: () => boolean) {
  const giveUpAt = Date.now() + 20_000;
  while (!isSo()) {
    if (Date.now() > giveUpAt) throw new Error(`Never came true: ${isSo}`);
    await new Promise((resolve) => void setTimeout(resolve, 5));
  }
}

/**
 * Runs `action` after the service has received the request of `sent` but before its answer is
 * handled. The caller must first set a delay for the answer, or it may arrive before `action` is
 * done. The calls are counted before `sent` starts, so that a quick request isn't missed.
 */
async function whileOnItsWay(path: string, sent: () => Promise<void>, action: () => Promise<void>) {
  const before = service.faults.calls(path);
  const answered = sent();
  await until(() => service.faults.calls(path) > before);
  await action();
  await answered;
}

describe('the driver’s task', () => {
  const TASK = 'kelto-driver-background-location';
  const PATH = '/driver/location';
  // The number of calls before the test's own, which `outcome` subtracts.
  let before: number;

  beforeEach(async () => {
    await phoneOf('mixta', TASK, { [ACTIVE_UNIT_KEY]: unit.id });
    before = service.faults.calls(PATH);
  });

  // An ended tracking shows as `unit: null` with `running: false`. A queue that was never written
  // counts as empty.
  const outcome = async () => ({
    posts: service.faults.calls(PATH) - before,
    queued: JSON.parse((await plainStore.getItem(OFFLINE_QUEUE_KEY)) ?? '[]').length,
    unit: await getStoredItem(ACTIVE_UNIT_KEY),
    running: await backgroundLocation.hasStarted(TASK),
    isPublished: (await getStoredItem(DRIVER_LAST_PUBLISH_KEY)) !== null,
  });
  // A function, because `unit` has no value yet when the tests are declared.
  const unchanged = () => ({
    posts: 0,
    queued: 0,
    unit: unit.id,
    running: true,
    isPublished: false,
  });

  test('posts the last fix of a batch', async () => {
    // The last fix has no time, which `ageOfFix` treats as new, so it is still posted.
    await deliver(TASK, { fixes: [fix({ latitude: 9.7 }), fix({ timestamp: 0 })] });
    expect(service.world.fixes.get(unit.id)).toMatchObject({
      lat: 9.75,
      lng: -63.17,
      heading: 90,
      speed: 8,
      accuracy: 5,
    });
    expect(await outcome()).toEqual({ ...unchanged(), posts: 1, isPublished: true });
  });

  // In the third row a good fix comes before the bad one. Nothing is posted even so: the task
  // doesn't fall back on an earlier fix of the batch.
  test.each<[string, LocationBatch]>([
    ['an error', { error: 'no signal' }],
    ['no fix', { fixes: [] }],
    ['a latitude beyond the pole', { fixes: [fix(), fix({ latitude: 90.0001 })] }],
    ['no longitude', { fixes: [fix({ longitude: NaN })] }],
  ])('does nothing with %s', async (_name, batch) => {
    await deliver(TASK, batch);
    expect(await outcome()).toEqual(unchanged());
  });

  test('does nothing without a unit', async () => {
    await deleteStoredItem(ACTIVE_UNIT_KEY);
    await deliver(TASK, { fixes: [fix()] });
    expect(await outcome()).toEqual({ ...unchanged(), unit: null });
  });

  // After a 401 the post is repeated with a renewed token, hence two posts in the first two rows.
  // A second 401, a 429 or a 500 leaves the position in the queue for later. A 403 or 404 ends the
  // tracking instead and queues nothing.
  test.each([
    [[401], { posts: 2, isPublished: true }],
    [[401, 401], { posts: 2, queued: 1 }],
    [[429], { posts: 1, queued: 1 }],
    [[500], { posts: 1, queued: 1 }],
    [[403], { posts: 1, unit: null, running: false }],
    [[404], { posts: 1, unit: null, running: false }],
  ])('handles the answers %j', async (answers, expected) => {
    // Each fault is used up by one call. After the last one the service answers normally, which is
    // why a single 401 ends in a published position.
    for (const status of answers) service.faults.next(PATH, { status });
    await deliver(TASK, { fixes: [fix()] });
    expect(await outcome()).toEqual({ ...unchanged(), ...expected });
  });

  test('queues a position that it can’t send, without a connection or when signed out', async () => {
    service.faults.next(PATH, { lostAnswer: true });
    await deliver(TASK, { fixes: [fix()] });
    expect(await outcome()).toEqual({ ...unchanged(), posts: 1, queued: 1 });

    // With both tokens gone no request is made, so `posts` stays at 1. The queue stays at one item
    // too, because the new position replaces the one queued before: what is left has the latitude
    // 9.8.
    await Promise.all([TOKEN_KEY, REFRESH_TOKEN_KEY].map(deleteStoredItem));
    await deliver(TASK, { fixes: [fix({ latitude: 9.8, speed: null })] });
    expect(await outcome()).toEqual({ ...unchanged(), posts: 1, queued: 1 });
    const [item] = JSON.parse((await plainStore.getItem(OFFLINE_QUEUE_KEY)) ?? '');
    expect(item).toMatchObject({ unitId: unit.id, payload: { lat: 9.8, speed: null } });
  });

  test('on a slow connection each position arrives, even if the next is sent before its answer', async () => {
    const app = wakeApp();
    // The first answer takes 300 ms, and the second, set once the first request is in, takes 1500
    // ms. So when the first delivery ends, the second is still on its way and the service knows
    // only 9.7. The first result counts although a newer post has begun, because it succeeded.
    service.faults.next(PATH, { delayMs: 300 });
    await whileOnItsWay(
      PATH,
      () => deliver(TASK, { fixes: [fix({ latitude: 9.7 })] }, app),
      async () => {
        service.faults.next(PATH, { delayMs: 1500 });
        void deliver(TASK, { fixes: [fix()] }, app);
      },
    );
    expect(service.world.fixes.get(unit.id)).toMatchObject({ lat: 9.7 });
    await until(() => service.world.fixes.get(unit.id)?.lat === 9.75);
    expect(await outcome()).toEqual({ ...unchanged(), posts: 2, isPublished: true });
  });

  test('hanging positions leave room for other calls, and only the last one is queued', async () => {
    const app = wakeApp();
    // The posts begin about 50 ms apart and each would take 400 ms, so all four overlap. The
    // fourth exceeds `MOST_AT_ONCE`, which is 3, at about 150 ms. The first three fail when a
    // newer one has been sent, so `postPosition` returns null for them and they aren't queued.
    // Only the fourth is still the latest when its 503 arrives.
    const sent = [9.71, 9.72, 9.73, 9.74].map(async (latitude, index) => {
      await new Promise((resolve) => void setTimeout(resolve, 50 * index));
      service.faults.next(PATH, { delayMs: 400, status: 503 });
      await deliver(TASK, { fixes: [fix({ latitude })] }, app);
    });
    // The fourth position cancels the post of the first.
    await sent[0];
    // The first post is cancelled before the fourth request goes out, so the fourth may not have
    // been counted yet.
    await until(() => service.faults.calls(PATH) === before + 4);
    expect(await outcome()).toMatchObject({ queued: 0 });
    await Promise.all(sent);
    expect(await outcome()).toEqual({ ...unchanged(), posts: 4, queued: 1 });
    expect(await plainStore.getItem(OFFLINE_QUEUE_KEY)).toContain('"lat":9.74');
  });

  test('an app with a screen ends the system’s job before a slow post, which still arrives', async () => {
    const app = wakeApp();
    app.locationControls.setPermission('granted', 'granted');
    // Here the app itself starts the updates, so `letGoOf` knows the task as its own and stops
    // waiting after 5 seconds.
    await app.startBackgroundTracking(unit.id);
    await until(() => service.faults.calls(PATH) > before); // the phone's own first position
    // Set only after the phone's own first position has been posted, since that post would
    // otherwise use up the delay.
    service.faults.next(PATH, { delayMs: 6000 });
    const begun = Date.now();
    await deliver(TASK, { fixes: [fix()] }, app);
    // The limit lies between the 5000 ms of `LET_GO_MS` and the 6000 ms of the answer, so it fails
    // if the job waits for the post.
    expect(Date.now() - begun).toBeLessThan(5900);
    expect(service.world.fixes.get(unit.id)).not.toMatchObject({ lat: 9.75 });
    await until(() => service.world.fixes.get(unit.id)?.lat === 9.75);
  });

  test('stops after the unit’s workday, but not if another unit is tracked by then', async () => {
    // Without a workday the service turns the position down in a way that ends the tracking. The
    // 50 ms leave time to store another unit before that answer is handled, and the answer must
    // not end the tracking of the new unit.
    service.world.units.update(unit, { workday: null });
    service.faults.next(PATH, { delayMs: 50 });
    await whileOnItsWay(
      PATH,
      () => deliver(TASK, { fixes: [fix()] }),
      () => setStoredItem(ACTIVE_UNIT_KEY, 'another'),
    );
    expect(await outcome()).toEqual({ ...unchanged(), posts: 1, unit: 'another' });

    // Now the stored unit is the one that was posted, so the same answer does end the tracking.
    // `posts` is 2 because it also counts the delivery above.
    await setStoredItem(ACTIVE_UNIT_KEY, unit.id);
    await deliver(TASK, { fixes: [fix()] });
    expect(await outcome()).toEqual({ ...unchanged(), posts: 2, unit: null, running: false });
  });
});

describe('the waiting passenger’s task', () => {
  const TASK = 'kelto-passenger-pickup-location';
  // A function, because each test gets a new ride.
  const path = () => `/client/ride-requests/${ride.id}/location`;

  beforeEach(() => phoneOf('pasajera', TASK, { [ACTIVE_RIDE_TRACKING_KEY]: ride.id }));

  const outcome = async () => ({
    ride: await getStoredItem(ACTIVE_RIDE_TRACKING_KEY),
    running: await backgroundLocation.hasStarted(TASK),
    isPublished: (await getStoredItem(PASSENGER_LAST_PUBLISH_KEY)) !== null,
  });
  const unchanged = () => ({ ride: ride.id, running: true, isPublished: false });

  test('posts the last fix, with only the details that the phone knows', async () => {
    const request = jest.spyOn(globalThis, 'fetch');
    // The speed and the accuracy must be left out before the body is written, since JSON would
    // turn NaN into null. The heading of 90 isn't sent either. A timestamp of 1000 ms is one
    // second after the start of 1970, as `capturedAt` shows.
    await deliver(TASK, {
      fixes: [fix({ latitude: 9.7 }), fix({ speed: null, accuracy: NaN, timestamp: 1000 })],
    });
    expect(request.mock.lastCall?.[1]?.body).toBe(
      '{"lat":9.75,"lng":-63.17,"capturedAt":"1970-01-01T00:00:01.000Z"}',
    );
    request.mockRestore();
    const fixes = service.world.passengerFixes.get(ride.id)?.phones.values() ?? [];
    expect([...fixes]).toMatchObject([{ lat: 9.75, lng: -63.17 }]);
    expect(await outcome()).toEqual({ ...unchanged(), isPublished: true });
  });

  const ended = { ride: null, running: false };
  // Unlike the driver's task, a second 401 ends this one, and a 500 only loses the position: the
  // offline queue stays untouched after each of these answers.
  test.each([
    [[401], { isPublished: true }],
    [[401, 401], ended],
    [[403], ended],
    [[404], ended],
    [[500], {}],
  ])('handles the answers %j', async (answers, expected) => {
    for (const status of answers) service.faults.next(path(), { status });
    await deliver(TASK, { fixes: [fix()] });
    expect(await outcome()).toEqual({ ...unchanged(), ...expected });
    expect(await plainStore.getItem(OFFLINE_QUEUE_KEY)).toBeNull();
  });

  test('goes on when the session can’t be renewed at the moment', async () => {
    service.faults.next(path(), { status: 401 });
    // The renewal fails but the refresh token is still stored, so the post ends as `NOT_NOW`, a
    // 503, and not as a 401, which would end the tracking.
    service.faults.next('/auth/refresh', { status: 500 });
    await deliver(TASK, { fixes: [fix()] });
    expect(await outcome()).toEqual(unchanged());

    // A locked app has only its refresh token.
    await deleteStoredItem(TOKEN_KEY);
    // Now even the first token has to come from a renewal. It fails before any position is posted,
    // and the stored refresh token again keeps the tracking alive.
    service.faults.next('/auth/refresh', { status: 500 });
    await deliver(TASK, { fixes: [fix()] });
    expect(await outcome()).toEqual(unchanged());
  });

  test('stops when the passenger is aboard, but not if another ride is tracked by then', async () => {
    boardPassenger(service.world, ride);
    // The delay lets the other ride be stored before the answer about this one is handled.
    service.faults.next(path(), { delayMs: 50 });
    await whileOnItsWay(
      path(),
      () => deliver(TASK, { fixes: [fix()] }),
      () => setStoredItem(ACTIVE_RIDE_TRACKING_KEY, 'another'),
    );
    expect(await outcome()).toEqual({ ...unchanged(), ride: 'another' });

    // With its own ride stored again, the task takes the same answer as its end.
    await setStoredItem(ACTIVE_RIDE_TRACKING_KEY, ride.id);
    await deliver(TASK, { fixes: [fix()] });
    expect(await outcome()).toEqual({ ...unchanged(), ...ended });
  });
});
