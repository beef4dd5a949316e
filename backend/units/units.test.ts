import type { DriverActivity } from '@/domain/drivers';
import { headingDegrees } from '@/domain/geometry';
import { DAY_MS, dayStart } from '@/domain/venezuelaTime';
import { workingUnit } from '@/testing/workingUnit';

import { Clock } from '../clock';
import { acceptRide } from '../journeys/offers';
import {
  arriveAtPickup,
  boardPassenger,
  completeRide,
  createRide,
  matchRide,
} from '../rides/rides';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import type { Service } from '../service';
import { memoryStore } from '../testing/memoryStore';
import { signIn } from '../testing/people';
import type { Person } from '../testing/people';
import { directionsOf, TRAYECTOS } from '../town/trayectos';
import { stopUnit } from './units';
import { activityOf } from './workdays';

const UNIT = '/driver/units/unidad-mixta';
const ROUTE = TRAYECTOS[0]?.id ?? '';
const line = TRAYECTOS[0]?.line ?? [];

let service: Service;
let driver: Person;
beforeAll(async () => {
  service = await startService({ port: 0, devLevers: true, accessTokenSeconds: 3 * 86_400 });
  driver = await signIn(service, 'mixta');
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

const start = (unit = UNIT, by = driver) =>
  by.call('POST', `${unit}/start`, { routeId: ROUTE, ...line[0] });
const unitNow = async () => (await driver.call('GET', '/driver/me')).data.units[0];
const secondsAgo = (seconds: number) =>
  new Date(service.clock.now() - seconds * 1000).toISOString();
const unitInTown = () => {
  const unit = service.world.units.get('unidad-mixta');
  if (!unit) throw new Error('The seeds lost a unit');
  return unit;
};

test('a whole workday: start, drive to the other end, pause, resume, stop with its figures', async () => {
  const { data: started } = await start();
  expect(started.unit).toMatchObject({ status: 'ACTIVE', lat: line[0]?.lat, routeId: ROUTE });
  expect((await start()).data.session).toEqual(started.session);

  for (const point of line.slice(1)) {
    await service.clock.advance(8000);
    const post = { unitId: 'unidad-mixta', ...point, heading: null, speed: 8, accuracy: 9 };
    expect((await driver.call('POST', '/driver/location', post)).status).toBe(200);
  }
  await driver.call('POST', `${UNIT}/pause`, {});
  await service.clock.advance(30 * 60_000);
  expect(await unitNow()).toMatchObject({ status: 'PAUSED', activeSession: started.session });
  await driver.call('POST', `${UNIT}/resume`, {});
  await service.clock.advance(5 * 60_000);

  const { data } = await driver.call('POST', `${UNIT}/stop`, {});
  const meters = TRAYECTOS[0]?.lengthMeters ?? 0;
  expect(data.summary.activeMinutes).toBe(Math.round(((line.length - 1) * 8) / 60 + 5));
  expect(data.summary.keltoMotion).toMatchObject({ completedLegs: 1, completedLaps: 0 });
  expect(Math.abs(data.summary.keltoMotion.routeMeters - meters)).toBeLessThan(20);
  const unit = await unitNow();
  expect(unit.status).toBe('OFFLINE');
  expect(unit).not.toHaveProperty('activeSession');

  const again = await driver.call('POST', `${UNIT}/stop`, {});
  expect(again.data).toEqual(data);
});

test('a standing vehicle keeps its heading, although its phone then sends 0', async () => {
  const { zoneId, line: way } = directionsOf(ROUTE)[0]!;
  await start();
  await driver.call('POST', `${UNIT}/kelto-journey`, { targetZoneId: zoneId });
  const alongLine = headingDegrees(way[0]!, way[1]!);
  expect((await unitNow()).heading).toBeCloseTo(alongLine, 0);
  for (const [heading, speed, shown] of [
    [90, 8, 90],
    [0, 0, 90],
    [0, 0.2, 90],
    [0, 8, 0],
  ]) {
    await service.clock.advance(5000);
    await driver.call('POST', `${UNIT}/heartbeat`, { ...line[1], heading, speed, accuracy: 9 });
    expect((await unitNow()).heading).toBe(shown);
  }
});

test('a workday that passes midnight counts for both days', async () => {
  const { clock } = service;
  const pass = (minutes: number) => clock.advance(minutes * 60_000);
  // Use tomorrow, because in the afternoon this unit has already worked today.
  clock.set(dayStart(clock.now(), -2) - 60 * 60_000);
  await start();
  await pass(30);
  await driver.call('POST', `${UNIT}/pause`, {});
  await pass(20);
  await driver.call('POST', `${UNIT}/resume`, {});
  for (const isOver of [false, true]) {
    await pass(20);
    if (isOver) await driver.call('POST', `${UNIT}/stop`, {});
    const { weekly } = (await driver.call('GET', '/driver/activity')).data as DriverActivity;
    const minutes = weekly.slice(-2).map((day) => day.minutes);
    expect(minutes).toEqual([40, isOver ? 30 : 10]);
  }
  // A workday that began before the period still counts, even once it has ended.
  await start();
  clock.set(clock.now() + 31 * DAY_MS);
  const open = activityOf(service.world, 'cuenta-mixta');
  stopUnit(service.world, unitInTown());
  const ended = activityOf(service.world, 'cuenta-mixta');
  clock.set(clock.now() - 31 * DAY_MS);
  for (const activity of [open, ended]) {
    expect(activity).toMatchObject({ sessions: 1, daysWorked: 30 });
  }
});

test('a workday left open overnight counts its rests as work, but not its long silence', async () => {
  const pass = (minutes: number) => service.clock.advance(minutes * 60_000);
  await start();
  await pass(90); // a long rest at the end of the line
  await unitNow();
  await pass(10 * 60);
  await unitNow();
  await pass(30);
  const { data } = await driver.call('POST', `${UNIT}/stop`, {});
  expect(data.summary.activeMinutes).toBeCloseTo(120, -1);
});

test('drivers can only start their own units, and only one at a time', async () => {
  const other = await signIn(service, 'conductor');
  const passenger = await signIn(service, 'pasajera');
  expect((await start(UNIT, other)).status).toBe(404);
  expect((await start(UNIT, passenger)).status).toBe(404);
  expect((await passenger.call('GET', '/driver/me')).status).toBe(404);

  const nowhere = { routeId: 'trayecto-x', lat: 9.7, lng: -63.1 };
  expect((await driver.call('POST', `${UNIT}/start`, nowhere)).status).toBe(404);
  expect((await start('/driver/units/unidad-conductor-1', other)).status).toBe(200);
  expect((await start('/driver/units/unidad-conductor-2', other)).status).toBe(409);
});

test('new terms must be accepted before the next workday, but don’t interrupt the current one', async () => {
  await start();
  await driver.call('POST', `${UNIT}/pause`);
  await fetch(`${service.url}/dev/legal`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ type: 'DRIVER_TERMS' }),
  });
  expect((await driver.call('POST', `${UNIT}/resume`)).status).toBe(200);
  await driver.call('POST', `${UNIT}/pause`);
  await service.clock.advance(1000);
  const item = { id: 'r', kind: 'RESUME', unitId: 'unidad-mixta', createdAt: secondsAgo(0) };
  const { data } = await driver.call('POST', '/driver/offline-sync', { items: [item] });
  expect(data.results).toEqual([{ id: 'r', ok: true }]);
  expect((await unitNow()).status).toBe('ACTIVE');
  await driver.call('POST', `${UNIT}/stop`);
  expect((await start()).status).toBe(428);

  const { data: terms } = await driver.call('GET', '/legal/documents/DRIVER_TERMS');
  const accept = { type: terms.type, version: terms.version, sha256: terms.sha256, accepted: true };
  const outdated = { ...accept, version: '1.0' };
  expect((await driver.call('POST', '/legal/accept', outdated)).status).toBe(409);
  await driver.call('POST', '/legal/accept', accept);
  expect((await start()).status).toBe(200);
});

test('a position counts only if it is newer than the last one, whichever call sends it', async () => {
  const post = (path: string, seconds: number, lat: number) =>
    driver.call('POST', path, {
      unitId: 'unidad-mixta',
      lat,
      lng: -63.18,
      capturedAt: secondsAgo(seconds),
    });
  expect((await post('/driver/location', 0, 9.75)).status).toBe(409);
  await start();
  await service.clock.advance(5 * 60_000);

  expect((await post(`${UNIT}/location`, 5, 9.751)).data).toEqual({ accepted: true });
  expect((await post(`${UNIT}/location`, 10, 9.752)).data).toEqual({ accepted: false });
  expect((await post(`${UNIT}/heartbeat`, 4, 9.753)).status).toBe(200);
  expect((await post('/driver/location', -3600, 9.754)).status).toBe(200);
  const { lat, lastSeenAt } = await unitNow();
  expect(lat).toBe(9.754);
  expect(Date.parse(lastSeenAt)).toBeLessThanOrEqual(service.clock.now());

  await service.clock.advance(5 * 60_000);
  expect((await post(`${UNIT}/location`, 90, 9.755)).data).toEqual({ accepted: false });
});

test('the position that began the workday is accepted again, because browsers wait for that', async () => {
  const here = { ...line[0], capturedAt: secondsAgo(3) };
  await driver.call('POST', `${UNIT}/start`, { routeId: ROUTE, ...here });
  expect((await driver.call('POST', `${UNIT}/location`, here)).data).toEqual({ accepted: true });
  // It is also accepted once another phone is in the vehicle. The browser can't do anything before,
  // but its position doesn't move the vehicle.
  const phone = await signIn(service, 'mixta');
  await phone.call('POST', `${UNIT}/pause`);
  await service.clock.advance(5000);
  const place = { ...line[3], capturedAt: secondsAgo(0) };
  expect((await driver.call('POST', `${UNIT}/location`, place)).data).toEqual({ accepted: true });
  expect((await unitNow()).lat).toBe(here.lat);
  await driver.call('POST', `${UNIT}/resume`);
  await driver.call('POST', `${UNIT}/location`, place);
  expect((await unitNow()).lat).toBe(place.lat);
});

test('a wrong first position doesn’t hold a vehicle for long, even if its phone sends only vague ones', async () => {
  await start();
  const truly = line.at(-1);
  const tell = async () => {
    await service.clock.advance(5000);
    const place = { unitId: 'unidad-mixta', ...truly, accuracy: 80 };
    await driver.call('POST', '/driver/location', place);
    return (await unitNow()).lat;
  };
  // This is too far for five seconds. Only time shows which of the two positions is wrong.
  expect(await tell()).toBe(line[0]?.lat);
  for (let time = 0; time < 30; time += 1) await tell();
  expect(await tell()).toBe(truly?.lat);
});

test('a wrong position adds no kilometres', async () => {
  await start();
  const [here] = line;
  for (const leap of [0.2, 0]) {
    await service.clock.advance(5000);
    const post = { unitId: 'unidad-mixta', lat: (here?.lat ?? 0) + leap, lng: here?.lng };
    await driver.call('POST', '/driver/location', post);
  }
  const { data } = await driver.call('POST', `${UNIT}/stop`);
  expect(data.summary.keltoMotion.totalMeters).toBe(0);
});

test('actions that waited on the phone are applied once, in order, unless a newer one overtook them', async () => {
  await start();
  await service.clock.advance(10 * 60_000);
  const item = (
    id: string,
    kind: string,
    seconds: number,
    payload: object = {},
    unitId = 'unidad-mixta',
  ) => ({
    id,
    kind,
    unitId,
    payload,
    createdAt: secondsAgo(seconds),
  });
  const sync = (...items: object[]) => driver.call('POST', '/driver/offline-sync', { items });
  const incident = { type: 'TRAFFIC', severity: 'HIGH', note: 'Cola larga' };
  const items = [
    item('2', 'RESUME', 240),
    item('1', 'PAUSE', 300), // sorted by its time, not by its place in the list
    item('3', 'INCIDENT', 200, incident),
    item('4', 'LOCATION', 100, { lat: 9.76, lng: -63.18, capturedAt: secondsAgo(100) }),
    item('5', 'PAUSE', 60),
    item('6', 'PAUSE', 50, {}, 'unidad-conductor-1'),
    item('7', 'DANCE', 40),
    item('8', 'LOCATION', 30, { lat: 'norte' }),
    item('9'.repeat(3000), 'INCIDENT', 20, incident),
  ];
  const { data } = await sync(...items);
  expect(data.results).toEqual(items.map(({ id }) => ({ id, ok: true })));
  expect(await unitNow()).toMatchObject({ status: 'PAUSED', lat: 9.76 });

  await driver.call('POST', `${UNIT}/resume`);
  await sync(...items);
  expect((await unitNow()).status).toBe('ACTIVE');
  expect(service.world.incidents.all()).toMatchObject([
    { type: 'TRAFFIC', unitId: 'unidad-mixta' },
  ]);

  const { data: end } = await driver.call('POST', `${UNIT}/stop`);
  expect(end.summary.activeMinutes).toBe(8);
  expect((await sync(item('9', 'RESUME', 0))).data.results).toEqual([{ id: '9', ok: true }]);
});

test('only reports from a running workday concern the trayecto, and a driver can’t send too many', async () => {
  const report = (note: string) =>
    driver.call('POST', `${UNIT}/incidents`, { type: 'ROUTE_SUSPENDED', severity: 'HIGH', note });
  await start();
  await driver.call('POST', `${UNIT}/stop`);
  expect((await report('Fuera de servicio')).status).toBe(200);
  const alerts = async () => (await driver.call('GET', '/client/tracking')).data.alerts;
  expect(await alerts()).toEqual([]);
  await start();
  await report('En servicio');
  expect(await alerts()).toMatchObject([{ title: 'T-01 · Trayecto suspendido' }]);

  const items = Array.from({ length: 200 }, (_, index) => ({
    id: `i${index}`,
    kind: 'INCIDENT',
    unitId: 'unidad-mixta',
    payload: { type: 'TRAFFIC', severity: 'HIGH', note: `${index}` },
    createdAt: secondsAgo(0),
  }));
  const { data } = await driver.call('POST', '/driver/offline-sync', { items });
  expect(data.results).toHaveLength(200);
  expect(service.world.incidents.size).toBe(30);
  expect((await report('Otra')).status).toBe(409);
  await service.clock.advance(31 * 60_000);
  expect(await alerts()).toEqual([]);
  await service.clock.advance(30 * 60_000);
  expect((await report('Otra')).status).toBe(200);
});

test('a delayed pause doesn’t undo a later resume, even if the unit was never seen paused', async () => {
  await start();
  await service.clock.advance(1000);
  const pause = { id: 'p', kind: 'PAUSE', unitId: 'unidad-mixta', createdAt: secondsAgo(0) };
  await service.clock.advance(1000);
  await driver.call('POST', `${UNIT}/resume`);
  await driver.call('POST', '/driver/offline-sync', { items: [pause] });
  expect((await unitNow()).status).toBe('ACTIVE');
});

test('a workday can’t end before its accepted rides, and its summary counts their passengers', async () => {
  await start();
  const { world } = service;
  const ride = createRide(
    world,
    'cuenta-pasajera',
    sampleRide({ partySize: 2, fareUsdCents: 150 }),
  );
  matchRide(world, ride, unitInTown());
  expect((await driver.call('POST', `${UNIT}/stop`)).status).toBe(409);
  arriveAtPickup(world, ride);
  boardPassenger(world, ride);
  expect((await unitNow()).occupancy).toBe(2);
  completeRide(world, ride);
  const { data } = await driver.call('POST', `${UNIT}/stop`);
  expect(data.summary).toMatchObject({ passengersBoarded: 2, passengersExited: 2, grossUsd: 1.5 });
});

test('a unit has no free seats during a private ride, even for one person', async () => {
  await start();
  const { world } = service;
  const ride = createRide(world, 'cuenta-pasajera', sampleRide({ exclusive: true }));
  matchRide(world, ride, unitInTown());
  arriveAtPickup(world, ride);
  boardPassenger(world, ride);
  const { occupancy, capacity } = await unitNow();
  expect(occupancy).toBe(capacity);
});

test('a driver can’t start and end workdays without limit', async () => {
  const statuses = new Set<number>();
  for (let count = 0; count <= 60; count += 1) {
    statuses.add((await start()).status);
    await driver.call('POST', `${UNIT}/stop`);
  }
  expect([...statuses]).toEqual([200, 409]);
});

test('a unit’s positions still count after the machine’s clock was set back', async () => {
  await start();
  const { clock } = service;
  const ticks: number[] = [];
  const callOff = clock.every(100, () => ticks.push(1));
  const now = jest.spyOn(Date, 'now');
  const before = Date.now();
  now.mockImplementation(() => before - 3_600_000 + performance.now());
  const post = { unitId: 'unidad-mixta', ...line[5] };
  expect((await driver.call('POST', '/driver/location', post)).status).toBe(200);
  expect(await unitNow()).toMatchObject({ lat: line[5]?.lat });
  while (ticks.length < 3) await new Promise((resolve) => setTimeout(resolve, 20));
  callOff();
  now.mockRestore();
});

test('a workday left open doesn’t count the time when the service was down', async () => {
  const options = { port: 0, seedPassword: 'clave', store: memoryStore().store };
  const first = await startService(options);
  workingUnit(first);
  await first.stop();
  const clock = new Clock();
  clock.set(clock.now() + 60 * 60 * 60_000);
  const second = await startService({ ...options, clock });
  const { data } = await (await signIn(second, 'mixta')).call('POST', `${UNIT}/stop`, {});
  await second.stop();
  expect(data.summary.activeMinutes).toBe(0);
});

test('a parked unit is still on the map after a restart, even for its passenger', async () => {
  const options = { port: 0, seedPassword: 'clave', store: memoryStore().store };
  const first = await startService(options);
  const unit = workingUnit(first);
  acceptRide(first.world, unit, createRide(first.world, 'cuenta-pasajera', sampleRide()));
  const { lat, lng } = first.world.fixes.get(unit.id)!;
  await first.stop();

  const second = await startService(options);
  await (await signIn(second, 'mixta')).call('GET', '/driver/me');
  const { call } = await signIn(second, 'pasajera');
  const { data: ride } = await call('GET', '/client/ride-requests/active');
  expect(ride.matchedJourney.unit).toMatchObject({ lat, lng });
  const { data } = await call('GET', '/client/tracking');
  expect(data.units).toMatchObject([{ id: unit.id, signal: 'LIVE', lat, lng }]);
  await second.stop();
});
