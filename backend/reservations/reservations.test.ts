import { nearestOnLine, pointAlong } from '@/domain/geometry';
import { type Notification, promiseTag } from '@/domain/messages';
import type { ScheduledRide } from '@/domain/reservations';
import { clockTime, theTime, venezuelaClock } from '@/domain/venezuelaTime';
import { alongRoute, workingUnit } from '@/testing/workingUnit';

import { Clock } from '../clock';
import { openDemoRun } from '../demo/demoTown';
import { takeStep } from '../dev/rideLevers';
import { isAwaited } from '../journeys/guidance';
import { headFor, setJourney, startJourney } from '../journeys/journeys';
import { acceptRide, updateOffers } from '../journeys/offers';
import { countDemand } from '../journeys/workZones';
import { Phones } from '../push/phones';
import type { Ride, RideWishes } from '../rides/ride';
import {
  arriveAtPickup,
  boardPassenger,
  cancelRide,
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
import { DIRECTIONS } from '../town/trayectos';
import type { Unit } from '../units/unit';
import { pauseUnit, recordFix, resumeUnit, startUnit, stopUnit } from '../units/units';
import type { World } from '../world';
import { activateReservation } from './activation';
import { book, cancelOpen } from './booking';
import { acceptReservation } from './commitment';

const MINUTE = 60_000;
const line = DIRECTIONS[0]?.line ?? [];
const [from, to] = [pointAlong(line, 2500), pointAlong(line, 5000)];

let service: Service;
let passenger: Person;
let driver: Person;
beforeAll(async () => {
  service = await startService({ port: 0, devLevers: true, accessTokenSeconds: 30 * 86_400 });
  passenger = await signIn(service, 'pasajera');
  driver = await signIn(service, 'mixta');
});
beforeEach(async () => {
  await simulate({ drivers: false, passengers: false, vehicles: 18 });
  service.reset();
  service.world.reservations.clear();
  service.world.ledger.move('regalo', 'kelto', 'wallet/cuenta-pasajera', 5000);
});
afterAll(() => service.stop());

const simulate = (body: object) =>
  fetch(`${service.url}/dev/simulation`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });

const placesFor = (scheduledAt: string) => ({
  originLat: from.lat,
  originLng: from.lng,
  originLabel: 'Casa',
  destinationLat: to.lat,
  destinationLng: to.lng,
  destinationLabel: 'Trabajo',
  partySize: 1,
  scheduledAt,
});

/** Books a ride this many minutes from now, and returns the answer. */
async function reserve(minutes: number, changes: object = {}, who = passenger) {
  const scheduledAt = new Date(service.clock.now() + minutes * MINUTE).toISOString();
  const { data: quote } = await preview(placesFor(scheduledAt), who);
  const body = {
    quoteId: quote.quoteId,
    scheduledAt,
    preference: 'ANY',
    frequency: 'ONCE',
    occurrenceCount: 1,
    fallbackAllowed: false,
    paymentMethod: 'KELTO_BALANCE',
    ...changes,
  };
  const book = () => who.call('POST', '/client/scheduled-rides', body);
  const answer = await book();
  await book(); // as if its answer had been lost
  return answer;
}
const preview = (body: object, who = passenger) =>
  who.call('POST', '/client/scheduled-rides/preview', body);
const mine = async () => (await passenger.call('GET', '/client/scheduled-rides')).data;
const agenda = async (who = driver) =>
  (await who.call('GET', '/driver/scheduled-rides')).data.items;
const act = (who: Person, path: string, body?: object) => who.call('POST', path, body);

const ACCEPT = { unitId: 'unidad-mixta' };
/** The passenger wants this driver. */
const CHOSEN = { preference: 'DRIVER', driverId: 'cuenta-mixta' };

test('a simulated driver takes a reservation, comes from anywhere, and completes the ride', async () => {
  await simulate({ drivers: true, vehicles: 1 });
  await reserve(62);
  await service.clock.advance(25_000);
  const [reservation] = await mine();
  expect(reservation).toMatchObject({ status: 'ACCEPTED', canConfirm: false, canActivate: false });
  expect(reservation.driver.name).toBeTruthy();

  await service.clock.advance(3 * MINUTE);
  const path = `/client/scheduled-rides/${reservation.id}`;
  expect((await act(passenger, `${path}/activate`)).status).toBe(409);
  expect((await act(passenger, `${path}/confirm`)).status).toBe(200);
  expect((await mine())[0]).toMatchObject({
    canConfirm: false,
    passengerConfirmedAt: expect.any(String),
    driverConfirmedAt: expect.any(String),
  });

  await service.clock.advance(45 * MINUTE);
  expect((await act(passenger, `${path}/activate`)).status).toBe(200);
  const { data: ride } = await passenger.call('GET', '/client/ride-requests/active');
  expect(ride).toMatchObject({ status: 'SEARCHING', paymentStatus: 'HELD' });
  await service.clock.advance(10_000);
  expect((await mine())[0].status).toBe('MATCHED');
  await service.clock.advance(25 * MINUTE);
  expect((await mine())[0]).toMatchObject({ status: 'COMPLETED', unit: reservation.unit });
});

test('a full vehicle still comes for its reserved passenger, and takes nobody beyond its seats', async () => {
  await simulate({ drivers: true, vehicles: 1 });
  await reserve(20, { partySize: 2 });
  await service.clock.advance(25_000);
  const [reservation] = await mine();
  const [vehicle] = [...service.world.vehicles.values()];
  if (!vehicle) throw new Error('The town is empty');
  await service.clock.advance(10 * MINUTE);
  vehicle.seatsTaken = vehicle.unit.capacity;
  await act(passenger, `/client/scheduled-rides/${reservation.id}/activate`);
  await service.clock.advance(10_000);
  const { data: ride } = await passenger.call('GET', '/client/ride-requests/active');
  expect(ride.status).toBe('MATCHED');
  expect(ride.matchedJourney.seatsAvailable).toBe(0);
});

test('a reserved private ride begins once the vehicle has no other passengers', async () => {
  const { world, clock } = service;
  await simulate({ drivers: true, vehicles: 1 });
  await reserve(20);
  await clock.advance(25_000);
  const [reservation] = world.openReservations();
  const [vehicle] = [...world.vehicles.values()];
  if (!reservation || !vehicle) throw new Error('Nobody took it');
  world.reservations.update(reservation, { wishes: { ...reservation.wishes, exclusive: true } });
  await clock.advance(10 * MINUTE);
  const stranger = createRide(world, 'cuenta-sinfoto', sampleRide());
  matchRide(world, stranger, vehicle.unit);
  await act(passenger, `/client/scheduled-rides/${reservation.id}/activate`);
  const ride = world.rides.get(reservation.rideId);
  await clock.advance(10_000);
  expect(ride?.status).toBe('SEARCHING');
  cancelRide(world, stranger, '');
  await clock.advance(2000);
  expect(ride?.status).toBe('MATCHED');
});

test('other drivers can take a reservation only after the one who accepted it has released it', async () => {
  const other = await signIn(service, 'conductor');
  await passenger.call('POST', '/client/favorite-drivers/cuenta-mixta');
  await reserve(40, { preference: 'FAVORITES', fallbackAllowed: true });
  expect(await agenda(other)).toEqual([]);
  const [offer] = await agenda();
  expect(offer).toMatchObject({ mine: false, status: 'PENDING', durationMinutes: 5 });
  expect(JSON.stringify(offer)).not.toMatch(new RegExp(`${from.lat}|Casa|Trabajo`));

  const path = `/driver/scheduled-rides/${offer.id}`;
  expect((await act(driver, `${path}/accept`, { unitId: 'unidad-mixta' })).status).toBe(200);
  expect((await act(driver, `${path}/accept`, { unitId: 'unidad-mixta' })).status).toBe(200);
  const unit = { unitId: 'unidad-conductor-1' };
  expect((await act(other, `${path}/accept`, unit)).status).toBe(409);
  expect((await act(driver, `${path}/confirm`)).status).toBe(200);
  // The passenger walks to the meeting point, so only that is the driver's business.
  expect((await agenda())[0].originLabel).toBe(offer.originLabel);
  expect((await agenda())[0].finance).toEqual({ state: 'PROJECTED', projectedNetUsdCents: 60 });

  // There are new terms, which the driver hasn't accepted.
  const { accounts } = service.world;
  accounts.update(accounts.get('cuenta-mixta')!, { accepted: {} });
  expect((await act(driver, `${path}/confirm`)).status).toBe(428);
  await driver.call('DELETE', path);
  expect((await driver.call('DELETE', path)).status).toBe(200);
  expect((await mine())[0]).toMatchObject({ status: 'PENDING', driverConfirmedAt: null });
  expect((await act(other, `${path}/accept`, unit)).status).toBe(200);

  await service.clock.advance(30 * MINUTE);
  await act(other, `${path}/confirm`);
  const activate = `/client/scheduled-rides/${offer.id}/activate`;
  expect((await act(passenger, activate)).status).toBe(200); // the driver is away, so any may come
  await service.clock.advance(19 * MINUTE);
  expect((await mine())[0].status).toBe('SEARCHING');
  await service.clock.advance(2 * MINUTE);
  expect((await mine())[0].status).toBe('ACCEPTED'); // the search has expired
  expect((await act(passenger, activate)).status).toBe(200);
});

test('a released ride is still only offered to favourite drivers, and frees the driver’s time', async () => {
  const other = await signIn(service, 'conductor');
  await passenger.call('POST', '/client/favorite-drivers/cuenta-mixta');
  await reserve(60, { preference: 'FAVORITES' });
  const take = async () => {
    const offer = (await agenda()).find(({ status }: { status: string }) => status === 'PENDING');
    const path = `/driver/scheduled-rides/${offer.id}`;
    expect((await act(driver, `${path}/accept`, { unitId: 'unidad-mixta' })).status).toBe(200);
    return offer.id;
  };
  await driver.call('DELETE', `/driver/scheduled-rides/${await take()}`);
  expect(await agenda(other)).toEqual([]);

  await passenger.call('DELETE', `/client/scheduled-rides/${await take()}`);
  await reserve(60);
  await take();
});

/** Another passenger reserves a ride with any driver. */
function reserveFor(account: string, scheduledAt: number, wishes: Partial<RideWishes> = {}) {
  const { world } = service;
  const quote = { id: `cotizacion-${account}`, wishes: sampleRide(wishes) };
  const [reservation] = book(world, world.accounts.get(account)!, quote, {
    scheduledAt,
    preference: 'ANY',
    frequency: 'ONCE',
    occurrenceCount: 1,
    fallbackAllowed: false,
  });
  return reservation!;
}

test.each<[string, number, Partial<RideWishes>, number | string]>([
  ['five minutes later can share it', 5, {}, 200],
  ['six minutes later can’t share it', 6, {}, 'otro viaje programado'],
  ['in the other direction can’t share it', 0, { direction: 'VUELTA' }, 'otro viaje programado'],
  ['who wants a private ride can’t share it', 0, { exclusive: true }, 'otro viaje programado'],
  ['with too many companions can’t share it', 0, { partySize: 4 }, 'puestos suficientes'],
])('the vehicle of a reserved ride: a passenger %s', async (_, minutes, wishes, outcome) => {
  const { world, clock } = service;
  await reserve(60);
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const { scheduledAt } = world.reservations.get(id)!;
  const other = reserveFor('cuenta-sinfoto', scheduledAt + minutes * MINUTE, wishes);
  const offers = (await agenda()).filter(({ mine: isMine }: { mine: boolean }) => !isMine);
  expect(offers).toHaveLength(outcome === 200 ? 1 : 0);
  const accepted = await act(driver, `/driver/scheduled-rides/${other.id}/accept`, ACCEPT);
  if (outcome !== 200) {
    const message = expect.stringContaining(String(outcome));
    return expect(accepted).toMatchObject({ status: 409, message });
  }
  expect(accepted.status).toBe(200);

  // Both begin their ride, and the driver takes both.
  world.ledger.move('regalo-2', 'kelto', 'wallet/cuenta-sinfoto', 5000);
  await clock.advance(50 * MINUTE);
  const unit = workingUnit(service);
  await act(passenger, `/client/scheduled-rides/${id}/activate`);
  const rideOf = (each: string) => world.rides.get(world.reservations.get(each)!.rideId)!;
  const told: object[] = [];
  world.onEvent((event) => {
    if (event.type === 'reservation-news' && /ya va en camino/.test(event.message))
      told.push(event);
  });
  acceptRide(world, unit, rideOf(id));
  expect(told).toEqual([expect.objectContaining({ reservation: other })]);
  activateReservation(world, other);
  acceptRide(world, unit, rideOf(other.id));
  expect([id, other.id].map((each) => rideOf(each).status)).toEqual(['MATCHED', 'MATCHED']);
});

test('a driver whose reserved passenger cancels is reminded of the one who rides together', async () => {
  const { world } = service;
  const unit = world.units.get('unidad-mixta')!;
  await reserve(60);
  const [{ id }] = await agenda();
  const first = world.reservations.get(id)!;
  const second = reserveFor('cuenta-sinfoto', first.scheduledAt);
  for (const each of [first, second]) {
    acceptReservation(world, each, world.accounts.get('cuenta-mixta')!, unit);
  }
  const cancel = () => passenger.call('DELETE', `/client/scheduled-rides/${id}`);
  expect(await toldOf(cancel)).toEqual([
    expect.stringMatching(/Otro pasajero te espera a esa hora/),
  ]);
});

test('the minutes of a reserved ride include the way from one door to the other', async () => {
  await reserve(120);
  const [{ id, durationMinutes }] = await agenda();
  const { reservations } = service.world;
  const reservation = reservations.get(id)!;
  const door = { ...from, lng: from.lng + 0.005, label: 'Casa' };
  const minutesWith = async (changes: Partial<typeof reservation.wishes>) => {
    reservations.update(reservation, { wishes: { ...reservation.wishes, ...changes } });
    return (await agenda())[0].durationMinutes;
  };
  const fetched = await minutesWith({ meetingPoint: door });
  expect(fetched).toBeGreaterThan(durationMinutes);
  const destination = { ...to, lng: to.lng + 0.005, label: 'Trabajo' };
  const brought = await minutesWith({ arrivalMode: 'DIRECT_DESTINATION', destination });
  expect(brought).toBeGreaterThan(fetched);
});

test('a driver who keeps accepting and releasing rides sees the addresses only when it is time', async () => {
  await reserve(120);
  const [{ id }] = await agenda();
  const { reservations } = service.world;
  const { wishes } = reservations.get(id)!;
  // The driver comes to the door.
  const toDoor = { pickupMode: 'AUTO_DETOUR', meetingPoint: wishes.origin } as const;
  reservations.update(reservations.get(id)!, { wishes: { ...wishes, ...toDoor } });
  const take = async () => {
    await act(driver, `/driver/scheduled-rides/${id}/accept`, { unitId: 'unidad-mixta' });
    return (await agenda())[0].originLabel;
  };
  for (const _ of 'abc') {
    expect(await take()).toBe('Casa');
    await driver.call('DELETE', `/driver/scheduled-rides/${id}`);
  }
  expect(await take()).not.toBe('Casa');
  await service.clock.advance(61 * MINUTE);
  expect((await agenda())[0].originLabel).toBe('Casa');
});

test('a driver reads where their reserved passenger lives only until the ride is over', async () => {
  const { world } = service;
  const unit = world.units.get('unidad-mixta')!;
  await driver.call('POST', '/driver/units/unidad-mixta/start', {
    routeId: 'trayecto-t-01',
    ...line[0],
  });
  const path = '/driver/units/unidad-mixta/kelto-journey';
  await driver.call('POST', path, { targetZoneId: DIRECTIONS[0]?.zoneId });
  await reserve(10, CHOSEN);
  const [{ id }] = await agenda();
  const reservation = world.reservations.get(id)!;
  const { wishes } = reservation;
  const home = { ...wishes.meetingPoint, label: 'Casa azul, portón negro' };
  world.reservations.update(reservation, { wishes: { ...wishes, meetingPoint: home } });
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);

  const isShown = async (calls: string[]) => {
    const answers = await Promise.all(calls.map((call) => driver.call('GET', call)));
    return answers.map(({ status, data }) => [status, JSON.stringify(data).includes(home.label)]);
  };
  const pages = ['/driver/scheduled-rides', path];
  // The passenger begins the ride late.
  await service.clock.advance(15 * MINUTE);
  expect((await isShown(pages))[0]).toEqual([200, true]);
  await act(passenger, `/client/scheduled-rides/${id}/activate`);
  const ride = world.rides.get(reservation.rideId)!;
  acceptRide(world, unit, ride);
  for (const step of [arriveAtPickup, boardPassenger]) {
    await service.clock.advance(MINUTE);
    expect(await isShown(pages)).toEqual(pages.map(() => [200, true]));
    step(world, ride);
  }
  completeRide(world, ride);
  const later = [...pages, '/driver/ratings/pending', '/driver/finance', '/driver/activity'];
  expect(await isShown(later)).toEqual(later.map(() => [200, false]));
});

test.each([
  ['goes on with other drivers, if the passenger accepts them', true, null],
  ['still waits for its driver, if the passenger accepts nobody else', false, 'unidad-mixta'],
])(
  'if the driver marks the vehicle as full, the search for a reserved ride %s',
  async (_, fallbackAllowed, aimedUnitId) => {
    const { world } = service;
    const unit = '/driver/units/unidad-mixta';
    await driver.call('POST', `${unit}/start`, { routeId: 'trayecto-t-01', ...line[0] });
    await driver.call('POST', `${unit}/kelto-journey`, { targetZoneId: DIRECTIONS[0]?.zoneId });
    await reserve(10, { ...CHOSEN, fallbackAllowed });
    const [{ id }] = await agenda();
    await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
    await act(passenger, `/client/scheduled-rides/${id}/activate`);
    const ride = world.rides.get(world.reservations.get(id)?.rideId);
    expect(ride).toMatchObject({ status: 'SEARCHING', aimedUnitId: 'unidad-mixta' });
    await driver.call('PATCH', `${unit}/kelto-journey/capacity`, { manualFull: true });
    expect(ride).toMatchObject({ status: 'SEARCHING', aimedUnitId });
  },
);

const wayBack = DIRECTIONS[1]!.zoneId;

test.each<[string, (unit: Unit) => unknown, string]>([
  ['drives the other way', (unit) => headFor(service.world, unit, wayBack), 'en el otro sentido'],
  ['has driven past', (unit) => recordFix(service.world, unit, alongRoute(4000)), 'ya pasó'],
  ['works elsewhere', (unit) => startElsewhere(unit), 'en otro trayecto'],
])('if the driver %s, a passenger who accepts others gets another one', async (_, hinder, why) => {
  const { world } = service;
  await reserve(10, { ...CHOSEN, fallbackAllowed: true });
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const unit = workingUnit(service);
  await service.clock.advance(5000);
  hinder(unit);
  expect((await act(passenger, `/client/scheduled-rides/${id}/activate`)).status).toBe(200);
  const { rideId } = world.reservations.get(id)!;
  expect(world.rides.get(rideId)).toMatchObject({ aimedUnitId: null });
  const { data: notices } = await passenger.call('GET', '/client/notifications');
  expect(notices[0].message).toMatch(new RegExp(`${why}.*Buscamos otro\\.$`));
});

/** Fills the unit with passengers who get off this far along the trayecto. */
function fill(unit: Unit, meters: number): void {
  const { world } = service;
  const ride = createRide(
    world,
    'cuenta-sinfoto',
    sampleRide({ partySize: unit.capacity, corridorDropoff: pointAlong(line, meters) }),
  );
  matchRide(world, ride, unit, world.journeysOfUnit(unit.id)[0]!.id);
  boardPassenger(world, ride);
}

test.each<[string, (unit: Unit) => unknown, string | null]>([
  ['drives the other way, and is awaited', (unit) => headFor(service.world, unit, wayBack), null],
  [
    'has driven past, and is awaited',
    (unit) => recordFix(service.world, unit, alongRoute(4000)),
    null,
  ],
  [
    'has driven past with a full vehicle, and is awaited',
    (unit) => {
      markFull(unit);
      recordFix(service.world, unit, alongRoute(4000));
    },
    null,
  ],
  ['has free seats once they arrive, and is awaited', (unit) => fill(unit, 2400), null],
  ['has no free seats when they arrive', (unit) => fill(unit, 2700), 'no tiene puestos'],
  ['has marked the vehicle as full', (unit) => markFull(unit), 'no tiene puestos'],
  ['works elsewhere', (unit) => startElsewhere(unit), 'en otro trayecto'],
])('the only driver whom a reserved passenger accepts %s', async (_, hinder, refusal) => {
  const { world, clock } = service;
  await reserve(10, CHOSEN);
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const unit = workingUnit(service);
  await clock.advance(5000);
  hinder(unit);
  const activate = () => act(passenger, `/client/scheduled-rides/${id}/activate`);
  if (refusal) {
    const message = expect.stringContaining(refusal);
    return expect(await activate()).toMatchObject({ status: 409, message });
  }
  expect((await activate()).status).toBe(200);
  const ride = world.rides.get(world.reservations.get(id)!.rideId)!;
  const { data: notices } = await passenger.call('GET', '/client/notifications');
  expect(notices[0].message).toMatch(
    /Tu conductor .* Lo esperamos hasta las? \d\d:\d\d [ap]\.\sm\. Si no/,
  );
  markFull(unit);
  expect(countDemand(world, DIRECTIONS[0]!).requestCount).toBe(0); // nobody else may take it
  await clock.advance(19 * MINUTE);
  expect(ride).toMatchObject({ status: 'SEARCHING', aimedUnitId: unit.id });
  await clock.advance(MINUTE);
  expect(ride.status).toBe('EXPIRED');
  // From now on, the passenger is told at once that their driver can't come.
  setJourney(world, unit, { manualFull: false });
  recordFix(world, unit, alongRoute(4000));
  const message = expect.stringMatching(/^Tu conductor (va ahora|ya pasó|no tiene puestos)/);
  expect(await activate()).toMatchObject({ status: 409, message });
});

const markFull = (unit: Unit) => setJourney(service.world, unit, { manualFull: true });

/** A reserved ride with any driver, who has accepted it, and another driver on the same way. */
async function rideWithAnybody(hinder: (unit: Unit) => unknown) {
  const { world } = service;
  await reserve(14);
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const unit = workingUnit(service);
  const other = world.units.get('unidad-conductor-1')!;
  startUnit(world, other, 'trayecto-t-01', alongRoute(500));
  startJourney(world, other, { zoneId: DIRECTIONS[0]!.zoneId });
  hinder(unit);
  expect((await act(passenger, `/client/scheduled-rides/${id}/activate`)).status).toBe(200);
  const ride = world.rides.get(world.reservations.get(id)?.rideId)!;
  const asked = () =>
    [unit, other].filter((each) => updateOffers(world, each).includes(ride)).map((each) => each.id);
  return { ride, unit, other, asked };
}

test('a passenger who reserved with any driver waits for theirs, and later for anybody', async () => {
  const { world, clock } = service;
  const pushed = jest.spyOn(Phones.prototype, 'push');
  const { ride, unit, other, asked } = await rideWithAnybody((each) =>
    headFor(world, each, wayBack),
  );
  const told = pushed.mock.calls.flatMap(([who, , { body }]) =>
    who === 'cuenta-mixta' ? body : [],
  );
  pushed.mockRestore();
  expect(told).toEqual([expect.stringMatching(/ya pidió su viaje, pero vas ahora en el otro/)]);
  const needed = () => countDemand(world, DIRECTIONS[0]!).requestCount;
  await clock.advance(8 * MINUTE);
  expect(asked()).toEqual([]);
  expect(needed()).toBe(0); // no other driver is sent there
  headFor(world, unit, DIRECTIONS[0]!.zoneId);
  expect(asked()).toEqual([unit.id]);
  headFor(world, unit, wayBack);
  await clock.advance(MINUTE);
  recordFix(world, unit, alongRoute(4000));
  recordFix(world, other, alongRoute(600));
  await clock.advance(2000);
  expect(asked()).toEqual([other.id]);
  expect(needed()).toBe(1);
  await clock.advance(14 * MINUTE);
  expect(ride.status).toBe('SEARCHING');
  await clock.advance(MINUTE);
  expect(ride.status).toBe('EXPIRED');
});

test.each<[string, (unit: Unit) => unknown, string]>([
  ['is offline', (unit) => stopUnit(service.world, unit), 'todavía no está conectado'],
  ['refuses', () => undefined, 'no podrá llevarte'],
])('if the driver %s, others are asked shortly before the time', async (_, hinder, why) => {
  const { world, clock } = service;
  const { ride, unit, other, asked } = await rideWithAnybody(hinder);
  if (unit.workday) {
    await act(driver, `/driver/units/${unit.id}/kelto-candidates/${ride.id}/reject`);
  }
  const { data: notices } = await passenger.call('GET', '/client/notifications');
  const time = theTime(clockTime(venezuelaClock(ride.agreedAt! - 5 * MINUTE)));
  expect(notices[0].message).toContain(`${why}. Buscamos otro desde ${time}`);
  await clock.advance(8 * MINUTE);
  recordFix(world, other, alongRoute(550));
  expect(asked()).toEqual([]);
  await clock.advance(2 * MINUTE);
  recordFix(world, other, alongRoute(600));
  expect(asked()).toEqual([other.id]);
});

test.each([
  ['alone', false],
  ['and later others, too', true],
])('a driver who waits a little past the meeting point is asked, %s', async (_, others) => {
  const { world, clock } = service;
  await reserve(10, { fallbackAllowed: others });
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const unit = workingUnit(service);
  const waitAt = async (meters: number) => {
    await clock.advance(5000);
    recordFix(world, unit, alongRoute(meters));
  };
  await waitAt(2600);
  expect(await act(passenger, `/client/scheduled-rides/${id}/activate`)).toMatchObject({
    status: 200,
  });
  const ride = world.rides.get(world.reservations.get(id)?.rideId)!;
  expect(ride.aimedUnitId).toBe(unit.id);
  await clock.advance(others ? 100_000 : 1000);
  await waitAt(2601);
  const accept = `/driver/units/${unit.id}/kelto-candidates/${ride.id}/accept`;
  expect((await act(driver, accept)).status).toBe(200);
});

const startElsewhere = (unit: Unit) => {
  stopUnit(service.world, unit);
  startUnit(service.world, unit, 'trayecto-t-02', from);
};

test('a chosen driver is asked, reminded, and told once why their passenger can’t begin the ride', async () => {
  const pushed = jest.spyOn(Phones.prototype, 'push');
  await reserve(120, { ...CHOSEN, frequency: 'DAILY', occurrenceCount: 2 });
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  await service.clock.advance(61 * MINUTE);
  await service.clock.advance(46 * MINUTE);
  for (const _ of 'abc') {
    expect((await act(passenger, `/client/scheduled-rides/${id}/activate`)).status).toBe(409);
  }
  const told = pushed.mock.calls.filter(([who]) => who === 'cuenta-mixta');
  pushed.mockRestore();
  expect(told.map(([, , { body }]) => body)).toEqual([
    expect.stringMatching(/^Quiere viajar contigo 2 veces, la primera el .* Responde a cada viaje/),
    expect.stringContaining('Recoges a tu pasajero el'),
    expect.stringContaining('conéctate a tiempo'),
    expect.stringContaining('todavía no estás conectado'),
  ]);
  // Each one replaces the one before.
  expect(new Set(told.map(([, , { tag }]) => tag))).toEqual(
    new Set([promiseTag('cuenta-mixta', id)]),
  );
});

test('a reserved ride goes to the unit that its driver is working with', async () => {
  const { world } = service;
  const owner = await signIn(service, 'conductor');
  await reserve(10, { ...CHOSEN, driverId: 'cuenta-conductor' });
  const [{ id }] = await agenda(owner);
  const accept = { unitId: 'unidad-conductor-1' };
  await act(owner, `/driver/scheduled-rides/${id}/accept`, accept);
  const unit = world.units.get('unidad-conductor-2')!;
  startUnit(world, unit, 'trayecto-t-01', alongRoute(500));
  startJourney(world, unit, { zoneId: DIRECTIONS[0]!.zoneId });
  const activate = () => act(passenger, `/client/scheduled-rides/${id}/activate`);
  pauseUnit(world, unit);
  expect((await activate()).message).toMatch(/^Tu conductor está en una pausa\./);
  resumeUnit(world, unit);
  const reservation = world.reservations.get(id)!;
  const { wishes } = reservation;
  world.reservations.update(reservation, { wishes: { ...wishes, partySize: 9 } });
  expect((await activate()).message).toMatch(/^Tu conductor no tiene puestos libres ahora\./);
  world.reservations.update(reservation, { wishes });
  expect((await activate()).status).toBe(200);
  const [ride] = world.liveRidesOfPassenger('cuenta-pasajera');
  expect(ride).toMatchObject({ aimedUnitId: unit.id });
  expect((await mine())[0].unit.plate).toBe(unit.plate);
});

test('a passenger can’t be marked absent from a reserved ride before its time', async () => {
  const { world, clock } = service;
  await reserve(12);
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const unit = workingUnit(service);
  await act(passenger, `/client/scheduled-rides/${id}/activate`);
  const reservation = world.reservations.get(id)!;
  const ride = world.rides.get(reservation.rideId)!;
  matchRide(world, ride, unit, world.journeysOfUnit(unit.id)[0]!.id);
  arriveAtPickup(world, ride);
  const end = new Date(reservation.scheduledAt + 2 * MINUTE).toISOString();
  const { data: awaited } = await passenger.call('GET', '/client/ride-requests/active');
  expect(awaited.pickupWaitExpiresAt).toBe(end);
  const path = '/driver/units/unidad-mixta';
  const { data: journey } = await driver.call('GET', `${path}/kelto-journey`);
  const [pickup] = journey.stops;
  expect(pickup).toMatchObject({ waitEndsAt: end });

  const miss = () =>
    act(driver, `${path}/kelto-stops/${pickup.id}/no-show`, { driverDidNotPickup: false });
  await clock.advance(13 * MINUTE);
  expect(await miss()).toMatchObject({
    status: 409,
    message: expect.stringContaining('la hora acordada'),
  });
  recordFix(world, unit, alongRoute(600));
  await clock.advance(MINUTE);
  expect((await miss()).status).toBe(200);
});

test.each([
  ['has come', arriveAtPickup, { missedBy: null, status: 'ACCEPTED', nextAim: 'unidad-mixta' }],
  [
    'gives up on the way',
    () => undefined,
    { missedBy: 'DRIVER', status: 'PENDING', nextAim: null },
  ],
])(
  'a driver who %s long before the agreed time may leave, and the ride can begin again',
  async (_, come, { missedBy, status, nextAim }) => {
    const { world } = service;
    await reserve(14, { fallbackAllowed: true });
    const [{ id }] = await agenda();
    await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
    const unit = workingUnit(service);
    const activate = () => act(passenger, `/client/scheduled-rides/${id}/activate`);
    await activate();
    const reservation = world.reservations.get(id)!;
    const ride = world.rides.get(reservation.rideId)!;
    matchRide(world, ride, unit, world.journeysOfUnit(unit.id)[0]!.id);
    come(world, ride);
    const path = '/driver/units/unidad-mixta';
    const { data: journey } = await driver.call('GET', `${path}/kelto-journey`);
    const left = await act(driver, `${path}/kelto-stops/${journey.stops[0].id}/no-show`, {
      driverDidNotPickup: true,
    });
    expect(left.status).toBe(200);
    expect(ride).toMatchObject({ status: 'CANCELLED', missedBy });
    expect((await mine())[0]).toMatchObject({ status, canActivate: true });
    expect(await agenda()).toHaveLength(missedBy ? 0 : 1);
    expect((await activate()).status).toBe(200);
    expect(world.rides.get(reservation.rideId)).toMatchObject({ aimedUnitId: nextAim });
  },
);

test('the chosen driver is asked before others, but no longer once they have refused', async () => {
  const { world, clock } = service;
  await reserve(10, { ...CHOSEN, fallbackAllowed: true });
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const unit = workingUnit(service);
  const aim = () => world.rides.get(world.reservations.get(id)?.rideId)?.aimedUnitId;
  const activate = () => act(passenger, `/client/scheduled-rides/${id}/activate`);
  await activate();
  await clock.advance(70_000);
  expect(aim()).toBe('unidad-mixta');
  await clock.advance(10_000);
  expect(aim()).toBeNull();

  await clock.advance(19 * MINUTE);
  recordFix(world, unit, alongRoute(501));
  const { data: notices } = await passenger.call('GET', '/client/notifications');
  expect(notices[0]).toMatchObject({
    message: expect.stringContaining('Tu reserva sigue en pie'),
    actionPath: expect.stringMatching(`=${id}$`),
  });
  await activate();
  expect(aim()).toBe('unidad-mixta');
  const { rideId } = world.reservations.get(id)!;
  await act(driver, `/driver/units/unidad-mixta/kelto-candidates/${rideId}/reject`);
  expect(aim()).toBeNull();
  await clock.advance(160_000);
  const [refused] = await mine();
  expect(refused).toMatchObject({ status: 'PENDING', canActivate: true });
  expect(refused).not.toHaveProperty('driver');
  const pushed = jest.spyOn(Phones.prototype, 'push');
  await activate();
  expect(aim()).toBeNull();
  await clock.advance(10_000);
  const titles = pushed.mock.calls.flatMap(([who, , { title }]) =>
    who === 'cuenta-mixta' ? title : [],
  );
  pushed.mockRestore();
  // To this driver it is a request like any other.
  expect(titles).toEqual(['Nueva solicitud']);
});

test('a driver who waits at a stop is notified of their reserved passenger, who stays theirs', async () => {
  const { world, clock } = service;
  await reserve(10, { ...CHOSEN, fallbackAllowed: true });
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const unit = workingUnit(service);
  const place = { ...alongRoute(500), label: 'Parada' };
  const other = createRide(world, 'cuenta-sinfoto', sampleRide({ meetingPoint: place }));
  matchRide(world, other, unit);
  arriveAtPickup(world, other);
  const pushed = jest.spyOn(Phones.prototype, 'push');
  await act(passenger, `/client/scheduled-rides/${id}/activate`);
  const told = () =>
    pushed.mock.calls.flatMap(([who, , message]) => (who === 'cuenta-mixta' ? message : []));
  await clock.advance(5000);
  expect(told()).toHaveLength(1);
  boardPassenger(world, other);
  await clock.advance(5000);
  // Only now can the driver see the request.
  expect(told()).toHaveLength(2);
  // They answer so late that others are asked, too.
  await clock.advance(75_000);
  const requestId = world.reservations.get(id)!.rideId;
  const data = { type: 'JOURNEY_UPDATED', unitId: unit.id, requestId, targetMode: 'DRIVER' };
  expect(told()).toMatchObject([{ data }, { data }, { data }]);
  pushed.mockRestore();
  const offers = '/driver/units/unidad-mixta/kelto-journey/candidates';
  expect((await driver.call('GET', offers)).data).toMatchObject([{ requestId }]);
});

/** Two passengers who reserved the same time with the same driver. */
async function companions(minutes: number, wishes: Partial<RideWishes> = {}) {
  const { world } = service;
  await reserve(minutes, CHOSEN);
  const [{ id }] = await agenda();
  const first = world.reservations.get(id)!;
  const second = reserveFor('cuenta-sinfoto', first.scheduledAt, wishes);
  const [taker, unit] = [world.accounts.get('cuenta-mixta')!, world.units.get('unidad-mixta')!];
  for (const each of [first, second]) acceptReservation(world, each, taker, unit);
  world.ledger.move(`regalo-${second.id}`, 'kelto', 'wallet/cuenta-sinfoto', 5000);
  return { first, second, unit };
}

/** From now on, notes what the passenger is told of a reservation, and its driver of the passenger. */
function newsOf(reservation: { id: string }): string[] {
  const told: string[] = [];
  service.world.onEvent((event) => {
    if (!('reservation' in event) || event.reservation.id !== reservation.id) return;
    told.push(event.type === 'reservation-news' ? event.message : event.type);
  });
  return told;
}

test.each<[string, (unit: Unit, early: Ride) => unknown, string, string[]]>([
  ['still waits for another one', () => undefined, 'todavía está en una parada', []],
  [
    'doesn’t answer',
    (unit, early) => {
      boardPassenger(service.world, early);
      recordFix(service.world, unit, alongRoute(501));
    },
    'todavía no ha respondido',
    ['promise-unanswered'],
  ],
  ['has filled up', (unit) => markFull(unit), 'no tiene puestos libres', ['promise-missed']],
])('a search lasts while its only driver %s', async (_, hinder, why, reminders) => {
  const { world, clock } = service;
  const place = { ...alongRoute(500), label: 'Parada' };
  const { first, second } = await companions(14, { meetingPoint: place });
  const unit = workingUnit(service);
  activateReservation(world, second);
  const early = world.rides.get(second.rideId)!;
  acceptRide(world, unit, early);
  arriveAtPickup(world, early);

  await act(passenger, `/client/scheduled-rides/${first.id}/activate`);
  const told = newsOf(first);
  await clock.advance(5000);
  hinder(unit, early);
  await clock.advance(69_000);
  expect(told).toEqual([]);
  await clock.advance(2000);
  const message = new RegExp(`${why}.* Lo esperamos hasta las? \\d\\d:\\d\\d`);
  expect(told).toEqual([expect.stringMatching(message), ...reminders]);
  await clock.advance(14 * MINUTE);
  setJourney(world, unit, { manualFull: false });
  boardPassenger(world, early);
  recordFix(world, unit, alongRoute(502));
  expect(updateOffers(world, unit)).toEqual([world.rides.get(first.rideId)]);
});

test('a search lasts while its only driver waits for somebody who reserved nothing', async () => {
  const { world, clock } = service;
  await reserve(10, CHOSEN);
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const unit = workingUnit(service);
  const place = { ...alongRoute(500), label: 'Parada' };
  const other = createRide(world, 'cuenta-sinfoto', sampleRide({ meetingPoint: place }));
  matchRide(world, other, unit);
  arriveAtPickup(world, other);
  await act(passenger, `/client/scheduled-rides/${id}/activate`);
  const ride = world.rides.get(world.reservations.get(id)!.rideId)!;
  await clock.advance(3 * MINUTE);
  boardPassenger(world, other);
  recordFix(world, unit, alongRoute(501));
  expect(updateOffers(world, unit)).toEqual([ride]);
});

test.each<[string, (unit: Unit) => unknown, string]>([
  ['takes a short break', () => undefined, 'SEARCHING'],
  ['ends the day during a break', (unit) => stopUnit(service.world, unit), 'EXPIRED'],
])('a search for the only driver, who %s', async (_, hinder, status) => {
  const { world, clock } = service;
  await reserve(10, CHOSEN);
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const unit = workingUnit(service);
  headFor(world, unit, wayBack);
  await act(passenger, `/client/scheduled-rides/${id}/activate`);
  const ride = world.rides.get(world.reservations.get(id)!.rideId)!;
  await clock.advance(8 * MINUTE);
  pauseUnit(world, unit);
  await clock.advance(3 * MINUTE);
  const told = newsOf({ id });
  hinder(unit);
  expect(ride.status).toBe(status);
  if (!unit.workday) {
    expect(told.at(-1)).toMatch(/no está conectado\. Te avisamos cuando pueda llevarte/);
    return;
  }
  resumeUnit(world, unit);
  headFor(world, unit, DIRECTIONS[0]!.zoneId);
  recordFix(world, unit, alongRoute(1500));
  expect(updateOffers(world, unit)).toEqual([ride]);
});

test.each<[string, number, (() => Promise<void>) | null, number]>([
  ['is told so once', 5, null, 1],
  [
    'isn’t told if they have found another vehicle',
    5,
    async () => {
      const { world, clock } = service;
      const ride = createRide(world, 'cuenta-pasajera', sampleRide());
      matchRide(world, ride, world.units.get('unidad-sinfoto')!);
      await clock.advance(30_000);
      boardPassenger(world, ride);
      completeRide(world, ride);
    },
    0,
  ],
  ['is told so until the reservation expires', 21, null, 1],
])(
  'a passenger who began the ride in vain, and whose driver then connects, %s',
  async (_, minutes, leave, times) => {
    const { clock } = service;
    await reserve(10, CHOSEN);
    const [{ id }] = await agenda();
    await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
    const activate = () => act(passenger, `/client/scheduled-rides/${id}/activate`);
    expect([await activate(), await activate()]).toMatchObject([{ status: 409 }, { status: 409 }]);
    const told = newsOf({ id });
    await leave?.();
    await clock.advance(minutes * MINUTE);
    const online = () => told.filter((message) => message.includes('ya puede llevarte'));
    expect(online()).toEqual([]);
    const unit = workingUnit(service);
    await clock.advance(MINUTE);
    recordFix(service.world, unit, alongRoute(501));
    expect(online()).toHaveLength(times);
    if (times > 0) expect((await activate()).status).toBe(200);
  },
);

test.each([
  ['doesn’t begin the ride', false],
  ['has found another vehicle', true],
])('a late driver is told once that they needn’t wait if the passenger %s', async (_, isTaken) => {
  const { world, clock } = service;
  await reserve(20, CHOSEN);
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const told = newsOf({ id });
  await clock.advance(26 * MINUTE);
  const ride = isTaken && createRide(world, 'cuenta-pasajera', sampleRide());
  if (ride) matchRide(world, ride, world.units.get('unidad-sinfoto')!);
  await clock.advance(MINUTE);
  workingUnit(service);
  await clock.advance(6 * MINUTE);
  expect(told.filter((each) => each === 'promise-idle')).toHaveLength(1);
});

test('a driver who connects ten minutes before the agreed time isn’t taken for late', async () => {
  const { clock } = service;
  await reserve(20, CHOSEN);
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const told = newsOf({ id });
  await clock.advance(10 * MINUTE);
  workingUnit(service);
  await clock.advance(15_000);
  expect(told).toEqual([
    expect.stringMatching(/no está conectado\. Te avisamos cuando pueda llevarte\.$/),
    'promise-due',
    expect.stringContaining('ya puede llevarte'),
  ]);
});

test('a driver who connects late, and then closes the seats, is told of both', async () => {
  const { clock } = service;
  await reserve(10, CHOSEN);
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const told = newsOf({ id });
  const activate = () => act(passenger, `/client/scheduled-rides/${id}/activate`);
  await activate();
  const unit = workingUnit(service);
  await clock.advance(15_000);
  markFull(unit);
  for (const _ of 'ab') expect((await activate()).status).toBe(409);
  const call = expect.stringContaining('ya puede llevarte');
  expect(told).toEqual(['promise-missed', call, 'promise-missed']);
});

test('a driver who can come only after the agreed time waits some minutes for the passenger', async () => {
  const { world, clock } = service;
  await reserve(20, CHOSEN);
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  await clock.advance(24 * MINUTE);
  const told = newsOf({ id });
  const unit = workingUnit(service);
  await clock.advance(MINUTE);
  recordFix(world, unit, alongRoute(501));
  await clock.advance(3 * MINUTE);
  const call = expect.stringContaining('ya puede llevarte');
  expect(told).toEqual([call]);
  await clock.advance(10 * MINUTE);
  expect(told).toEqual([call, 'promise-idle']);
});

test('a passenger whose driver passes them with a full vehicle isn’t told that the driver can come', async () => {
  const { world, clock } = service;
  await reserve(10, CHOSEN);
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const unit = workingUnit(service);
  fill(unit, 4500);
  const activate = () => act(passenger, `/client/scheduled-rides/${id}/activate`);
  expect((await activate()).status).toBe(409);
  const told = newsOf({ id });
  recordFix(world, unit, alongRoute(3500));
  await clock.advance(MINUTE);
  for (const ride of world.acceptedRides(unit.id)) completeRide(world, ride);
  await clock.advance(MINUTE);
  expect(told).toEqual([]);
  headFor(world, unit, wayBack);
  await clock.advance(MINUTE);
  expect(told).toEqual([expect.stringMatching(/otro sentido\. Si quieres esperarlo/)]);
  expect((await activate()).status).toBe(200);
});

test('a passenger isn’t told to wait for a driver who goes the other way and can’t take anybody', async () => {
  const { world, clock } = service;
  await reserve(10, CHOSEN);
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  expect((await act(passenger, `/client/scheduled-rides/${id}/activate`)).status).toBe(409);
  const told = newsOf({ id });
  world.ledger.move('deuda', 'driver/cuenta-mixta', 'kelto', 100_000);
  headFor(world, workingUnit(service), wayBack);
  await clock.advance(MINUTE);
  expect(told).toEqual([]);
});

test('a passenger is told of their driver even if the service restarts in the meantime', async () => {
  const options = { port: 0, seedPassword: 'clave', store: memoryStore().store };
  const before = await startService(options);
  const { accounts, units } = before.world;
  const me = accounts.get('cuenta-pasajera')!;
  const [reservation] = book(
    before.world,
    me,
    { id: 'cotizacion', wishes: sampleRide() },
    {
      scheduledAt: Date.now() + 6 * MINUTE,
      preference: 'DRIVER',
      driverId: 'cuenta-mixta',
      frequency: 'ONCE',
      occurrenceCount: 1,
      fallbackAllowed: false,
    },
  );
  const [taker, unit] = [accounts.get('cuenta-mixta')!, units.get('unidad-mixta')!];
  acceptReservation(before.world, reservation!, taker, unit);
  expect(() => activateReservation(before.world, reservation!)).toThrow('no está conectado');
  await before.stop();

  const after = await startService(options);
  workingUnit(after);
  await after.clock.advance(15_000);
  const { data } = await (await signIn(after, 'pasajera')).call('GET', '/client/notifications');
  await after.stop();
  expect(data[0].message).toMatch(/ya puede llevarte/);
});

test.each([
  ['once if the driver still comes to them', 3000, 1],
  ['not if the driver has passed them', 3500, 0],
])('a companion is told to begin the ride, too: %s', async (_, meters, times) => {
  const { world, clock } = service;
  // The first passenger waits at 2500 m.
  const places = [4500, 4600].map((at) => ({ ...alongRoute(at), label: 'Parada' }));
  const { first, second, unit } = await companions(14, { meetingPoint: places[0]! });
  const third = reserveFor('cuenta-postulante', first.scheduledAt, { meetingPoint: places[1]! });
  acceptReservation(world, third, world.accounts.get('cuenta-mixta')!, unit);
  world.ledger.move('regalo-tercera', 'kelto', 'wallet/cuenta-postulante', 5000);
  workingUnit(service);
  const told = newsOf(first);
  await clock.advance(90_000);
  recordFix(world, unit, alongRoute(meters - 1000 * times));
  for (const each of [second, third]) {
    activateReservation(world, each);
    acceptRide(world, unit, world.rides.get(each.rideId)!);
  }
  expect(told.filter((message) => message.includes('ya va en camino'))).toHaveLength(times);
});

test.each<[string, string, boolean, string[]]>([
  ['is still awaited by their driver, who is on the way', 'unidad-mixta', false, []],
  ['isn’t awaited again after riding with their driver', 'unidad-mixta', true, ['promise-idle']],
  ['isn’t awaited if another driver takes them', 'unidad-sinfoto', true, ['promise-idle']],
])('a passenger who requests the ride from home instead %s', async (_, unitId, isTaken, news) => {
  const { world, clock } = service;
  await reserve(16, CHOSEN);
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const unit = workingUnit(service);
  await clock.advance(3 * MINUTE);
  const ride = createRide(world, 'cuenta-pasajera', sampleRide());
  matchRide(world, ride, world.units.get(unitId)!);
  const told = newsOf({ id });
  for (let minute = 0; minute < 19; minute += 1) {
    await clock.advance(MINUTE);
    recordFix(world, unit, alongRoute(500 + minute));
    if (minute === 1 && isTaken) boardPassenger(world, ride);
  }
  expect(told).toEqual(news);
  const cancel = () => passenger.call('DELETE', `/client/scheduled-rides/${id}`);
  expect(await toldOf(cancel)).toHaveLength(news.length);
});

test.each([
  ['to their destination isn’t called', to, 0],
  ['only to the meeting point is called afterwards', from, 1],
])('a passenger whom another trayecto takes %s', async (_, corridorDropoff, calls) => {
  const { world, clock } = service;
  await reserve(20, CHOSEN);
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const routeId = DIRECTIONS[2]!.trayecto.id;
  const ride = createRide(world, 'cuenta-pasajera', sampleRide({ routeId, corridorDropoff }));
  matchRide(world, ride, world.units.get('unidad-sinfoto')!);
  boardPassenger(world, ride);
  const told = newsOf({ id });
  await clock.advance(8 * MINUTE);
  expect(told).toEqual([]);
  workingUnit(service);
  completeRide(world, ride);
  await clock.advance(15_000);
  expect(told.filter((message) => message.includes('Actívalo para'))).toHaveLength(calls);
});

test('a passenger is called to a reserved ride during a trial ride, too', async () => {
  const { world, clock } = service;
  await reserve(20);
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const wanted = { scope: 'INDIVIDUAL', direction: 'BOTH', minutes: 30 } as const;
  const { town } = openDemoRun(world, 'cuenta-pasajera', wanted);
  await clock.advance(4 * MINUTE);
  const ride = createRide(town, 'cuenta-pasajera', sampleRide());
  const told = newsOf({ id });
  await clock.advance(2 * MINUTE);
  expect(ride.endedAt).toBeNull();
  expect(told).toEqual([expect.stringContaining('Actívalo para que te recojan.')]);
});

test('a passenger who begins the reserved ride although they have just had another one is called', async () => {
  const { world, clock } = service;
  await reserve(20, CHOSEN);
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  await clock.advance(8 * MINUTE);
  // The vehicle breaks down, for example.
  const ride = createRide(world, 'cuenta-pasajera', sampleRide());
  matchRide(world, ride, world.units.get('unidad-sinfoto')!);
  boardPassenger(world, ride);
  completeRide(world, ride);
  const unit = workingUnit(service);
  headFor(world, unit, wayBack);
  await clock.advance(MINUTE);
  expect((await act(passenger, `/client/scheduled-rides/${id}/activate`)).status).toBe(200);
  const told = newsOf({ id });
  await clock.advance(22 * MINUTE);
  expect(told.at(-1)).toContain('Te avisamos cuando pueda llevarte');
  headFor(world, unit, DIRECTIONS[0]!.zoneId);
  recordFix(world, unit, alongRoute(501));
  await clock.advance(15_000);
  expect(told.at(-1)).toContain('ya puede llevarte');
});

test('a passenger who reserved two rides is called to the second one after the first', async () => {
  const { world, clock } = service;
  await reserve(10, CHOSEN);
  await reserve(41, CHOSEN);
  const rides = (await agenda()).map(({ id }: { id: string }) => world.reservations.get(id));
  const unit = workingUnit(service);
  const taker = world.accounts.get('cuenta-mixta')!;
  for (const each of rides) acceptReservation(world, each, taker, unit);
  const [first, second] = rides;
  activateReservation(world, first);
  const ride = world.rides.get(first.rideId)!;
  acceptRide(world, unit, ride);
  boardPassenger(world, ride);
  const told = newsOf(second);
  await clock.advance(27 * MINUTE);
  expect(told).toEqual([]);
  recordFix(world, unit, alongRoute(4000));
  completeRide(world, ride);
  await clock.advance(15_000);
  expect(told).toEqual([expect.stringContaining('Actívalo para que te recojan.')]);
});

test('a passenger whose driver forgot to end a ride can end it, and begin the reserved one in time', async () => {
  const { world, clock } = service;
  await reserve(20);
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const ride = createRide(world, 'cuenta-pasajera', sampleRide({ corridorDropoff: from }));
  matchRide(world, ride, world.units.get('unidad-sinfoto')!);
  boardPassenger(world, ride);
  const told = newsOf({ id });
  await clock.advance(11 * MINUTE);
  expect(told).toEqual(['reservation-held-up']);
  const [news] = (await passenger.call('GET', '/client/notifications')).data;
  expect(news).toMatchObject({
    message: expect.stringContaining('Si ya llegaste'),
    actionPath: '/passenger/(tabs)/routes?view=live',
  });
  const arrived = { kind: 'ARRIVAL', answer: true, expectedTotalCents: null };
  await act(passenger, `/client/ride-requests/${ride.id}/trip-confirmation`, arrived);
  await clock.advance(6 * MINUTE);
  expect(told.slice(1)).toEqual([expect.stringContaining('Actívalo ya')]);
  const { status } = await act(passenger, `/client/scheduled-rides/${id}/activate`);
  expect(status).toBe(200);
});

test.each([
  ['isn’t asked whether that ride is over', 2, false],
  ['is asked so after 25 minutes, since that driver may have forgotten to report them', 25, true],
])('a passenger who still waits for another vehicle %s', async (_, minutes, isAsked) => {
  const { world, clock } = service;
  await reserve(40);
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const told = newsOf({ id });
  await clock.advance((31 - minutes) * MINUTE);
  const ride = createRide(world, 'cuenta-pasajera', sampleRide({ corridorDropoff: from }));
  matchRide(world, ride, world.units.get('unidad-sinfoto')!);
  arriveAtPickup(world, ride);
  await clock.advance(minutes * MINUTE);
  expect(told.includes('reservation-held-up')).toBe(isAsked);
});

test('a search also waits for a driver who is on the way with another reserved passenger', async () => {
  const { world, clock } = service;
  const { first, second } = await companions(14, {
    meetingPoint: { ...alongRoute(500), label: 'Parada' },
  });
  const unit = workingUnit(service);
  activateReservation(world, second);
  const early = world.rides.get(second.rideId)!;
  acceptRide(world, unit, early);
  arriveAtPickup(world, early);
  boardPassenger(world, early);
  activateReservation(world, first);
  await clock.advance(5 * MINUTE);
  expect(world.rides.get(first.rideId)?.status).toBe('SEARCHING');
});

test('a driver isn’t reminded of a companion who is already aboard', async () => {
  const { world, clock } = service;
  const { first, second } = await companions(14);
  const unit = workingUnit(service);
  activateReservation(world, second);
  const ride = world.rides.get(second.rideId)!;
  acceptRide(world, unit, ride);
  arriveAtPickup(world, ride);
  boardPassenger(world, ride);
  await clock.advance(5000);
  const cancel = () => passenger.call('DELETE', `/client/scheduled-rides/${first.id}`);
  expect(await toldOf(cancel)).toEqual([expect.not.stringContaining('te espera a esa hora')]);
});

test.each([
  ['on the way there, who sees the request at once', 200, 'Acepta su solicitud.'],
  ['already there, who sees it later', 20, 'Verás su solicitud cuando termines en esta parada.'],
])('a reserved passenger at the next stop is announced to a driver %s', async (_, meters, end) => {
  const { world, clock } = service;
  await reserve(10, CHOSEN);
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const unit = workingUnit(service);
  const { meetingPoint } = world.reservations.get(id)!.wishes;
  matchRide(world, createRide(world, 'cuenta-sinfoto', sampleRide({ meetingPoint })), unit);
  const { line } = DIRECTIONS[0]!;
  const { alongMeters } = nearestOnLine(line, meetingPoint);
  await clock.advance(60_000);
  recordFix(world, unit, pointAlong(line, alongMeters - meters));
  const pushed = jest.spyOn(Phones.prototype, 'push');
  await act(passenger, `/client/scheduled-rides/${id}/activate`);
  await clock.advance(6000);
  const bodies = pushed.mock.calls.map(([, , { body }]) => body);
  pushed.mockRestore();
  expect(bodies.filter((body) => body.includes('ya pidió su viaje'))).toEqual([
    expect.stringContaining(end),
  ]);
});

test('a driver can’t promise two units for the same time', async () => {
  const { world } = service;
  const owner = await signIn(service, 'conductor');
  await reserve(60);
  const [{ id }] = await agenda(owner);
  const other = reserveFor('cuenta-sinfoto', world.reservations.get(id)!.scheduledAt);
  const accept = (ride: string, unit: number) =>
    act(owner, `/driver/scheduled-rides/${ride}/accept`, { unitId: `unidad-conductor-${unit}` });
  expect((await accept(id, 2)).status).toBe(200);
  const message = expect.stringContaining('con otra unidad');
  expect(await accept(other.id, 1)).toMatchObject({ status: 409, message });
  expect((await accept(other.id, 2)).status).toBe(200);
});

test('a driver is told of their reserved passenger, and keeps them when ignoring a group', async () => {
  const { world, clock } = service;
  await reserve(10, CHOSEN);
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  workingUnit(service);
  await clock.advance(5000);
  const pushed = jest.spyOn(Phones.prototype, 'push');
  const other = createRide(world, 'cuenta-sinfoto', sampleRide());
  await act(passenger, `/client/scheduled-rides/${id}/activate`);
  const journey = '/driver/units/unidad-mixta/kelto-journey';
  const offers = async () => (await driver.call('GET', `${journey}/candidates`)).data;
  // The app opens the first one, though the other passenger waits nearer.
  const { rideId } = world.reservations.get(id)!;
  expect(await offers()).toMatchObject([{ requestId: rideId }, { requestId: other.id }]);
  await clock.advance(5000);
  const told = () =>
    pushed.mock.calls.flatMap(([who, , message]) => (who === 'cuenta-mixta' ? message : []));
  expect(told()).toEqual([
    expect.objectContaining({
      title: 'Tu viaje reservado',
      body: expect.stringMatching(
        /^Tu pasajero de las? \d\d:\d\d [ap]\.\sm\. ya pidió su viaje en .+\. Acepta su solicitud\.$/,
      ),
      data: {
        type: 'JOURNEY_UPDATED',
        unitId: 'unidad-mixta',
        requestId: rideId,
        targetMode: 'DRIVER',
      },
      tag: promiseTag('cuenta-mixta', id),
    }),
  ]);

  const group = async () => (await driver.call('GET', `${journey}/bundle`)).data;
  const ignore = ({ batchId }: { batchId: string }) =>
    act(driver, `${journey}/bundle/release`, { batchId, reject: true });
  const both = await group();
  for (let time = 0; time < 2; time += 1) {
    await ignore(both);
    await clock.advance(5000);
  }
  expect(told()).toHaveLength(1);
  pushed.mockRestore();
  expect(world.rides.get(rideId)).toMatchObject({ aimedUnitId: 'unidad-mixta' });
  expect(other.status).toBe('SEARCHING');
  const alone = await group();
  expect(alone.candidates).toMatchObject([{ requestId: rideId }]);
  await ignore(alone);
  expect(await offers()).toEqual([]);
  expect(world.rides.get(rideId)?.status).toBe('EXPIRED');
});

test.each([
  [180, 120],
  [60, 30],
])('a ride in %s minutes goes to others after %s without an answer', async (ahead, after) => {
  const other = await signIn(service, 'conductor');
  const wish = { ...CHOSEN, fallbackAllowed: true };
  await reserve(ahead, wish);
  await reserve(ahead, { ...wish, fallbackAllowed: false });
  await service.clock.advance((after - 1) * MINUTE);
  expect(await agenda(other)).toEqual([]);
  await service.clock.advance(2 * MINUTE);
  const [offer, ...more] = await agenda(other);
  expect(more).toEqual([]);
  const { data: notices } = await passenger.call('GET', '/client/notifications');
  expect(notices[0]).toMatchObject({
    message: expect.stringMatching(
      /^\d+ \S+, \d\d:\d\d .* · Tu conductor todavía no ha respondido\. Buscamos otro\.$/,
    ),
    actionPath: expect.stringMatching(`=${offer.id}$`),
  });

  await act(other, `/driver/scheduled-rides/${offer.id}/accept`, { unitId: 'unidad-conductor-1' });
  await service.clock.advance((ahead - after - 5) * MINUTE);
  await other.call('DELETE', `/driver/scheduled-rides/${offer.id}`);
  const activate = await act(passenger, `/client/scheduled-rides/${offer.id}/activate`);
  expect(activate.message).toMatch(/^Tu conductor no podrá llevarte\. Buscamos otro\. Si no/);
});

test('a passenger without a driver is told so in time, and may still get one', async () => {
  await reserve(20);
  await service.clock.advance(6 * MINUTE);
  const newest = async () => (await passenger.call('GET', '/client/notifications')).data[0].message;
  expect(await newest()).toMatch(/Todavía no tienes conductor/);
  const [{ id }] = await agenda();
  const accept = () => act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  await accept();
  expect(await newest()).toMatch(/aceptó tu viaje\. Actívalo para que te recojan\.$/);

  // The passenger has spent their balance since the booking.
  const { ledger } = service.world;
  const purse = 'wallet/cuenta-pasajera';
  ledger.move('gasto', purse, 'kelto', ledger.balance(purse));
  await driver.call('DELETE', `/driver/scheduled-rides/${id}`);
  await accept();
  expect(await newest()).toMatch(
    /· Recarga antes .* aceptó tu viaje\. Actívalo para que te recojan\.$/,
  );

  const ride = createRide(service.world, 'cuenta-pasajera', sampleRide());
  const unit = service.world.units.get('unidad-conductor-1')!;
  startUnit(service.world, unit, 'trayecto-t-01', alongRoute(500));
  matchRide(service.world, ride, unit);
  const { data: notices } = await passenger.call('GET', '/client/notifications');
  expect(notices).toContainEqual(
    expect.objectContaining({
      message: expect.stringContaining('Cancela esta reserva si ya no la necesitas'),
      actionPath: expect.stringMatching(`=${id}$`),
    }),
  );
});

test.each([
  ['is reminded of the one that they reserved for later', false, 1],
  ['isn’t reminded of the next one, if they reserved both', true, 0],
])('a passenger who finds a ride %s', async (_, isReserved, reminders) => {
  const { world } = service;
  if (isReserved) {
    await reserve(10);
    const [{ id }] = await agenda();
    await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
    await act(passenger, `/client/scheduled-rides/${id}/activate`);
  } else createRide(world, 'cuenta-pasajera', sampleRide());
  await reserve(50);
  const [ride] = world.liveRidesOfPassenger('cuenta-pasajera');
  matchRide(world, ride!, world.units.get('unidad-conductor-1')!);
  const { data: notices } = await passenger.call('GET', '/client/notifications');
  const told = notices.filter(({ message }: Notification) =>
    message.includes('ya no la necesitas'),
  );
  expect(told).toHaveLength(reminders);
});

test('the favourite drivers who can take a series are told of it once', async () => {
  const favoriteDrivers = ['cuenta-mixta', 'cuenta-conductor', 'cuenta-sinunidad'];
  const { accounts } = service.world;
  accounts.update(accounts.get('cuenta-pasajera')!, { favoriteDrivers });
  const pushed = jest.spyOn(Phones.prototype, 'push');
  const series = { frequency: 'DAILY', occurrenceCount: 3 };
  await reserve(120, { preference: 'FAVORITES', ...series });
  await reserve(120, series);
  const told = pushed.mock.calls.map(([who, mode, { title }]) => [who, mode, title]);
  pushed.mockRestore();
  const title = 'Un pasajero te tiene entre sus favoritos';
  expect(told).toEqual([
    ['cuenta-mixta', 'driver', title],
    ['cuenta-conductor', 'driver', title],
  ]);
});

test.each<[string, number, number, { begins?: boolean; isDriverThere?: boolean }]>([
  ['does nothing is reminded, and the driver needn’t wait', 1, 1, { isDriverThere: true }],
  ['can’t begin the ride yet isn’t called to do so, but still awaited', 0, 0, {}],
  ['has begun the ride isn’t reminded', 0, 0, { begins: true, isDriverThere: true }],
])(
  'shortly before a reserved ride, a passenger who %s',
  async (_, reminders, releases, { begins, isDriverThere }) => {
    const { clock } = service;
    await reserve(20, CHOSEN);
    const [{ id }] = await agenda();
    await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
    await clock.advance(14 * MINUTE);
    if (isDriverThere) workingUnit(service);
    if (begins) await act(passenger, `/client/scheduled-rides/${id}/activate`);
    const pushed = jest.spyOn(Phones.prototype, 'push');
    const count = (text: string) =>
      pushed.mock.calls.filter(([, , { body }]) => body.includes(text)).length;
    await clock.advance(10 * MINUTE);
    expect(count('No tienes que esperarlo')).toBe(0);
    await clock.advance(10 * MINUTE);
    expect(count('Actívalo ya')).toBe(reminders);
    expect(count('No tienes que esperarlo')).toBe(releases);
    pushed.mockRestore();
  },
);

test.each([
  ['accepts no other driver is told to cancel', false, /no podrá llevarte\. Cancela esta reserva/],
  ['accepts others waits for them', true, /no podrá llevarte\. Buscamos otro/],
])('after the driver’s refusal, a passenger who %s', async (_, fallbackAllowed, told) => {
  await reserve(10, { ...CHOSEN, fallbackAllowed });
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  workingUnit(service);
  await act(passenger, `/client/scheduled-rides/${id}/activate`);
  const { rideId } = service.world.reservations.get(id)!;
  await act(driver, `/driver/units/unidad-mixta/kelto-candidates/${rideId}/reject`);
  await service.clock.advance(7 * MINUTE);
  const { data: notices } = await passenger.call('GET', '/client/notifications');
  expect(notices[0].message).toMatch(told);
});

/** A reserved ride that its driver has refused when the passenger began it. */
async function refusedRide(fallbackAllowed: boolean) {
  const { world } = service;
  await reserve(14, { ...CHOSEN, fallbackAllowed });
  const [{ id }] = await agenda();
  await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  const unit = workingUnit(service);
  const activate = () => act(passenger, `/client/scheduled-rides/${id}/activate`);
  const answer = (action: 'accept' | 'reject') => {
    const { rideId } = world.reservations.get(id)!;
    return act(driver, `/driver/units/${unit.id}/kelto-candidates/${rideId}/${action}`);
  };
  await activate();
  await answer('reject');
  return { id, unit, activate, answer };
}

/** What the driver is notified of when the passenger cancels. */
async function toldOf(cancel: () => Promise<{ status: number }>): Promise<string[]> {
  const pushed = jest.spyOn(Phones.prototype, 'push');
  expect((await cancel()).status).toBe(200);
  const told = pushed.mock.calls.flatMap(([who, , { body }]) =>
    who === 'cuenta-mixta' ? body : [],
  );
  pushed.mockRestore();
  return told;
}

test.each([
  ['loses it, if the passenger accepts others', true],
  ['keeps it, if the passenger accepts nobody else', false],
])('a driver who has refused a reserved ride %s', async (_, fallbackAllowed) => {
  const { world, clock } = service;
  const { id, unit } = await refusedRide(fallbackAllowed);
  await clock.advance(fallbackAllowed ? 25 * MINUTE : 160_000); // the search has expired
  const kept = fallbackAllowed ? [] : [{ id, mine: true, status: 'ACCEPTED' }];
  expect(await agenda()).toMatchObject(kept);
  expect(isAwaited(world, unit, DIRECTIONS[0]!)).toBe(!fallbackAllowed);
  await reserve(20);
  const offers = (await agenda()).filter(({ mine: isMine }: { mine: boolean }) => !isMine);
  expect(offers).toHaveLength(fallbackAllowed ? 1 : 0);
  const cancel = () => passenger.call('DELETE', `/client/scheduled-rides/${id}`);
  expect(await toldOf(cancel)).toHaveLength(kept.length);
});

test('a driver who has refused a reserved ride isn’t told that its search was cancelled', async () => {
  const { id } = await refusedRide(true);
  const { rideId } = service.world.reservations.get(id)!;
  const cancel = () => passenger.call('DELETE', `/client/ride-requests/${rideId}`);
  expect(await toldOf(cancel)).toEqual([]);
});

test('a driver who takes a reserved ride after refusing it is its driver again', async () => {
  const { world, clock } = service;
  const { id, unit, activate, answer } = await refusedRide(true);
  await clock.advance(160_000);
  await activate();
  await clock.advance(2000);
  expect((await answer('accept')).status).toBe(200);
  const ride = world.rides.get(world.reservations.get(id)?.rideId)!;
  arriveAtPickup(world, ride);
  // It is too early for the passenger, and the driver can't wait.
  const leave = `/driver/units/${unit.id}/kelto-stops/subida-${ride.id}/no-show`;
  expect((await act(driver, leave, { driverDidNotPickup: true })).status).toBe(200);
  expect(await agenda()).toMatchObject([{ id, mine: true, status: 'ACCEPTED' }]);
  expect(await mine()).toMatchObject([{ status: 'ACCEPTED', driver: {} }]);
});

test('when a driver releases a ride, its passenger is told whether others are asked', async () => {
  const release = async (wish: object) => {
    await reserve(120, wish);
    const [{ id }] = (await agenda()).filter(({ mine: isMine }: { mine: boolean }) => !isMine);
    await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
    const told = newsOf({ id });
    await driver.call('DELETE', `/driver/scheduled-rides/${id}`);
    await service.clock.advance(106 * MINUTE);
    await passenger.call('DELETE', `/client/scheduled-rides/${id}`);
    return told.map((message) => message.replace('Tu conductor no podrá llevarte. ', ''));
  };
  const others = [/^Buscamos otro\.$/, /^Todavía no tienes conductor/];
  const nobody = [/^Cancela esta reserva y programa otra/, /^Cancela esta reserva y pide otro/];
  const texts = (patterns: RegExp[]) => patterns.map((each) => expect.stringMatching(each));
  expect(await release({})).toEqual(texts(others));
  expect(await release(CHOSEN)).toEqual(texts(nobody));
  await passenger.call('POST', '/client/favorite-drivers/cuenta-mixta');
  expect(await release({ preference: 'FAVORITES' })).toEqual(texts(nobody));
});

test('a passenger who has to walk is told in time where to, and how far', async () => {
  const { world, clock } = service;
  const { lat, lng } = sampleRide().meetingPoint;
  const origin = { lat, lng: lng + 0.0075, label: 'Casa' };
  const reservation = reserveFor('cuenta-pasajera', clock.now() + 70 * MINUTE, { origin });
  world.reservations.update(reservation, { preference: 'DRIVER', wantedDriverId: 'cuenta-mixta' });
  const told = newsOf(reservation);
  const unit = world.units.get('unidad-mixta')!;
  acceptReservation(world, reservation, world.accounts.get('cuenta-mixta')!, unit);
  await clock.advance(66 * MINUTE);
  const walk = 'Caminas 11 min hasta el punto de encuentro: Avenida Bolívar, Centro.';
  const withWalk = expect.stringMatching(new RegExp(`\\. ${walk}$`));
  // The driver still isn't there. In this advice, the walk would seem to lead to the other vehicle.
  const advice = expect.stringMatching(/pide otro Kelto\.$/);
  const texts = told.filter((text) => !text.startsWith('promise-'));
  expect(texts).toEqual([withWalk, withWalk, withWalk, advice]);
  workingUnit(service);
  await clock.advance(MINUTE);
  expect(told.at(-1)).toEqual(withWalk);
  expect(await mine()).toMatchObject([{ walk }]);
});

test('once a driver has accepted, a passenger with a long walk is told when to leave', async () => {
  const { clock } = service;
  const { lat, lng } = sampleRide().meetingPoint;
  const origin = { lat, lng: lng + 0.0175, label: 'Casa' };
  const { id, scheduledAt } = reserveFor('cuenta-pasajera', clock.now() + 70 * MINUTE, { origin });
  const start = theTime(clockTime(venezuelaClock(scheduledAt - 24 * MINUTE)));
  const walk = expect.stringMatching(`^Sal a ${start}: caminas 24 min`);
  expect(await mine()).not.toMatchObject([{ walk }]);
  expect(
    (await act(driver, `/driver/scheduled-rides/${id}/accept`, { unitId: 'unidad-mixta' })).status,
  ).toBe(200);
  expect(await mine()).toMatchObject([{ walk }]);
  await clock.advance(50 * MINUTE);
  expect(await mine()).toMatchObject([{ walk: expect.stringMatching(/^Caminas 24 min/) }]);
});

test('the agenda names the vehicle at work first', async () => {
  const { world } = service;
  const other = await signIn(service, 'conductor');
  startUnit(world, world.units.get('unidad-conductor-2')!, 'trayecto-t-01', from);
  const { units } = (await other.call('GET', '/driver/scheduled-rides')).data;
  expect(units.map(({ id }: Unit) => id)).toEqual(['unidad-conductor-2', 'unidad-conductor-1']);
});

test('reminders that are due during a restart are sent afterwards, once', async () => {
  const options = { port: 0, seedPassword: 'clave', store: memoryStore().store };
  const now = Date.now();
  const runAt = async (minutes: number, task?: (world: World) => void) => {
    const clock = new Clock();
    clock.set(now + minutes * MINUTE);
    const running = await startService({ ...options, clock });
    task?.(running.world);
    await clock.advance(20_000);
    const { data } = await (await signIn(running, 'pasajera')).call('GET', '/client/notifications');
    await running.stop();
    const told: string[] = data.map(({ message }: Notification) => message.split(' · ')[1]);
    return told.filter((message) => /^Actívalo|^Todavía|Buscamos otro/.test(message)).toSorted();
  };
  const reminded = await runAt(0, (world) => {
    const { accounts, units } = world;
    const quote = { id: 'cotizacion', wishes: sampleRide() };
    const me = accounts.get('cuenta-pasajera')!;
    const wish = {
      scheduledAt: now + 90 * MINUTE,
      preference: 'DRIVER',
      driverId: 'cuenta-mixta',
      frequency: 'ONCE',
      occurrenceCount: 1,
      fallbackAllowed: true,
    } as const;
    const [reservation] = book(world, me, quote, wish);
    book(world, me, quote, wish);
    const [taker, unit] = [accounts.get('cuenta-mixta')!, units.get('unidad-mixta')!];
    acceptReservation(world, reservation!, taker, unit);
  });
  expect(reminded).toEqual([]);
  const due = [
    'Actívalo para que te recojan.',
    'Todavía no tienes conductor. Si no quieres esperar, cancela la reserva y pide otro Kelto.',
    'Tu conductor todavía no ha respondido. Buscamos otro.',
  ];
  expect(await runAt(80)).toEqual(due);
  const all = [...due, 'Actívalo ya o no te recogerán.'].toSorted();
  expect(await runAt(86)).toEqual(all);
  expect(await runAt(88)).toEqual(all);
});

test('after a restart, nobody reads that a driver isn’t connected before their phone is back', async () => {
  const options = { port: 0, seedPassword: 'clave', store: memoryStore().store };
  const before = await startService(options);
  const { accounts, clock: now } = before.world;
  const scheduledAt = now.now() + 72 * MINUTE;
  const wish = {
    scheduledAt,
    preference: 'DRIVER',
    driverId: 'cuenta-mixta',
    frequency: 'ONCE',
    occurrenceCount: 1,
    fallbackAllowed: false,
  } as const;
  const quote = { id: 'cotizacion', wishes: sampleRide() };
  const [reservation] = book(before.world, accounts.get('cuenta-pasajera')!, quote, wish);
  acceptReservation(before.world, reservation!, accounts.get('cuenta-mixta')!, workingUnit(before));
  await before.stop();

  const clock = new Clock();
  clock.set(scheduledAt - 4 * MINUTE);
  const after = await startService({ ...options, clock });
  const told: string[] = [];
  after.world.onEvent((event) => {
    if (event.type === 'promise-missed') told.push(event.why);
    if (event.type === 'reservation-news' && event.reservation.id === reservation!.id) {
      told.push(event.message);
    }
  });
  await signIn(after, 'mixta').then(({ call }) => call('GET', '/driver/trayectos'));
  await clock.advance(30_000);
  await after.stop();
  expect(told).toEqual(['Actívalo ya o no te recogerán.']);
});

test('a reserved ride has the surcharge and the exchange rate of its own day', async () => {
  const { store } = memoryStore();
  const noon = Date.UTC(2026, 5, 10, 16);
  const startAt = async (hours: number, day: { exchangeRate: number; timeSurcharge?: 'NIGHT' }) => {
    const clock = new Clock();
    clock.set(noon + hours * 60 * MINUTE);
    const running = await startService({ port: 0, seedPassword: 'clave', store, clock, ...day });
    return { running, who: await signIn(running, 'pasajera') };
  };
  const path = '/client/scheduled-rides';
  const today = await startAt(0, { exchangeRate: 40, timeSurcharge: 'NIGHT' });
  const scheduledAt = new Date(noon + 60 * MINUTE).toISOString();
  const { data: quote } = await preview(placesFor(scheduledAt), today.who);
  expect(quote).toMatchObject({ fare: { totalUsd: 0.83 }, laterFareUsd: 0.75 });
  const tomorrow = new Date(noon + 24 * 60 * MINUTE).toISOString();
  const { data: later } = await preview(placesFor(tomorrow), today.who);
  expect(later.fare).toMatchObject({ totalUsd: 0.75, timeSurchargeKind: null });
  await act(today.who, path, {
    quoteId: quote.quoteId,
    scheduledAt,
    preference: 'ANY',
    frequency: 'DAILY',
    occurrenceCount: 2,
    fallbackAllowed: true,
    paymentMethod: 'KELTO_BALANCE',
  });
  const { world } = today.running;
  const [first, second] = world.reservationsOf('cuenta-pasajera').slice(-2);
  expect([first, second].map((each) => each?.wishes.fareUsdCents)).toEqual([83, 75]);
  const [taker, unit] = [world.accounts.get('cuenta-mixta')!, world.units.get('unidad-mixta')!];
  acceptReservation(world, second!, taker, unit);
  await today.running.stop();

  const { running, who } = await startAt(25, { exchangeRate: 42 });
  expect((await act(who, `${path}/${second!.id}/activate`)).status).toBe(200);
  const { data: ride } = await who.call('GET', '/client/ride-requests/active');
  expect(ride).toMatchObject({ fareUsd: 0.75, paymentExchangeRate: 42, paymentAmountVes: 31.5 });
  await running.stop();
});

test('drivers can’t reserve a ride with themselves', async () => {
  expect((await reserve(60, CHOSEN)).status).toBe(200);
  const own = await reserve(60, CHOSEN, driver);
  expect(own).toMatchObject({ status: 404, message: 'No encontramos a ese conductor.' });
});

test('a reservation expires if no driver accepts it, or if nobody comes', async () => {
  await reserve(10);
  await service.clock.advance(11 * MINUTE);
  expect((await mine())[0].status).toBe('EXPIRED');

  await reserve(10, CHOSEN);
  const [offer] = await agenda();
  await act(driver, `/driver/scheduled-rides/${offer.id}/accept`, { unitId: 'unidad-mixta' });
  const activated = await act(passenger, `/client/scheduled-rides/${offer.id}/activate`);
  expect(activated.message).toMatch(/^Tu conductor todavía no está conectado\. Inténtalo/);
  await service.clock.advance(41 * MINUTE);
  expect((await mine())[1].status).toBe('EXPIRED');
});

test('a reservation also expires if it is released, or its last search ends, after its time', async () => {
  await reserve(10, { fallbackAllowed: true });
  await reserve(10, { fallbackAllowed: true });
  const [first, second] = await agenda();
  const accept = async (who: Person, { id }: { id: string }, unitId: string) =>
    (await act(who, `/driver/scheduled-rides/${id}/accept`, { unitId })).status;
  expect(await accept(driver, first, 'unidad-mixta')).toBe(200);
  expect(await accept(driver, second, 'unidad-mixta')).toBe(409); // nobody can drive both
  const other = await signIn(service, 'conductor');
  expect(await accept(other, second, 'unidad-conductor-1')).toBe(200);
  await service.clock.advance(12 * MINUTE);
  await driver.call('DELETE', `/driver/scheduled-rides/${first.id}`);
  await service.clock.advance(1000);
  const { data: notices } = await passenger.call('GET', '/client/notifications');
  const told = notices.filter(({ actionPath }: Notification) => actionPath?.endsWith(first.id));
  expect(told.map(({ message }: Notification) => message)).toEqual([
    expect.stringContaining('Tu reserva venció sin conductor.'),
    expect.stringContaining('Actívalo ya'),
    expect.stringContaining('aceptó tu viaje.'),
  ]);
  await service.clock.advance(27 * MINUTE);
  await act(passenger, `/client/scheduled-rides/${second.id}/activate`);
  await service.clock.advance(4 * MINUTE);
  const states = (await mine()).map(({ status }: { status: string }) => status);
  expect(states).toEqual(['EXPIRED', 'EXPIRED']);
});

test('a series is booked once and cancelled as a whole, except for past rides', async () => {
  await reserve(60, { frequency: 'DAILY', occurrenceCount: 4 });
  const series = await mine();
  expect(
    series.map(({ occurrenceNumber }: { occurrenceNumber: number }) => occurrenceNumber),
  ).toEqual([1, 2, 3, 4]);
  await service.clock.advance(90 * MINUTE);
  await passenger.call('DELETE', `/client/scheduled-rides/series/${series[0].seriesId}`);
  const states = (await mine()).map(({ status }: { status: string }) => status);
  expect(states).toEqual(['EXPIRED', 'CANCELLED', 'CANCELLED', 'CANCELLED']);
  expect((await reserve(60, { frequency: 'DAILY', occurrenceCount: 1 })).status).toBe(409);
  expect((await reserve(2)).status).toBe(409);
  const many = { frequency: 'DAILY', occurrenceCount: 30 };
  const answers = [await reserve(60, many), await reserve(60, many), await reserve(60, many)];
  expect(answers.map(({ status }) => status)).toEqual([200, 200, 409]);
});

test.each([
  ['single rides', {}, 30],
  ['whole series', { frequency: 'DAILY', occurrenceCount: 30 }, 20],
])('a passenger can’t book and cancel %s without limit', async (_, booking, most) => {
  const statuses: number[] = [];
  for (let count = 0; count <= most; count += 1) {
    statuses.push((await reserve(60, booking)).status);
    cancelOpen(service.world, service.world.openReservations());
  }
  expect(statuses).toEqual([...Array<number>(most).fill(200), 409]);
});

test('a passenger who books a ride for every minute doesn’t hide the rides of others', async () => {
  const { world, clock } = service;
  const quote = { id: 'cotizacion-1', wishes: sampleRide() };
  const once = { preference: 'ANY', frequency: 'ONCE', occurrenceCount: 1 } as const;
  for (let minute = 1; minute <= 60; minute += 1) {
    const scheduledAt = clock.now() + (60 + minute) * MINUTE;
    const greedy = world.accounts.get('cuenta-postulante')!;
    book(world, greedy, quote, { ...once, scheduledAt, fallbackAllowed: false });
  }
  await reserve(24 * 60);
  const [own] = await mine();
  const offers = await agenda();
  expect(offers).toHaveLength(60);
  expect(offers.at(-1)).toMatchObject({ id: own.id, mine: false });

  // Sixty passengers who accept any driver don't hide one who has chosen this driver.
  for (const [index, each] of world.openReservations().entries()) {
    world.reservations.update(each, { passengerId: `cuenta-vecina-${index}` });
  }
  await reserve(25 * 60, { preference: 'DRIVER', driverId: 'cuenta-mixta' });
  expect((await agenda()).at(-1)).toMatchObject({ id: (await mine())[0].id });
});

test('the simulated town always has three reservations for real drivers, and its passengers come', async () => {
  await simulate({ passengers: true });
  await service.clock.advance(5000);
  const offers = await agenda();
  expect(offers).toHaveLength(3);
  const [first] = offers;
  const path = `/driver/scheduled-rides/${first.id}`;
  await act(driver, `${path}/accept`, { unitId: 'unidad-mixta' });
  await service.clock.advance(Date.parse(first.scheduledAt) - service.clock.now() - 5 * MINUTE);
  const own = (await agenda()).find(({ id }: { id: string }) => id === first.id);
  expect(own).toMatchObject({ passengerConfirmedAt: expect.any(String) });
  expect(['ACTIVATED', 'SEARCHING', 'ACCEPTED']).toContain(own.status);
});

test.each([
  ['is absent', null, 'todavía no estás conectado.'],
  ['works elsewhere', 'trayecto-t-02', 'trabajas ahora en otro trayecto.'],
])('if a driver %s, their reservation goes to the one who comes', async (_, routeId, obstacle) => {
  const pushed = jest.spyOn(Phones.prototype, 'push');
  const own = service.world.units.get('unidad-mixta')!;
  if (routeId) startUnit(service.world, own, routeId, from);
  await reserve(20, { fallbackAllowed: true });
  const [offer] = await agenda();
  await act(driver, `/driver/scheduled-rides/${offer.id}/accept`, { unitId: 'unidad-mixta' });
  await service.clock.advance(10 * MINUTE);
  await act(driver, `/driver/scheduled-rides/${offer.id}/confirm`);
  await act(passenger, `/client/scheduled-rides/${offer.id}/activate`);
  expect((await mine())[0].fallbackOpenedAt).not.toBeNull();

  const { world } = service;
  const [ride] = world.liveRidesOfPassenger('cuenta-pasajera');
  const unit = world.units.get('unidad-sinfoto');
  if (!ride || !unit) throw new Error('Nobody rides');
  matchRide(world, ride, unit);
  await service.clock.advance(3000);
  expect((await mine())[0]).toMatchObject({
    status: 'MATCHED',
    driver: { name: 'Conductor sin foto' },
    unit: { plate: 'AE012KE' },
    fallbackOpenedAt: null, // no other driver is looked for any more
    driverConfirmedAt: null,
  });
  expect(await agenda()).toEqual([]);
  expect(await agenda(await signIn(service, 'sinfoto'))).toMatchObject([{ mine: true }]);

  const told = pushed.mock.calls.filter(([who]) => who === 'cuenta-mixta');
  pushed.mockRestore();
  expect(told.map(([, , { body }]) => body)).toEqual([
    expect.stringContaining(`ya pidió su viaje, pero ${obstacle} Preguntamos también`),
    expect.stringContaining('viaja con otro conductor'),
  ]);
});

test('the agenda and the earnings both show what a reserved ride cost in the end', async () => {
  await reserve(10);
  const [offer] = await agenda();
  await act(driver, `/driver/scheduled-rides/${offer.id}/accept`, { unitId: 'unidad-mixta' });
  workingUnit(service);
  await act(passenger, `/client/scheduled-rides/${offer.id}/activate`);
  const { world } = service;
  const [ride] = world.liveRidesOfPassenger('cuenta-pasajera');
  if (!ride) throw new Error('Nobody rides');
  takeStep(world, ride, 'MATCH');
  takeStep(world, ride, 'BOARD');
  world.rides.update(ride, { extraUsdCents: 100 });
  takeStep(world, ride, 'COMPLETE');
  await service.clock.advance(3000);

  const { movements } = (await driver.call('GET', '/driver/finance')).data;
  expect(movements[0]).toMatchObject({ type: 'KELTO_RIDE_SETTLEMENT', amountUsd: 1.4 });
  expect((await agenda())[0].finance).toMatchObject({ state: 'SETTLED', netUsdCents: 140 });
});

test('a free ride can be used only once: for the reservation that was booked with it', async () => {
  const { world, clock } = service;
  world.accounts.update(world.accounts.get('cuenta-vecindad-5')!, { firstPaidTripAt: clock.now() });
  const purse = async () => (await passenger.call('GET', '/client/access-wallet')).data.wallet;
  const { balanceUsd } = await purse();
  expect(await purse()).toMatchObject({ freeRides: 1, freeRidesToBook: 1 });
  for (const minutes of [10, 70]) await reserve(minutes);
  expect(await purse()).toMatchObject({ freeRides: 0, freeRidesToBook: 0 });
  const prices = async () => (await mine()).map(({ fare }: ScheduledRide) => fare.totalUsd);
  expect(await prices()).toEqual([0, 0.75]);
  const owner = world.accounts.get('cuenta-pasajera')!;
  const { freeRidesUsed } = owner;
  world.accounts.update(owner, { freeRidesUsed: freeRidesUsed + 1 });
  expect(await prices()).toEqual([0.75, 0.75]);
  world.accounts.update(owner, { freeRidesUsed });

  const unit = workingUnit(service);
  const { scheduledAt: _, ...places } = placesFor('');
  const { data: quote } = await act(passenger, '/client/ride-requests/preview', places);
  const wish = { quoteId: quote.quoteId, paymentMethod: 'KELTO_BALANCE', freeRide: true };
  const refused = { status: 409, message: expect.stringMatching(/^Tu viaje gratis ya se usó/) };
  expect(await act(passenger, '/client/ride-requests', wish)).toMatchObject(refused);

  const offers = await agenda();
  for (const { id } of offers) {
    await act(driver, `/driver/scheduled-rides/${id}/accept`, ACCEPT);
  }
  const [free, paid] = offers.map(({ id }: { id: string }) => world.reservations.get(id)!);
  const activate = (id: string, body = {}) =>
    act(passenger, `/client/scheduled-rides/${id}/activate`, body);
  expect((await mine()).find(({ id }: { id: string }) => id === free.id).freeRide).toBe(true);
  for (const _ of 'twice') {
    expect((await activate(free.id, { freeRide: true })).status).toBe(200);
  }
  const ride = world.rides.get(free.rideId)!;
  expect(await purse()).toMatchObject({ freeRidesToBook: 0, balanceUsd });
  takeStep(world, ride, 'MATCH');
  takeStep(world, ride, 'BOARD');
  takeStep(world, ride, 'COMPLETE');

  await clock.advance(58 * MINUTE);
  recordFix(world, unit, alongRoute(600));
  expect(await activate(paid.id, { freeRide: true })).toMatchObject(refused);
  expect(await purse()).toMatchObject({ balanceUsd });
  // An older app, which doesn't say whether it has shown the ride as free.
  expect((await activate(paid.id)).status).toBe(200);
  expect((await purse()).balanceUsd).toBeLessThan(balanceUsd);
  expect(await prices()).toEqual([0, 0.75]);
});

test('a quote for later needs a destination, and offers the pickups that the seats allow', async () => {
  const wanted = placesFor(new Date(service.clock.now() + 60 * MINUTE).toISOString());
  const { destinationLat: _, ...nowhere } = wanted;
  expect((await preview(nowhere)).status).toBe(400);
  const modes = async (partySize: number) => {
    const { data } = await preview({ ...wanted, partySize });
    return data.pickupOptions.map(({ mode }: { mode: string }) => mode);
  };
  expect(await modes(3)).toEqual(['WALK_TO_PICKUP']);
  expect(await modes(4)).toEqual(['WALK_TO_PICKUP', 'AUTO_DETOUR']);
  const scheduledAt = new Date(service.clock.now() + 6 * MINUTE).toISOString();
  const { data } = await preview({ ...wanted, originLng: from.lng + 0.0075, scheduledAt });
  expect(data.message).toMatch(
    /^Caminas \d+ min hasta el punto de encuentro\. Elige una hora posterior/,
  );
});
