import { io } from 'socket.io-client';
import type { Socket } from 'socket.io-client';

import { distanceMeters, nearestOnLine, pointAlong } from '@/domain/geometry';

import { headFor, setJourney, startJourney } from '../journeys/journeys';
import { boardPassenger, cancelRide, completeRide, createRide, matchRide } from '../rides/rides';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import type { Service } from '../service';
import { signIn } from '../testing/people';
import type { Person } from '../testing/people';
import { DIRECTIONS, TRAYECTOS } from '../town/trayectos';
import { pauseUnit, recordFix, resumeUnit, startUnit, stopUnit } from '../units/units';

const [out, back] = DIRECTIONS;
if (!out || !back) throw new Error('The town has no trayecto');
const routeId = out.trayecto.id;
const at = (meters: number) => pointAlong(out.line, meters);
const query = ({ lat, lng }: { lat: number; lng: number }) => `lat=${lat}&lng=${lng}`;

let service: Service;
let passenger: Person;
beforeAll(async () => {
  service = await startService({ port: 0, accessTokenSeconds: 86_400 });
  passenger = await signIn(service, 'pasajera');
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

const get = async (path: string) => (await passenger.call('GET', path)).data;

function workingUnit(meters: number, id = 'unidad-mixta') {
  const { world } = service;
  const unit = world.units.get(id);
  if (!unit) throw new Error('The seeds lost a unit');
  startUnit(world, unit, routeId, { ...at(meters), speed: 5 });
  startJourney(world, unit, { zoneId: out!.zoneId });
  return unit;
}
const seen = async () => (await get(`/client/tracking/${routeId}`)).units[0];

test('a parked unit stays on the map while its app is in contact, and 15 minutes longer', async () => {
  const driver = await signIn(service, 'mixta');
  const unit = workingUnit(500);
  await service.clock.advance(20 * 60_000);
  expect(await seen()).toBeUndefined();

  await driver.call('GET', '/driver/me');
  expect(await seen()).toMatchObject({ signal: 'LIVE', lastSeenAt: expect.any(String) });
  await service.clock.advance(100_000);
  const { signal, lastSeenAt } = await seen();
  expect(signal).toBe('STALE');
  expect(Date.parse(lastSeenAt)).toBeGreaterThan(service.clock.now() - 2000);

  const ride = createRide(service.world, 'cuenta-pasajera', sampleRide());
  matchRide(service.world, ride, unit);
  const waiting = (await get('/client/ride-requests/active')).matchedJourney.unit;
  expect(service.clock.now() - Date.parse(waiting.lastSeenAt)).toBeGreaterThan(99_000);

  pauseUnit(service.world, unit);
  expect(await seen()).toBeUndefined();
  resumeUnit(service.world, unit);
  expect(await seen()).toBeDefined();
});

test('a unit that has lost contact while driving is no longer the next one for anybody', async () => {
  const { world, clock } = service;
  const unit = workingUnit(500);
  const wish = { routeId, targetZoneId: out.zoneId, ...at(3000), seats: 1, comfort: 'ANY' };
  await passenger.call('POST', '/client/kelto/next-interest', { ...wish, minutes: 10 });
  const next = async () => [
    (await get(`/client/kelto/approach?${query(at(3000))}&routeId=${routeId}`)).nextUnitId,
    (await get('/client/kelto/next-interest')).unitId,
    (await seen()).quickAvailable,
  ];
  await clock.advance(1000);
  recordFix(world, unit, { ...at(510), speed: 8.5 });
  await clock.advance(80_000);
  expect(await next()).toEqual([unit.id, unit.id, true]);
  await clock.advance(25_000);
  expect(await next()).toEqual([null, undefined, false]);
  expect(Date.parse((await seen()).lastSeenAt)).toBe(world.fixes.get(unit.id)?.at);

  // The same in slow traffic, while a passenger waits for the vehicle.
  matchRide(world, createRide(world, 'cuenta-sinfoto', sampleRide()), unit);
  recordFix(world, unit, { ...at(520), speed: 3 });
  expect(await next()).toEqual([unit.id, unit.id, true]);
  await clock.advance(105_000);
  expect((await next()).slice(0, 2)).toEqual([null, undefined]);
  // A passenger who waits for it must not keep seeing the same minutes.
  const { units } = await get(`/client/kelto/approach?${query(at(3000))}&routeId=${routeId}`);
  expect(units[0]).toMatchObject({ id: unit.id, etaMinutes: null });
});

test('an open home shows at once which units have come and which have paused', async () => {
  const codes = async () => {
    const { units } = await get(`/client/kelto/flows?${query(at(500))}`);
    return units.map(({ code }: { code: string }) => code);
  };
  expect(await codes()).toEqual([]);
  const unit = workingUnit(500);
  expect(await codes()).toEqual([unit.code]);
  pauseUnit(service.world, unit);
  expect(await codes()).toEqual([]);
  resumeUnit(service.world, unit);
  expect(await codes()).toEqual([unit.code]);
  service.reset();
  expect(await codes()).toEqual([]);
});

test('a unit comes when the app says, and no longer counts once it has passed', async () => {
  const unit = workingUnit(500);
  const here = { ...at(2000), lng: at(2000).lng - 0.002 };
  const path = `/client/kelto/approach?${query(here)}&routeId=${routeId}`;
  const { units, nextUnitId, accessDirectionId, corridorAccess } = await get(path);
  expect(units[0]).toMatchObject({ canReceive: true, etaMinutes: 2, toward: out.toward });
  expect(units[0].roadDistanceMeters).toBeGreaterThan(1350);
  expect(nextUnitId).toBe(unit.id);
  expect(accessDirectionId).toBe(out.id);
  expect(corridorAccess.outsideCorridor).toBe(true);
  expect(distanceMeters(corridorAccess.point, here)).toBeLessThan(230);

  // Nearer, and slow only at this moment.
  const slow = workingUnit(1200, 'unidad-sinfoto');
  await service.clock.advance(1000);
  recordFix(service.world, slow, { ...at(1200), speed: 3.5 });
  recordFix(service.world, unit, { ...at(500), speed: 10 });
  expect(await get(path)).toMatchObject({
    nextUnitId: slow.id,
    units: [{ etaMinutes: 2 }, { etaMinutes: 1 }],
  });
  pauseUnit(service.world, slow);

  // Without credit the driver gets no rides, so nobody may wait for them.
  const { ledger } = service.world;
  ledger.move('deuda', `driver/${unit.driverId}`, 'kelto', 50_000);
  await service.clock.advance(1000);
  const withoutCredit = { nextUnitId: null, units: [{ canReceive: false }] };
  expect(await get(path)).toMatchObject(withoutCredit);
  ledger.move('pago', 'kelto', `driver/${unit.driverId}`, 50_000);

  const wayBack = await get(`${path}&targetZoneId=${back.zoneId}`);
  expect(wayBack).toMatchObject({ accessDirectionId: back.id, nextUnitId: null });
  expect(wayBack.units[0]).toMatchObject({ canReceive: false, etaMinutes: null });

  await service.clock.advance(1000);
  recordFix(service.world, unit, at(2600));
  expect((await get(path)).units[0]).toMatchObject({ canReceive: false, etaMinutes: null });
});

test('no vehicle is offered where its line ends, but one that turns there is, for the way back', async () => {
  const unit = workingUnit(out.trayecto.lengthMeters - 900);
  setJourney(service.world, unit, { turnsByItself: false });
  const end = at(Infinity);
  const path = `/client/kelto/approach?${query(end)}&routeId=${routeId}`;
  expect(await get(path)).toMatchObject({
    endsHere: true,
    nextUnitId: null,
    units: [{ canReceive: false }],
  });
  expect(await get(`${path}&targetZoneId=${back.zoneId}`)).not.toHaveProperty('endsHere');

  const wait = async ({ zoneId }: typeof out) => {
    const wish = { routeId, targetZoneId: zoneId, ...end, seats: 1, comfort: 'ANY', minutes: 10 };
    return passenger.call('POST', '/client/kelto/next-interest', wish);
  };
  expect(await wait(out)).toMatchObject({ status: 409, message: /^Este sentido termina aquí/ });
  expect((await wait(back)).data).toMatchObject({ notified: false });
  setJourney(service.world, unit, { turnsByItself: true });
  await service.clock.advance(5000);
  // A passenger gets off on the way. The driver is offered no rides then, but the vehicle still
  // comes.
  const stop = { ...at(out.trayecto.lengthMeters - 850), label: 'Tipuro' };
  const aboard = createRide(
    service.world,
    'cuenta-postulante',
    sampleRide({ destination: stop, corridorDropoff: stop }),
  );
  matchRide(service.world, aboard, unit);
  boardPassenger(service.world, aboard);
  for (const [metersToEnd, zoneId] of [
    // A vehicle that stands at the limit seems to move a little, but isn't lost and found again and
    // again.
    [1190, out.zoneId],
    [1210, out.zoneId],
    [850, out.zoneId],
    // It turns a little before the end, and is still the vehicle that comes.
    [300, back.zoneId],
  ] as const) {
    await service.clock.advance(5000);
    if (metersToEnd < 850) completeRide(service.world, aboard);
    recordFix(service.world, unit, at(out.trayecto.lengthMeters - metersToEnd));
    expect((await seen()).targetZoneId).toBe(zoneId);
    expect(await get('/client/kelto/next-interest')).toMatchObject({ unitId: unit.id });
  }
  expect(await get('/client/notifications')).toMatchObject([
    { type: 'UNIT_APPROACHING', message: expect.stringMatching(/^Tipuro → Centro · llega en/) },
  ]);
});

test('routes are listed with their stops, nearest first, and found by id or code', async () => {
  const routes = await get(`/client/routes/search?${query(at(5500))}`);
  expect(routes[0]).toMatchObject({ code: 'T-01', durationMinutes: 10, operationalEnabled: true });
  const stops: { name: string; etaMinutes: number }[] = routes[0].stops;
  expect(stops.length).toBeGreaterThan(4);
  expect(stops.map(({ etaMinutes }) => etaMinutes)).toEqual(
    stops.map(({ etaMinutes }) => etaMinutes).toSorted((a, b) => a - b),
  );
  expect((await get('/client/routes/t-02')).name).toBe('La Cruz → Juanico');
  expect((await passenger.call('GET', '/client/tracking/T-09')).status).toBe(404);
  const far = await get('/client/kelto/flows?lat=10.5&lng=-66.9');
  expect(far.compatibleRoute).toBeUndefined();
  expect(far.flows).toHaveLength(TRAYECTOS.length);
});

test('a passenger who waits for a vehicle is notified once when one comes', async () => {
  const wish = { routeId, targetZoneId: out.zoneId, ...at(3000), seats: 2, comfort: 'ANY' };
  await passenger.call('POST', '/client/kelto/next-interest', { ...wish, minutes: 10 });
  expect(await get('/client/kelto/next-interest')).toMatchObject({ seats: 2, notified: false });
  const unit = workingUnit(500);
  const alert = { unitId: unit.id, ...at(3000), radiusMeters: 500 };
  await passenger.call('POST', '/client/proximity-alerts', alert);

  for (const meters of [600, 2400, 2600, 2700]) {
    await service.clock.advance(5000);
    recordFix(service.world, unit, at(meters));
  }
  expect(await get('/client/kelto/next-interest')).toMatchObject({
    unitId: unit.id,
    notified: true,
  });
  const notices: { type: string }[] = await get('/client/notifications');
  expect(notices.map(({ type }) => type)).toEqual(['PROXIMITY', 'UNIT_APPROACHING']);
  expect(await get('/client/proximity-alerts')).toEqual([]);
  await service.clock.advance(10 * 60_000);
  expect(await get('/client/kelto/next-interest')).toBe('');
  expect(service.world.interests.size).toBe(0);
  expect(await get('/client/notifications')).toHaveLength(2);
});

test.each([
  ['is told once that the search has ended', 1, () => undefined],
  [
    'isn’t told so after withdrawing the search',
    0,
    () => passenger.call('DELETE', '/client/kelto/next-interest'),
  ],
  [
    'isn’t told so after requesting a ride',
    0,
    () => createRide(service.world, 'cuenta-pasajera', sampleRide()),
  ],
])('a passenger for whom no vehicle comes %s', async (_, count, act) => {
  const wish = { routeId, targetZoneId: out.zoneId, ...at(3000), seats: 2, comfort: 'ANY' };
  const ask = () => passenger.call('POST', '/client/kelto/next-interest', { ...wish, minutes: 15 });
  await ask();
  await service.clock.advance(60_000);
  await ask();
  await act();
  const told = async () =>
    (await get('/client/notifications')).filter(
      ({ type }: { type: string }) => type === 'SEARCH_EXPIRED',
    ).length;
  await service.clock.advance(14.5 * 60_000);
  expect(await told()).toBe(0);
  await service.clock.advance(60_000);
  expect(await told()).toBe(count);
});

test('a passenger who waits is told of a driver who begins the day and stands at the terminal', async () => {
  const wish = { routeId, targetZoneId: out.zoneId, ...at(1500), seats: 1, comfort: 'ANY' };
  await passenger.call('POST', '/client/kelto/next-interest', { ...wish, minutes: 15 });
  const capturedAt = service.clock.iso();
  await service.clock.advance(2000);
  const unit = workingUnit(20);
  // The phone had found this position before the day began, and reports no other while it stands.
  recordFix(service.world, unit, { ...at(20), capturedAt });
  await service.clock.advance(60_000);
  expect(await get('/client/kelto/next-interest')).toMatchObject({ unitId: unit.id });
});

test('a passenger who waits far from the trayecto isn’t sent away from a vehicle that they may reach by now', async () => {
  workingUnit(2400);
  const { lat, lng } = at(3000);
  const home = { lat, lng: lng + 0.003 };
  const wish = {
    routeId,
    targetZoneId: out.zoneId,
    ...home,
    seats: 1,
    comfort: 'ANY',
    minutes: 10,
  };
  await passenger.call('POST', '/client/kelto/next-interest', wish);
  const message = 'Pasa en 1 min. Si ya estás cerca del trayecto, pídelo en Inicio.';
  expect(await get('/client/notifications')).toMatchObject([{ message }]);
});

test.each([
  ['when its workday ends, and the passenger is told so', 1, stopUnit],
  ['when its driver has gone home without ending it', 1, () => service.clock.advance(16 * 60_000)],
  [
    'when another vehicle comes for the passenger',
    0,
    () => {
      const ride = createRide(service.world, 'cuenta-pasajera', sampleRide());
      matchRide(service.world, ride, workingUnit(2000, 'unidad-sinfoto'));
    },
  ],
])('the alert for a vehicle is removed %s', async (_, count, happens) => {
  const { world } = service;
  const unit = workingUnit(500);
  const alert = { unitId: unit.id, ...at(3000), radiusMeters: 500 };
  await passenger.call('POST', '/client/proximity-alerts', alert);
  await happens(world, unit);
  await service.clock.advance(5000);
  recordFix(world, workingUnit(600), at(2900));
  const notices: { type: string }[] = await get('/client/notifications');
  const types = notices.map(({ type }) => type).filter((type) => type.startsWith('PROXIMITY'));
  expect(types).toEqual(Array(count).fill('PROXIMITY_ENDED'));
});

test('the alert for a vehicle outlasts its driver’s lunch, even if their phone is silent', async () => {
  const unit = workingUnit(2000);
  const alert = { unitId: unit.id, ...at(3000), radiusMeters: 500 };
  await passenger.call('POST', '/client/proximity-alerts', alert);
  pauseUnit(service.world, unit);
  await service.clock.advance(45 * 60_000);
  expect(service.world.alertsForUnit(unit.id)).toHaveLength(1);
});

test('a passenger who lives a kilometre from the trayecto is told when the vehicle passes there', async () => {
  const { lat, lng } = at(3000);
  const home = { lat, lng: lng + 0.01 };
  const unit = workingUnit(500);
  const alert = { unitId: unit.id, ...home, radiusMeters: 700 };
  await passenger.call('POST', '/client/proximity-alerts', alert);
  for (const meters of [1000, 2000, 2500, 3000]) {
    await service.clock.advance(60_000);
    recordFix(service.world, unit, at(meters));
    if (meters === 1000) expect(await get('/client/notifications')).toEqual([]);
  }
  expect(await get('/client/notifications')).toMatchObject([{ type: 'PROXIMITY' }]);
});

test('nobody is told that a vehicle comes while it drives away from them', async () => {
  const { world, clock } = service;
  const unit = workingUnit(3300);
  const alert = { unitId: unit.id, ...at(3000), radiusMeters: 700 };
  await passenger.call('POST', '/client/proximity-alerts', alert);
  const drive = async (meters: number) => {
    await clock.advance(5000);
    recordFix(world, unit, at(meters));
  };
  const notices = async () => (await get('/client/notifications')).length;
  await drive(3350);
  expect(await notices()).toBe(0);
  headFor(world, unit, back.zoneId);
  await drive(3340);
  expect(await notices()).toBe(1);

  // Its driver comes back from the end, and hasn't yet confirmed that the last passenger got off
  // there.
  headFor(world, unit, out.zoneId);
  const stop = { ...at(Infinity), label: 'Tipuro' };
  const ride = sampleRide({ destination: stop, corridorDropoff: stop });
  const aboard = createRide(world, 'cuenta-postulante', ride);
  matchRide(world, aboard, unit);
  boardPassenger(world, aboard);
  const next = async () =>
    (await get(`/client/kelto/approach?${query(at(3000))}&routeId=${routeId}`)).nextUnitId;
  await drive(2000);
  expect(await next()).toBe(unit.id);
  await drive(out.trayecto.lengthMeters);
  await drive(2000);
  expect(await next()).toBeNull();
});

test('a passenger at the end of the line is notified of a vehicle that turns a little before it', async () => {
  const { world, clock } = service;
  const { lengthMeters } = out.trayecto;
  const unit = workingUnit(lengthMeters - 1000);
  const [before, end] = [at(lengthMeters - 400), at(lengthMeters)];
  const home = { lat: 2 * end.lat - before.lat, lng: 2 * end.lng - before.lng };
  await passenger.call('POST', '/client/proximity-alerts', {
    unitId: unit.id,
    ...home,
    radiusMeters: 700,
  });
  for (const toEnd of [340, 250]) {
    await clock.advance(8000);
    recordFix(world, unit, at(lengthMeters - toEnd));
  }
  expect(await get('/client/notifications')).toMatchObject([{ type: 'PROXIMITY' }]);
});

test('if the awaited vehicle fills up, the next one is found for the passenger', async () => {
  const { world } = service;
  const [first, second] = [workingUnit(1000), workingUnit(500, 'unidad-sinfoto')];
  const wish = { routeId, targetZoneId: out.zoneId, ...at(3000), seats: 3, comfort: 'ANY' };
  await passenger.call('POST', '/client/kelto/next-interest', { ...wish, minutes: 10 });
  const found = async () => (await get('/client/kelto/next-interest')).unitId;
  expect(await found()).toBe(first.id);
  matchRide(world, createRide(world, 'cuenta-postulante', sampleRide({ partySize: 2 })), first);
  expect(await found()).toBe(second.id);
  setJourney(world, second, { manualFull: true });
  expect(await found()).toBeUndefined();
});

test('if the awaited vehicle has passed the passenger or has turned, the next one is found', async () => {
  const { world } = service;
  const [first, second] = [workingUnit(2900), workingUnit(500, 'unidad-sinfoto')];
  const wish = { routeId, targetZoneId: out.zoneId, ...at(3000), seats: 1, comfort: 'ANY' };
  await passenger.call('POST', '/client/kelto/next-interest', { ...wish, minutes: 10 });
  const found = async () => (await get('/client/kelto/next-interest')).unitId;
  for (const [meters, unit] of [
    [3100, first],
    [3120, second],
  ] as const) {
    await service.clock.advance(5000);
    recordFix(world, first, at(meters));
    expect(await found()).toBe(unit.id);
  }
  headFor(world, second, back.zoneId);
  expect(await found()).toBeUndefined();
});

test('a vehicle that stands a little past the passenger is announced only once, even if it moves', async () => {
  const unit = workingUnit(2900);
  const drive = async (meters: number, speed: number) => {
    await service.clock.advance(5000);
    recordFix(service.world, unit, { ...at(meters), speed });
  };
  await drive(3070, 0);
  const wish = { routeId, targetZoneId: out.zoneId, ...at(3000), seats: 1, comfort: 'ANY' };
  await passenger.call('POST', '/client/kelto/next-interest', { ...wish, minutes: 10 });
  await drive(3095, 5);
  await drive(3075, 0);
  expect(await get('/client/notifications')).toMatchObject([{ type: 'UNIT_APPROACHING' }]);
});

test('a passenger who waits for their vehicle is led to its meeting point, not to the nearest place', async () => {
  const { world } = service;
  const unit = workingUnit(500);
  const path = `/client/kelto/approach?${query(at(1000))}&routeId=${routeId}`;
  const [before] = (await get(path)).units;
  const meetingPoint = { ...at(3000), label: 'Salida' };
  const ride = createRide(world, 'cuenta-pasajera', sampleRide({ meetingPoint }));
  matchRide(world, ride, unit);
  const { units, corridorAccess } = await get(path);
  expect(units[0].etaMinutes).toBeGreaterThan(before.etaMinutes);
  expect(corridorAccess).toMatchObject({ outsideCorridor: true, point: at(3000) });
  expect(corridorAccess.walkingDistanceMeters).toBeGreaterThan(1900);

  boardPassenger(world, ride);
  expect((await get(path)).corridorAccess.outsideCorridor).toBe(false);
});

test('drivers at work aren’t offered their own vehicle', async () => {
  const unit = workingUnit(500);
  const { call } = await signIn(service, 'mixta');
  const here = query(at(3000));
  const lists = [
    `kelto/flows?${here}`,
    `kelto/approach?${here}`,
    `tracking/${routeId}`,
    'tracking',
  ];
  for (const path of lists) {
    expect((await get(`/client/${path}`)).units).toMatchObject([{ id: unit.id }]);
    expect((await call('GET', `/client/${path}`)).data.units).toEqual([]);
  }

  const wish = { routeId, targetZoneId: out.zoneId, ...at(3000), seats: 1, comfort: 'ANY' };
  const { data } = await call('POST', '/client/kelto/next-interest', { ...wish, minutes: 10 });
  expect(data).toMatchObject({ notified: false });
  const alert = { unitId: unit.id, ...at(3000), radiusMeters: 500 };
  expect((await call('POST', '/client/proximity-alerts', alert)).status).toBe(404);
  const [from, to] = [at(3000), at(5000)];
  const request = {
    originLat: from.lat,
    originLng: from.lng,
    originLabel: 'Casa',
    destinationLat: to.lat,
    destinationLng: to.lng,
    destinationLabel: 'Trabajo',
    partySize: 1,
    quickUnitId: unit.id,
  };
  const isAvailable = async (who: typeof call) =>
    (await who('POST', '/client/ride-requests/preview', request)).data.available;
  expect([await isAvailable(passenger.call), await isAvailable(call)]).toEqual([true, false]);
});

test('a vehicle that was given up, or has too few seats, isn’t the next one', async () => {
  const unit = workingUnit(500);
  const wish = { routeId, targetZoneId: out.zoneId, ...at(3000), seats: 1, comfort: 'ANY' };
  const ask = (more: object) =>
    passenger.call('POST', '/client/kelto/next-interest', { ...wish, minutes: 10, ...more });
  await ask({ excludeUnitId: unit.id });
  await service.clock.advance(5000);
  recordFix(service.world, unit, at(600));
  expect(await get('/client/kelto/next-interest')).toMatchObject({ notified: false });
  await ask({});
  expect(await get('/client/kelto/next-interest')).toMatchObject({ unitId: unit.id });

  const { journeys } = service.world;
  journeys.update(
    journeys.all().find(({ unitId }) => unitId === unit.id)!,
    { seatCapacity: 2 },
  );
  await ask({ seats: 3 });
  expect(await get('/client/kelto/next-interest')).toMatchObject({ notified: false });
});

test('a passenger no longer waits for the next vehicle after requesting a ride, even if it is cancelled', async () => {
  const wish = { routeId, targetZoneId: out.zoneId, ...at(3000), seats: 1, comfort: 'ANY' };
  await passenger.call('POST', '/client/kelto/next-interest', { ...wish, minutes: 10 });
  const ride = createRide(service.world, 'cuenta-pasajera', sampleRide());
  await service.clock.advance(1000);
  cancelRide(service.world, ride, 'Prueba.');
  expect(await get('/client/kelto/next-interest')).toBe('');
});

test('there is only one home among the saved places, and a place saved twice is listed once', async () => {
  const save = async (label: string, kind: string) =>
    (await passenger.call('POST', '/client/saved-places', { label, address: 'Centro', kind })).data;
  await save('Casa vieja', 'HOME');
  const home = await save('Casa', 'HOME');
  const gym = await save('Gimnasio', 'CUSTOM');
  expect(await save('Gimnasio', 'CUSTOM')).toEqual(gym);
  const labels = async () =>
    (await get('/client/saved-places')).map(({ label }: { label: string }) => label);
  expect(await labels()).toEqual(['Gimnasio', 'Casa', 'Trabajo', 'Universidad']);
  await passenger.call('DELETE', `/client/saved-places/${home.id}`);
  expect(await labels()).toEqual(['Gimnasio', 'Trabajo', 'Universidad']);
});

test('everybody can load the pictures of the home screen', async () => {
  const { banners } = await get('/client/home');
  expect(banners).toHaveLength(3);
  for (const { imageUrl } of banners) expect((await fetch(imageUrl)).status).toBe(200);
});

describe('the public channel', () => {
  let socket: Socket;
  let heard: [event: string, payload: Record<string, unknown>][];
  beforeEach(async () => {
    heard = [];
    socket = io(service.url, { transports: ['websocket'], forceNew: true });
    socket.onAny((event, payload) => heard.push([event, payload]));
    await new Promise<void>((resolve) => socket.on('connect', resolve));
  });
  afterEach(() => socket.close());
  const next = async (event: string) => {
    for (let tries = 0; tries < 200; tries += 1) {
      const found = heard.findIndex(([name]) => name === event);
      if (found >= 0) return heard.splice(0, found + 1).at(-1)?.[1];
      await new Promise((resolve) => setTimeout(resolve, 5));
    }
    throw new Error(`No ${event}`);
  };

  test('reports which units are there, have moved, are new and have left', async () => {
    socket.emit('tracking:subscribe', { routeId });
    expect(await next('tracking:snapshot')).toMatchObject({ units: [] });
    const unit = workingUnit(500);
    await service.clock.advance(5000);
    expect(await next('unit:location')).toMatchObject({
      id: unit.id,
      code: unit.code,
      plate: unit.plate,
    });
    await service.clock.advance(5000);
    const moved = await next('unit:location');
    expect(moved).toMatchObject({ status: 'ACTIVE', signal: 'LIVE', seatsAvailable: 4 });
    expect(moved).not.toHaveProperty('plate');
    service.world.units.update(unit, { plate: 'AB123CD' });
    await service.clock.advance(5000);
    expect(await next('unit:location')).toMatchObject({ plate: 'AB123CD' });

    pauseUnit(service.world, unit);
    await service.clock.advance(1000);
    expect(await next('unit:removed')).toMatchObject({ id: unit.id });
    socket.emit('tracking:subscribe', { routeId: 'x' });
    await next('tracking:error');
  });

  test('writes one snapshot for all screens that ask at once, however often they do', async () => {
    for (let time = 0; time < 30; time += 1) socket.emit('tracking:subscribe', { routeId });
    await next('tracking:snapshot');
    socket.emit('tracking:subscribe', { routeId: 'x' });
    await next('tracking:error');
    await new Promise((resolve) => setTimeout(resolve, 300));
    const snapshots = heard.filter(([event]) => event === 'tracking:snapshot');
    expect(snapshots.length).toBeLessThan(3);
  });

  test('tells everybody that a vehicle has turned, even if a new screen already knows', async () => {
    const unit = workingUnit(500);
    socket.emit('tracking:subscribe', { routeId });
    await next('tracking:snapshot');
    await service.clock.advance(5000);
    await next('unit:location');

    headFor(service.world, unit, back.zoneId);
    const newcomer = io(service.url, { transports: ['websocket'], forceNew: true });
    newcomer.emit('tracking:subscribe', { routeId });
    await new Promise((resolve) => newcomer.once('tracking:snapshot', resolve));
    newcomer.close();
    await service.clock.advance(5000);
    expect(await next('unit:location')).toMatchObject({ targetZoneId: back.zoneId });
  });
});

test('on a street that several trayectos use, the home shows one with vehicles', async () => {
  const { world, clock } = service;
  // T-01 and T-03 cross here.
  const crossing = { lat: 9.7506, lng: -63.1791 };
  const shown = async () => {
    const { route } = await get(`/client/kelto/approach?${query(crossing)}`);
    const { flows } = await get(`/client/kelto/flows?${query(crossing)}`);
    expect(flows[0].route.id).toBe(route.id);
    return route.code;
  };
  const work = (unitId: string, code: string) => {
    const direction = DIRECTIONS.find(({ trayecto }) => trayecto.code === code)!;
    const unit = world.units.get(unitId)!;
    startUnit(world, unit, direction.trayecto.id, { ...direction.line[0]!, speed: 5 });
    startJourney(world, unit, { zoneId: direction.zoneId });
    return { unit, direction };
  };
  const nearest = await shown();
  const other = nearest === 'T-01' ? 'T-03' : 'T-01';
  const { unit } = work('unidad-mixta', other);
  expect(await shown()).toBe(other);

  // An open home doesn't change when a driver begins on the other trayecto.
  const { direction } = work('unidad-conductor-1', nearest);
  expect(await shown()).toBe(other);
  await clock.advance(61_000);
  expect(await shown()).toBe(nearest);
  // On their other phone, the passenger has chosen another trayecto.
  const otherPhone = await signIn(service, 'pasajera');
  const chosen = `routeId=${unit.routeId}`;
  await otherPhone.call('GET', `/client/kelto/approach?${query(crossing)}&${chosen}`);
  expect(await shown()).toBe(nearest);

  stopUnit(world, world.units.get('unidad-conductor-1')!);
  expect(await shown()).toBe(other);
  const alert = { seats: 1, comfort: 'ANY', minutes: 15, ...crossing };
  const target = { routeId: direction.trayecto.id, targetZoneId: direction.zoneId };
  await passenger.call('POST', '/client/kelto/next-interest', { ...alert, ...target });
  expect(await shown()).toBe(nearest);
  await passenger.call('DELETE', '/client/kelto/next-interest');
  expect(await shown()).toBe(other);

  // The home forgets a chosen direction when another trayecto comes first.
  await get(`/client/kelto/approach?${query(crossing)}&routeId=${target.routeId}`);
  const { flows } = await get(`/client/kelto/flows?${query(crossing)}`);
  expect(flows[0].route.code).toBe(nearest);
  stopUnit(world, unit);
});

test('the home shows a trayecto a short walk away if nobody works on the nearest one', async () => {
  const { world } = service;
  const quiet = DIRECTIONS.find(({ trayecto }) => trayecto.code === 'T-03')!;
  const crossing = nearestOnLine(quiet.line, { lat: 9.7506, lng: -63.1791 }).alongMeters;
  const first = async (meters: number) => {
    const place = pointAlong(quiet.line, crossing + meters);
    return (await get(`/client/kelto/approach?${query(place)}`)).route.code;
  };
  workingUnit(500);
  expect(await first(500)).toBe('T-01');
  expect(await first(3000)).toBe('T-03');

  // Somebody who waits for a vehicle there still sees it when a driver begins on the nearest one.
  const home = pointAlong(quiet.line, crossing + 500);
  const alert = { ...home, routeId, targetZoneId: out.zoneId, seats: 1, comfort: 'ANY' };
  await passenger.call('POST', '/client/kelto/next-interest', { ...alert, minutes: 15 });
  const unit = world.units.get('unidad-conductor-1')!;
  const workday = startUnit(world, unit, quiet.trayecto.id, quiet.line[0]!);
  expect([await first(500), await first(800)]).toEqual(['T-01', 'T-03']);
  await passenger.call('DELETE', '/client/kelto/next-interest');
  expect(await first(500)).toBe('T-03');
  // The driver has given up the job without ending the workday.
  const from = service.clock.now() - 15 * 86_400_000;
  world.units.update(unit, { workday: { ...workday, silences: [{ from, until: null }] } });
  expect(await first(500)).toBe('T-01');
});
