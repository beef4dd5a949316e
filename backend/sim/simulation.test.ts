import { distanceMeters, nearestOnLine, pointAlong } from '@/domain/geometry';

import type { Ride, RideWishes } from '../rides/ride';
import { createRide } from '../rides/rides';
import { decideStopChange, quoteStopChange } from '../rides/stopChange';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import type { Service } from '../service';
import { signIn } from '../testing/people';
import type { Person } from '../testing/people';
import { DIRECTIONS } from '../town/trayectos';
import { secondsTo, sightOf } from '../tracking/sight';

let service: Service;
let passenger: Person;
beforeAll(async () => {
  service = await startService({ port: 0, sim: true, devLevers: true, accessTokenSeconds: 86_400 });
  passenger = await signIn(service, 'pasajera');
});
beforeEach(async () => {
  service.reset();
  await lever({ drivers: true, vehicles: 18 });
});
afterAll(() => service.stop());

const vehicles = () => [...service.world.vehicles.values()];
const lever = (body: object) =>
  fetch(`${service.url}/dev/simulation`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });

test('a vehicle drives to the end of its line, rests, and returns on a new journey', async () => {
  const { world, clock } = service;
  const [vehicle] = vehicles();
  if (!vehicle) throw new Error('The town is empty');
  const { direction, journeyId, unit } = vehicle;
  const line = direction.line;
  const left = direction.trayecto.lengthMeters - vehicle.along;

  await clock.advance(60_000);
  const fix = world.fixes.get(unit.id);
  expect(fix && nearestOnLine(line, fix).offMeters).toBeLessThan(1);
  expect(fix?.speed).toBe(10);
  await clock.advance((left / 10) * 1000 - 60_000 + 5000);
  expect(distanceMeters(world.fixes.get(unit.id)!, line.at(-1)!)).toBeLessThan(1);
  expect(vehicle.journeyId).toBe(journeyId);

  await clock.advance(30_000);
  expect(vehicle.journeyId).not.toBe(journeyId);
  await clock.advance((direction.trayecto.lengthMeters / 10) * 1000);
  expect(distanceMeters(world.fixes.get(unit.id)!, line[0]!)).toBeLessThan(1);
});

test('a vehicle arrives when passengers were told it would', async () => {
  const { world, clock } = service;
  const [vehicle] = vehicles();
  const sighting = vehicle && sightOf(world, vehicle.unit);
  if (!sighting) throw new Error('The town is empty');
  const corner = pointAlong(vehicle.direction.line, vehicle.along + 1234);
  await clock.advance((secondsTo(world, sighting, corner) ?? 0) * 1000);
  expect(distanceMeters(world.fixes.get(vehicle.unit.id)!, corner)).toBeLessThan(20);
});

test('200 vehicles are spread over all directions, and take little processor time', async () => {
  await lever({ vehicles: 200 });
  const each = DIRECTIONS.map(
    ({ id }) => vehicles().filter(({ direction }) => direction.id === id).length,
  );
  expect(Math.min(...each)).toBe(Math.floor(200 / DIRECTIONS.length));
  await service.clock.advance(5000);
  // Measure the processor's time, since other tests run at the same time.
  const before = process.cpuUsage();
  await service.clock.advance(20_000);
  expect(process.cpuUsage(before).user / 1000 / 20).toBeLessThan(50);

  await lever({ drivers: false });
  expect(service.world.fixes.size).toBe(0);
});

test('simulated accounts can’t be signed in to, and a reset doesn’t change them', async () => {
  const [vehicle] = vehicles();
  const driver = service.world.accounts.get(vehicle?.unit.driverId);
  expect(driver?.isSimulated).toBe(true);
  for (const name of [driver?.email ?? '', driver?.phone ?? '']) {
    await expect(signIn(service, name, '')).rejects.toThrow('incorrectos');
    await expect(signIn(service, name, service.seeds.password)).rejects.toThrow('incorrectos');
  }
  service.reset();
  expect(service.world.accounts.get(driver?.id)?.name).toBe(driver?.name);
});

const request = (changes: Partial<RideWishes> = {}) =>
  createRide(service.world, 'cuenta-pasajera', sampleRide(changes));
const rideNow = async (id: string) =>
  (await passenger.call('GET', `/client/ride-requests/${id}`)).data;

/** The seconds until `isSo` is true for the ride. Fails if it never is. */
async function until(ride: Ride, isSo: (ride: Ride) => boolean) {
  for (let seconds = 0; seconds < 1500; seconds += 1) {
    if (isSo(ride)) return seconds;
    await service.clock.advance(1000);
  }
  throw new Error(`It never happened: ${JSON.stringify(ride)}`);
}

test('a simulated driver takes a ride from the request to the drop-off', async () => {
  await lever({ vehicles: 6 });
  const ride = request();
  const { id, meetingPoint, corridorDropoff } = ride;
  await service.clock.advance(5000);
  expect((await rideNow(id)).status).toBe('SEARCHING');
  await until(ride, ({ status }) => status === 'MATCHED');
  await until(ride, ({ phase }) => phase === 'DRIVER_NEAR');
  await until(ride, ({ phase }) => phase === 'DRIVER_ARRIVED');
  const there = (await rideNow(id)).matchedJourney.unit;
  expect(distanceMeters(there, meetingPoint)).toBeLessThan(5);

  expect(await until(ride, ({ status }) => status === 'PICKED_UP')).toBeLessThanOrEqual(17);
  expect(await until(ride, ({ paymentStatus }) => paymentStatus === 'PAID')).toBeLessThanOrEqual(
    12,
  );
  await until(ride, ({ status }) => status === 'COMPLETED');
  const end = (await rideNow(id)).matchedJourney.unit;
  expect(distanceMeters(end, corridorDropoff ?? end)).toBeLessThan(15);
});

test('the driver waits for a passenger who is walking to the vehicle, but not for one who stays at home', async () => {
  const { clock } = service;
  await lever({ vehicles: 6 });
  const tell = async (ride: Ride, metersAway: number, { call } = passenger) => {
    const { lat, lng } = ride.meetingPoint;
    const body = { lat, lng: lng + metersAway / 109_600 };
    await call('POST', `/client/ride-requests/${ride.id}/location`, body);
  };
  const walks = request();
  await until(walks, ({ phase }) => phase === 'DRIVER_ARRIVED');
  for (let meters = 300; meters > 60; meters -= 40) {
    await tell(walks, meters);
    await clock.advance(40_000);
    expect(walks.status).toBe('MATCHED');
  }
  await tell(walks, 20);
  await clock.advance(1000);
  await tell(walks, 300, await signIn(service, 'pasajera')); // their other phone, at home
  expect(await until(walks, ({ status }) => status === 'PICKED_UP')).toBeLessThanOrEqual(17);

  service.reset();
  const stays = request({ paymentMethod: 'KELTO_BALANCE' });
  await tell(stays, 300);
  await until(stays, ({ phase }) => phase === 'DRIVER_ARRIVED');
  expect(await until(stays, ({ endedAt }) => endedAt !== null)).toBeGreaterThan(115);
  expect(stays).toMatchObject({ status: 'NO_SHOW', paymentStatus: 'REFUNDED' });
});

test('a driver who is far away after a restart comes back for the passenger who is waiting', async () => {
  await lever({ vehicles: 6 });
  const ride = request();
  const { lat, lng } = ride.meetingPoint;
  await until(ride, ({ phase }) => phase === 'DRIVER_ARRIVED');
  await passenger.call('POST', `/client/ride-requests/${ride.id}/location`, { lat, lng });

  // The positions of simulated vehicles aren't saved, so a restart puts them somewhere else.
  service.world.vehicles.clear();
  await lever({ vehicles: 6 });
  await until(ride, ({ status }) => status !== 'MATCHED');
  expect(ride.status).toBe('PICKED_UP');
});

test('a passenger away from the line is picked up at the door, and gets off where they ask to', async () => {
  const home = { lat: 9.7535, lng: -63.186, label: 'Casa' };
  await lever({ vehicles: 6 });
  const ride = request({
    origin: home,
    meetingPoint: home,
    pickupMode: 'AUTO_DETOUR',
    partySize: 4,
    destination: { label: 'Parada libre' },
    corridorDropoff: null,
  });
  await until(ride, ({ phase }) => phase === 'DRIVER_ARRIVED');
  expect(distanceMeters((await rideNow(ride.id)).matchedJourney.unit, home)).toBeLessThan(5);
  // A ride stores this fix when it ends. If the fix contained the stop, which contains the ride,
  // nothing could be saved.
  expect(service.world.fixes.get(ride.unitId!)).not.toHaveProperty('stop');
  await until(ride, ({ status }) => status === 'PICKED_UP');

  const line = DIRECTIONS[0]?.line ?? [];
  const point = { ...pointAlong(line, 4000), along: 4000 };
  const notice = {
    id: 'aviso',
    status: 'REQUESTED',
    mode: 'POINT',
    requestedAt: 0,
    point,
  } as const;
  service.world.rides.update(ride, { stopRequest: notice });
  await until(ride, ({ status }) => status === 'COMPLETED');
  expect(distanceMeters((await rideNow(ride.id)).matchedJourney.unit, point)).toBeLessThan(15);
});

test('a new drop-off that can’t be paid is rejected, and the ride still ends', async () => {
  const { world } = service;
  await lever({ vehicles: 6 });
  const ride = request({
    destination: { label: 'Parada libre' },
    corridorDropoff: null,
    paymentMethod: 'KELTO_BALANCE',
  });
  await until(ride, ({ status }) => status === 'PICKED_UP');
  const { lat, lng } = pointAlong(DIRECTIONS[0]?.line ?? [], 5000);
  const { id: proposalId } = quoteStopChange(world, ride, { lat, lng: lng + 0.01, label: 'Casa' });
  decideStopChange(world, ride, { proposalId, decision: 'REQUEST' });
  // The passenger spends the balance between the question and the driver's answer.
  const rest = world.ledger.balance('wallet/cuenta-pasajera');
  world.ledger.move('gastado', 'wallet/cuenta-pasajera', 'kelto', rest);
  await until(ride, ({ status }) => status === 'COMPLETED');
  expect(ride).toMatchObject({ stopChange: { status: 'REJECTED' }, paymentStatus: 'PAID' });
});

test('a passenger who chose a vehicle gets that one, and no other takes the ride', async () => {
  const [near, far] = vehicles()
    .filter(({ direction }) => direction === DIRECTIONS[0])
    .toSorted((a, b) => b.along - a.along);
  if (!near || !far) throw new Error('The town is empty');
  const meetingPoint = { ...pointAlong(near.direction.line, near.along + 200), label: 'Esquina' };
  const mine = request({ meetingPoint, aimedUnitId: far.unit.id });
  await service.clock.advance(8000);
  expect((await rideNow(mine.id)).matchedJourney.unit.id).toBe(far.unit.id);

  service.reset();
  const real = request({ aimedUnitId: 'unidad-mixta' });
  await service.clock.advance(60_000);
  expect((await rideNow(real.id)).status).toBe('SEARCHING');
});
