import { lengthMeters, pointAlong } from '@/domain/geometry';
import type { KeltoJourney } from '@/domain/journeys';
import { workingUnit } from '@/testing/workingUnit';

import { tripKm } from '../activity/tripFigures';
import type { WorldEvent } from '../events';
import { book } from '../reservations/booking';
import { acceptReservation } from '../reservations/commitment';
import { leadsThere } from '../reservations/oldLines';
import { plainRide } from '../rides/plainRide';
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
import { directionsOf } from '../town/trayectos';
import type { TownDirection } from '../town/trayectos';
import { acceptRide } from './offers';

const UNIT = '/driver/units/unidad-mixta';
const ROUTE = 'trayecto-t-01';
const [there, back] = directionsOf(ROUTE) as [TownDirection, TownDirection];

let service: Service;
let driver: Person;
let passenger: Person;
beforeAll(async () => {
  service = await startService({ port: 0, accessTokenSeconds: 86_400 });
  driver = await signIn(service, 'mixta');
  passenger = await signIn(service, 'pasajera');
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

/** Gives a direction another line, with its corners in metres from the town's centre. */
function lead(direction: TownDirection, corners: [east: number, north: number][]) {
  const ends = corners.map(([east, north]) => ({
    lat: 9.7431 + north / 111_195,
    lng: -63.1779 + east / 109_590,
  }));
  const length = lengthMeters(ends);
  const line = Array.from({ length: 101 }, (_, part) => pointAlong(ends, (part * length) / 100));
  Object.assign(direction, { line, lengthMeters: lengthMeters(line) });
}

const journeyNow = async (): Promise<KeltoJourney> =>
  (await driver.call('GET', `${UNIT}/kelto-journey`)).data;

async function startAt(meters: number) {
  const place = pointAlong(there.line, meters);
  await driver.call('POST', `${UNIT}/start`, { routeId: ROUTE, ...place });
  await driver.call('POST', `${UNIT}/kelto-journey`, { targetZoneId: there.zoneId });
}

async function drive({ line }: TownDirection, from: number, to: number) {
  for (let meters = from; meters <= to; meters += 100) {
    await service.clock.advance(9000);
    const { lat, lng } = pointAlong(line, meters);
    // About 10 m too far west, where the other side of the street may be.
    const fix = { lat, lng: lng - 0.0001, speed: 11, accuracy: 9 };
    await driver.call('POST', '/driver/location', { unitId: 'unidad-mixta', ...fix });
  }
}

const textAt = ({ line }: TownDirection, meters: number) => {
  const { lat, lng } = pointAlong(line, meters);
  return `${lat},${lng}`;
};

function leadRoundDistrict() {
  const round: Parameters<typeof lead>[1] = [
    [0, 0],
    [0, 2500],
    [1200, 2500],
    [1200, 3700],
    [10, 3700],
    [10, 1000],
    [1500, 1000],
  ];
  lead(there, round);
  lead(back, round.toReversed());
}

test.each([
  ['on the way', 'DRIVER_NEAR'],
  ['already reported as there', 'DRIVER_ARRIVED'],
])('a vehicle %s picks up where the line returns after a round', async (_, phase) => {
  leadRoundDistrict();
  await startAt(0);
  await drive(there, 0, 1000);

  const [from, to] = [pointAlong(there.line, 7500), pointAlong(there.line, 8300)];
  const { data: quote } = await passenger.call('POST', '/client/ride-requests/preview', {
    originLat: from.lat,
    originLng: from.lng,
    originLabel: 'Casa',
    destinationLat: to.lat,
    destinationLng: to.lng,
    destinationLabel: 'Trabajo',
    partySize: 1,
    city: 'Maturín',
    pickupMode: 'WALK_TO_PICKUP',
    arrivalMode: 'CORRIDOR',
  });
  const request = { quoteId: quote.quoteId, paymentMethod: 'KELTO_BALANCE' };
  const { data: ride } = await passenger.call('POST', '/client/ride-requests', request);
  await driver.call('POST', `${UNIT}/kelto-candidates/${ride.id}/accept`);
  if (phase === 'DRIVER_ARRIVED') {
    await driver.call('POST', `${UNIT}/kelto-stops/subida-${ride.id}/arrive`);
  }
  const now = () => service.world.rides.get(ride.id);
  const { data: ways } = await passenger.call(
    'GET',
    `/maps/directions?origin=${textAt(there, 1000)}&destination=${textAt(there, 7500)}`,
  );
  expect(ways[0].legs[0].distance.value).toBeCloseTo(6500, -2);

  // The vehicle passes the passenger on the other side of the street.
  await drive(there, 1100, 3000);
  expect(now()).toMatchObject({ phase: 'MATCHED', isMissed: false });
  const [pickup, dropoff] = (await journeyNow()).stops;
  expect(pickup).toMatchObject({ type: 'PICKUP', distanceMeters: expect.closeTo(4500, -2) });
  expect(dropoff).toMatchObject({ distanceMeters: expect.closeTo(5300, -2) });
  await drive(there, 3100, 7500);
  expect(now()).toMatchObject({ phase, isMissed: false });

  await driver.call('POST', `${UNIT}/kelto-stops/${pickup?.id}/arrive`);
  await driver.call('POST', `${UNIT}/kelto-stops/${pickup?.id}/complete`);
  await drive(there, 7600, 8300);
  await driver.call('POST', `${UNIT}/kelto-stops/${dropoff?.id}/arrive`);
  await driver.call('POST', `${UNIT}/kelto-stops/${dropoff?.id}/complete`);
  expect(now()).toMatchObject({ status: 'COMPLETED' });
  expect((await journeyNow()).targetZoneId).toBe(there.zoneId);
  await drive(there, 8400, there.lengthMeters);
  expect((await journeyNow()).targetZoneId).toBe(back.zoneId);
});

test('a driver who is sent to the other end reads how long the way round the district is', async () => {
  leadRoundDistrict();
  await startAt(0);
  createRide(service.world, 'cuenta-pasajera', sampleRide({ direction: 'VUELTA', partySize: 4 }));
  await service.clock.advance(95_000);
  const { data: guidance } = await driver.call('GET', `${UNIT}/kelto-guidance`);
  expect(guidance).toMatchObject({
    distanceKm: expect.closeTo(there.lengthMeters / 1000, 0),
    etaMinutes: Math.ceil(there.lengthMeters / 600),
  });
});

test('one wrong position on the way round the district doesn’t turn the journey', async () => {
  leadRoundDistrict();
  await startAt(0);
  await drive(there, 100, 1500);
  await drive(there, 4900, 4900);
  await drive(there, 1700, 2600);
  expect((await journeyNow()).targetZoneId).toBe(there.zoneId);
});

test('an alert waits until the vehicle has been round the district', async () => {
  leadRoundDistrict();
  await startAt(0);
  const place = pointAlong(there.line, 9000);
  const alert = { unitId: 'unidad-mixta', ...place, radiusMeters: 300 };
  await passenger.call('POST', '/client/proximity-alerts', alert);
  const alerts = async () => (await passenger.call('GET', '/client/proximity-alerts')).data;
  await drive(there, 100, 8300);
  expect(await alerts()).toHaveLength(1);
  await drive(there, 8400, 8800);
  expect(await alerts()).toHaveLength(0);
});

test('a vehicle that has passed a passenger picks them up when it comes back along their street', async () => {
  leadRoundDistrict();
  await startAt(0);
  const { lat, lng } = pointAlong(there.line, 2000);
  const home = `/client/kelto/approach?lat=${lat}&lng=${lng}&routeId=${ROUTE}`;
  const next = async () => (await passenger.call('GET', home)).data.nextUnitId;
  await drive(there, 100, 2100);
  expect(await next()).toBeNull();
  await drive(there, 2200, 3000);
  expect(await next()).toBe('unidad-mixta');

  const { data: quote } = await passenger.call('POST', '/client/ride-requests/preview', {
    originLat: lat,
    originLng: lng,
    originLabel: 'Casa',
    partySize: 1,
    city: 'Maturín',
    flexibleDropoff: true,
    automaticRouteId: ROUTE,
    automaticTargetZoneId: there.zoneId,
  });
  const request = { quoteId: quote.quoteId, paymentMethod: 'CASH' };
  const { data: ride } = await passenger.call('POST', '/client/ride-requests', request);
  await driver.call('POST', `${UNIT}/kelto-candidates/${ride.id}/accept`);
  const [pickup] = (await journeyNow()).stops;
  expect(pickup).toMatchObject({ type: 'PICKUP', distanceMeters: expect.closeTo(4700, -2) });
  await drive(there, 3100, 7800);
  expect(service.world.rides.get(ride.id)).toMatchObject({ phase: 'DRIVER_NEAR', isMissed: false });
  await drive(there, 7900, 8200);
  expect(service.world.rides.get(ride.id)).toMatchObject({ isMissed: true });
});

test('a simulated vehicle that still has to turn begins a ride at the first of two places', async () => {
  leadRoundDistrict();
  const town = await startService({ port: 0, sim: true, simVehicles: 6 });
  const { world } = town;
  const vehicle = [...world.vehicles.values()].find(({ direction }) => direction.id === back.id)!;
  // 2,000 m from the terminal, on the street that the line uses twice.
  vehicle.along = back.lengthMeters - 2000;
  await town.clock.advance(1000);
  const from = { ...pointAlong(there.line, 1500), label: 'Casa' };
  const free = { destination: { label: 'Parada libre' }, corridorDropoff: null };
  const ride = createRide(world, 'cuenta-pasajera', plainRide(there, from, from, free));
  matchRide(world, ride, vehicle.unit);
  await town.stop();
  expect(ride.meetingPoint.along).toBeCloseTo(1500, -2);
});

test('a free ride round the district keeps its kilometres, also when it is loaded again', async () => {
  leadRoundDistrict();
  await startAt(500);
  const { world } = service;
  const from = { ...pointAlong(there.line, 500), label: 'Casa' };
  const free = { destination: { label: 'Parada libre' }, corridorDropoff: null };
  const ride = createRide(world, 'cuenta-pasajera', plainRide(there, from, from, free));
  acceptRide(world, world.units.get('unidad-mixta')!, ride);
  arriveAtPickup(world, ride);
  boardPassenger(world, ride);
  await drive(there, 600, 8500);
  completeRide(world, ride);
  expect(tripKm(JSON.parse(JSON.stringify(ride)))).toBeCloseTo(8, 0);
});

test('a vehicle that comes back through other streets has turned, even if it was not seen at the end', async () => {
  lead(there, [
    [0, 0],
    [6000, 0],
  ]);
  lead(back, [
    [6000, 0],
    [6000, 400],
    [0, 400],
    [0, 0],
  ]);
  await startAt(3000);
  await drive(there, 3000, 5500);
  await service.clock.advance(5 * 60_000);
  await drive(back, 1000, 1200);
  expect((await journeyNow()).targetZoneId).toBe(back.zoneId);
});

test('an update that removes a line ends its rides, returns the money, and tells everybody once', async () => {
  const options = { port: 0, seedPassword: 'clave', store: memoryStore().store };
  const first = await startService(options);
  const { world } = first;
  const unit = workingUnit(first);
  const wishes = sampleRide({ paymentMethod: 'KELTO_BALANCE' });
  const balances = ({ ledger }: Service['world']) =>
    ['vecindad-1', 'vecindad-2', 'pasajera'].map((who) => ledger.balance(`wallet/cuenta-${who}`));
  const before = balances(world);
  createRide(world, 'cuenta-vecindad-1', wishes);
  matchRide(world, createRide(world, 'cuenta-vecindad-2', wishes), unit);
  const aboard = createRide(world, 'cuenta-pasajera', wishes);
  matchRide(world, aboard, unit);
  boardPassenger(world, aboard);
  const daily = {
    scheduledAt: world.clock.now() + 80 * 60_000,
    preference: 'ANY',
    frequency: 'DAILY',
    occurrenceCount: 3,
    fallbackAllowed: true,
  } as const;
  const [me, driving] = ['cuenta-pasajera', 'cuenta-mixta'].map((id) => world.accounts.get(id)!);
  for (const reservation of book(world, me!, { id: 'cotizacion', wishes }, daily)) {
    acceptReservation(world, reservation, driving!, unit);
  }
  await first.stop();

  const { zoneId, trayecto } = there;
  there.zoneId = 'zona-nueva';
  trayecto.id = 'trayecto-nuevo';
  const startAgain = async () => {
    const running = await startService(options);
    const events: WorldEvent['type'][] = [];
    running.world.onEvent(({ type }) => events.push(type));
    const { call } = await signIn(running, 'pasajera');
    expect((await call('GET', '/client/tracking')).data.units).toEqual([]);
    const person = await signIn(running, 'mixta');
    await running.clock.advance(20_000);
    await person.call('GET', '/driver/me');
    await running.clock.advance(30_000);
    const { data } = await call('GET', '/client/notifications');
    const told = data.map(({ message }: { message: string }) => message).join();
    expect(told.match(/Cancelamos esta reserva y 3 más porque cambió el trayecto/g)).toHaveLength(
      1,
    );
    expect(balances(running.world)).toEqual([before[0], before[1], before[2]! - 75]);
    expect(running.world.openReservations()).toEqual([]);
    expect(running.world.units.get(unit.id)?.workday).toBeNull();
    const ended = await person.call('POST', `${UNIT}/stop`, {});
    expect(ended.status).toBe(200);
    await running.stop();
    return events.filter((type) => /^(ride-c.*ed|passenger-asks|reservations-.*)$/.test(type));
  };
  const events = await startAgain();
  expect(events.toSorted()).toEqual([
    'passenger-asks',
    'passenger-asks',
    'reservations-cancelled',
    'ride-cancelled',
    'ride-cancelled',
    'ride-changed',
    'ride-changed',
    'ride-changed',
    'ride-completed',
  ]);
  expect(await startAgain()).toEqual([]);
  there.zoneId = zoneId;
  trayecto.id = ROUTE;
});

test.each<[string, Parameters<typeof lead>[1], boolean]>([
  [
    'stays if its line has moved a little',
    [
      [400, 0],
      [400, 6000],
    ],
    true,
  ],
  [
    'ends if its line has moved to other streets',
    [
      [700, 0],
      [700, 6000],
    ],
    false,
  ],
  [
    'ends if its line no longer reaches the drop-off',
    [
      [0, 0],
      [0, 3000],
    ],
    false,
  ],
  [
    'ends if its line leads the other way',
    [
      [0, 6000],
      [0, 0],
    ],
    false,
  ],
])('after an update, a reservation %s', (_case, corners, stays) => {
  lead(there, [
    [0, 0],
    [0, 6000],
  ]);
  const [from, to] = [1000, 5000].map((meters) => ({
    ...pointAlong(there.line, meters),
    label: '',
  }));
  const wishes = plainRide(there, from!, to!);
  expect(leadsThere(wishes)).toBe(true);
  lead(there, corners);
  expect(leadsThere(wishes)).toBe(stays);
});
