import type { DriverFinance } from '@/domain/finance';
import { nearestOnLine, pointAlong } from '@/domain/geometry';
import type { JourneyCandidate, KeltoJourney, UnitOperation } from '@/domain/journeys';
import { routeConforms } from '@/driver/operation/map/conformance';
import type { Leg } from '@/driver/operation/map/conformance';
import { workingUnit } from '@/testing/workingUnit';

import { Clock } from '../clock';
import { Phones } from '../push/phones';
import { isOpen } from '../reservations/reservation';
import type { RideWishes } from '../rides/ride';
import {
  arriveAtPickup,
  boardPassenger,
  cancelRide,
  completeRide,
  confirmCash,
  createRide,
  matchRide,
} from '../rides/rides';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import type { Service } from '../service';
import { conversation } from '../support/tickets';
import { memoryStore } from '../testing/memoryStore';
import { signIn } from '../testing/people';
import type { Person } from '../testing/people';
import { DIRECTIONS, directionsOf } from '../town/trayectos';
import { obstacleForPromised } from './obstacle';
import { isOpen as isOpenStop } from './stops';
import { countDemand, workZones } from './workZones';

const UNIT = '/driver/units/unidad-mixta';
const ROUTE = 'trayecto-t-01';
const [there, back] = directionsOf(ROUTE);
const line = there?.line ?? [];

let service: Service;
let driver: Person;
beforeAll(async () => {
  service = await startService({ port: 0, accessTokenSeconds: 86_400 });
  driver = await signIn(service, 'mixta');
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

const post = (path: string, body: object = {}) => driver.call('POST', UNIT + path, body);
const read = async <T>(path: string): Promise<T> => (await driver.call('GET', UNIT + path)).data;
const journeyNow = () => read<KeltoJourney>('/kelto-journey');
const offers = () => read<JourneyCandidate[]>('/kelto-journey/candidates');

const drive = (index: number) => driveTo(line[index]);

async function driveTo(place: object | undefined) {
  await service.clock.advance(8000);
  await driver.call('POST', '/driver/location', {
    unitId: 'unidad-mixta',
    ...place,
    speed: 8,
    accuracy: 9,
  });
}

async function startDay(seatCapacity = 4) {
  await post('/start', { routeId: ROUTE, ...line[0] });
  return post('/kelto-journey', { targetZoneId: there?.zoneId, seatCapacity });
}

const capacity = (changes: object) =>
  driver.call('PATCH', `${UNIT}/kelto-journey/capacity`, changes);

async function owe(cents: number) {
  const { ledger } = service.world;
  const owed = -ledger.balance('driver/cuenta-mixta');
  ledger.move('deuda', 'driver/cuenta-mixta', 'kelto', cents - owed);
}

/** Requests a ride that begins at the line's point with this index. */
function ask(who: string, index: number, changes: Partial<RideWishes> = {}) {
  const meetingPoint = { ...(line[index] ?? { lat: 0, lng: 0 }), label: `Parada ${index}` };
  const wishes = sampleRide({ origin: meetingPoint, meetingPoint, ...changes });
  return createRide(service.world, `cuenta-${who}`, wishes);
}

/** A place off the line, east of its point with this index. */
function beside(index: number, degrees = 0.002) {
  const { lat, lng } = line[index] ?? { lat: 0, lng: 0 };
  return { lat, lng: lng + degrees, label: 'Parada aparte' };
}

test('a whole workday: an offer, its stops in order, the cash, the seats, the end', async () => {
  const { data: started } = await startDay(8); // the car has four seats
  expect(started).toMatchObject({ seatsAvailable: 4, stops: [], navigationPlan: null });
  expect((await startDay()).data.id).toBe(started.id);

  const ride = ask('pasajera', 20, { partySize: 2, fareUsdCents: 100, extraUsdCents: 50 });
  const [offer] = await offers();
  expect(offer).toMatchObject({ requestId: ride.id, seatsToReserve: 2, paymentAmountVes: 54.75 });
  expect(JSON.stringify(offer)).not.toContain('Parada 20'); // typed by the passenger
  await post(`/kelto-candidates/${ride.id}/accept`);
  const again = await post(`/kelto-candidates/${ride.id}/accept`);
  expect(again.data).toMatchObject({ reservedSeats: 2, seatsAvailable: 2 });

  const [pickup, dropoff] = (await journeyNow()).stops;
  expect([pickup?.type, dropoff?.type]).toEqual(['PICKUP', 'DROPOFF']);
  const stop = (id = '', action = 'arrive', body = {}) =>
    post(`/kelto-stops/${id}/${action}`, body);
  expect((await stop(dropoff?.id)).status).toBe(409);
  expect((await stop(pickup?.id, 'complete')).status).toBe(409);

  await drive(19);
  const { navigationPlan: plan } = await journeyNow();
  expect(plan).toMatchObject({ kind: 'CORRIDOR', stopId: pickup?.id });
  await stop(pickup?.id);
  expect((await journeyNow()).navigationPlan?.kind).toBe('WAIT');
  expect((await stop(pickup?.id, 'no-show', { driverDidNotPickup: false })).status).toBe(409);
  const passenger = await signIn(service, 'pasajera');
  const isAt = (place: object | undefined, accuracy = 9) =>
    passenger.call('POST', `/client/ride-requests/${ride.id}/location`, { ...place, accuracy });
  await isAt(line[20]);
  await isAt(line.at(-1));
  expect((await stop(pickup?.id, 'complete')).status).toBe(409); // the passenger is elsewhere
  await service.clock.advance(21_000); // still isn't here, although the phone has sent nothing new
  expect((await stop(pickup?.id, 'complete')).status).toBe(409);
  // A driver doesn't get closer by switching off the phone's exact position.
  await driver.call('POST', '/driver/location', {
    unitId: 'unidad-mixta',
    ...line[19],
    accuracy: 2000,
  });
  expect((await stop(pickup?.id, 'complete')).status).toBe(409);
  await isAt(line.at(-1), 900); // a vague position doesn't keep the driver from the fare
  await stop(pickup?.id, 'complete');
  expect((await stop(pickup?.id, 'complete')).status).toBe(200);
  const seats = { occupiedSeats: 2, reservedSeats: 0, seatsAvailable: 2 };
  expect(await journeyNow()).toMatchObject(seats);

  const confirm = (expectedTotalCents: number) =>
    stop(pickup?.id, 'payment/confirm', { expectedTotalCents });
  expect((await confirm(100)).status).toBe(409);
  expect((await confirm(150)).status).toBe(200);
  expect((await journeyNow()).passengers[0]?.request.paymentStatus).toBe('PAID');

  expect((await post('/kelto-journey/stop')).status).toBe(409);
  const turn = { targetZoneId: back?.zoneId };
  expect((await post('/kelto-journey/direction', turn)).status).toBe(409);
  const turnByItself = (enabled: boolean) =>
    driver.call('PATCH', `${UNIT}/kelto-journey/auto-direction`, { enabled });
  await turnByItself(false);
  await drive(line.length - 1);
  expect(await journeyNow()).toMatchObject({ targetZoneId: there?.zoneId });
  await drive(line.length - 40); // the driver remembers the drop-off only on the way back
  ask('sinunidad', line.length - 20); // the vehicle has already passed this passenger
  expect(await offers()).toEqual([]);
  await turnByItself(true);
  await stop(dropoff?.id);
  await stop(dropoff?.id, 'complete');
  // The vehicle is parked, and sends no position at which the journey could turn.
  expect(await journeyNow()).toMatchObject({
    targetZoneId: back?.zoneId,
    seatsAvailable: 4,
    completedLegs: 1,
    passengers: [{ passengerPhone: '', request: { passenger: { phone: '' } } }],
  });
  expect((await confirm(150)).status).toBe(200);
  await drive(line.length - 8);
  expect(await journeyNow()).toMatchObject({ targetZoneId: back?.zoneId, completedLegs: 1 });
  ask('sinfoto', line.length - 1, { direction: 'VUELTA' });
  expect(await offers()).toHaveLength(1);
  const { data: end } = await post('/stop');
  expect(end.summary).toMatchObject({ passengersExited: 2, grossUsd: 1.5 });
  expect(await journeyNow()).toBe('');

  const { data: next } = await startDay();
  expect(next.id).not.toBe(started.id);
  expect(await journeyNow()).toMatchObject({ id: next.id });
});

test('at one place, passengers get off first, and all who wait there are told of the arrival', async () => {
  await startDay();
  const place = { ...(line[20] ?? { lat: 0, lng: 0 }), label: 'Parada 20' };
  const leaves = ask('pasajera', 12, { destination: place, corridorDropoff: place });
  const [first, second] = [ask('sinfoto', 20), ask('sinunidad', 20)];
  for (const { id } of [leaves, first, second]) await post(`/kelto-candidates/${id}/accept`);
  const at = (stop: string, action: string, body = {}) =>
    post(`/kelto-stops/${stop}/${action}`, body);
  // The passenger who is first on the way can't be left behind.
  expect((await at(`subida-${first.id}`, 'arrive')).status).toBe(409);
  await drive(12);
  await at(`subida-${leaves.id}`, 'arrive');
  await at(`subida-${leaves.id}`, 'complete');
  expect(first.arrivedAt).toBeNull();

  await drive(20);
  const next = (await journeyNow()).stops.find(({ status }) => status === 'PENDING');
  expect(next?.id).toBe(`bajada-${leaves.id}`);
  expect((await at(`bajada-${leaves.id}`, 'arrive')).status).toBe(200);
  expect([first.phase, second.phase]).toEqual(['DRIVER_ARRIVED', 'DRIVER_ARRIVED']);
  const paid = { cashOutcome: 'RECEIVED', expectedTotalCents: 75 };
  expect((await at(`bajada-${leaves.id}`, 'complete', paid)).status).toBe(200);

  // They can get on in any order, and have the same time to come.
  expect((await at(`subida-${second.id}`, 'complete')).status).toBe(200);
  const miss = async () =>
    (await at(`subida-${first.id}`, 'no-show', { driverDidNotPickup: false })).status;
  await service.clock.advance(118_000);
  expect(await miss()).toBe(409);
  await service.clock.advance(3000);
  expect(await miss()).toBe(200);
});

test.each([
  ['there counts for everybody who gets off there', 40, ['ARRIVED', 'ARRIVED', 'PENDING']],
  ['long before it counts for one passenger', 20, ['ARRIVED', 'PENDING', 'PENDING']],
])('an arrival %s', async (_, index, statuses) => {
  await startDay();
  const to = (end: number): Partial<RideWishes> => {
    const place = { ...(line[end] ?? { lat: 0, lng: 0 }), label: `Parada ${end}` };
    return { destination: place, corridorDropoff: place };
  };
  const rides = [
    ask('pasajera', 12, to(40)),
    ask('sinfoto', 12, { ...to(40), partySize: 2 }),
    ask('sinunidad', 12, to(60)),
  ];
  for (const { id } of rides) await post(`/kelto-candidates/${id}/accept`);
  await drive(12);
  for (const ride of rides) boardPassenger(service.world, ride);
  await drive(index);
  await post(`/kelto-stops/bajada-${rides[0]?.id}/arrive`);
  const { stops } = await journeyNow();
  expect(stops.filter(({ type }) => type === 'DROPOFF').map(({ status }) => status)).toEqual(
    statuses,
  );
});

test.each([
  ['confirmed by the driver', false],
  ['detected automatically', true],
])(
  'a driver who comes back from the end for a passenger heads there again: boarding %s',
  async (_, isDetected) => {
    await startDay();
    const place = { ...(line[60] ?? { lat: 0, lng: 0 }), label: 'Parada 60' };
    const wishes: Partial<RideWishes> = {
      destination: place,
      corridorDropoff: place,
      paymentMethod: 'KELTO_BALANCE',
    };
    const { id } = ask('pasajera', 20, wishes);
    await post(`/kelto-candidates/${id}/accept`);
    await drive(line.length - 1);
    const { call } = await signIn(service, 'pasajera');
    for (const index of [20, 30]) {
      await drive(index);
      if (index === 20) await post(`/kelto-stops/subida-${id}/arrive`);
      const body = { ...line[index], accuracy: 9, autoBoardingDetection: isDetected };
      await call('POST', `/client/ride-requests/${id}/location`, body);
      if (!isDetected) await post(`/kelto-stops/subida-${id}/complete`);
    }
    ask('sinfoto', 50);
    expect(await offers()).toHaveLength(1);
    await post(`/kelto-stops/bajada-${id}/arrive`);
    expect((await post(`/kelto-stops/bajada-${id}/complete`)).status).toBe(200);
    expect(await journeyNow()).toMatchObject({ targetZoneId: there?.zoneId });
  },
);

test('only the way to an accepted stop off the line and back counts as an authorised detour', async () => {
  await startDay();
  const { id } = ask('pasajera', 8, { meetingPoint: beside(8) });
  await post(`/kelto-candidates/${id}/accept`);
  for (const place of [line[8], beside(8)]) await driveTo(place);
  for (const action of ['arrive', 'complete']) await post(`/kelto-stops/subida-${id}/${action}`);
  const off = async () => (await read<UnitOperation>('/operation')).keltoMotion;
  await drive(8);
  const { authorizedDetourMeters, otherOffRouteMeters } = await off();
  expect(authorizedDetourMeters).toBeGreaterThan(200);
  expect(otherOffRouteMeters).toBe(0);
  await drive(10);
  await driveTo(beside(10));
  expect(await off()).toMatchObject({ authorizedDetourMeters });
  expect((await off()).otherOffRouteMeters).toBeGreaterThan(200);
});

test('a vehicle without air conditioning isn’t offered passengers who pay for it', async () => {
  const { units } = service.world;
  units.update(units.get('unidad-mixta')!, { hasAirConditioning: false });
  await post('/start', { routeId: ROUTE, ...line[0] });
  await post('/kelto-journey', { targetZoneId: there?.zoneId, airConditioningEnabled: true });
  ask('pasajera', 20, { comfort: 'AIR' });
  expect(await offers()).toEqual([]);
});

test.each([
  ['the driver, who was never there', [], 'DRIVER', /no pudo recogerte/],
  ['the passenger, for whom the driver waited', [19], 'PASSENGER', /no abordaste/],
  ['the passenger, even after the driver has driven on', [19, 40], 'PASSENGER', /no abordaste/],
])('a missed ride counts against %s', async (_, way, missedBy, reason) => {
  await startDay();
  const ride = ask('pasajera', 20);
  await post(`/kelto-candidates/${ride.id}/accept`);
  await drive(5);
  await post(`/kelto-stops/subida-${ride.id}/arrive`);
  await service.clock.advance(121_000);
  for (const index of way) await drive(index);
  const miss = () => post(`/kelto-stops/subida-${ride.id}/no-show`, { driverDidNotPickup: false });
  // If the driver reported the arrival too early, the passenger's time begins only when the driver
  // is there.
  expect((await miss()).status).toBe(way.length > 0 ? 409 : 200);
  await service.clock.advance(121_000);
  expect([(await miss()).status, (await miss()).status]).toEqual([200, 200]);
  expect(ride).toMatchObject({ missedBy, endReason: expect.stringMatching(reason) });
  const { call } = await signIn(service, 'pasajera');
  const { cancellations } = (await call('GET', '/client/reputation')).data;
  expect(cancellations).toBe(missedBy === 'DRIVER' ? 0 : 1);
});

test('a passenger whose ride was requested by a phone at home can get on, but only at the stop', async () => {
  await startDay();
  const ride = ask('pasajera', 20);
  await post(`/kelto-candidates/${ride.id}/accept`);
  const { call } = await signIn(service, 'pasajera');
  const tell = async (place: object) => {
    await service.clock.advance(1000);
    const body = { accuracy: 9, dropoffDetection: ride.boardedAt !== null, ...place };
    await call('POST', `/client/ride-requests/${ride.id}/location`, body);
  };
  const tellHome = () => tell({ ...line.at(-1) });
  await tellHome();
  // The person who requested the ride brings the passenger to the stop, and drives home again.
  await tell({ ...line[30], accuracy: 400 });
  await tell({ ...line[20] });
  await tellHome();
  const step = (name: string) => post(`/kelto-stops/subida-${ride.id}/${name}`);
  await drive(5);
  await step('arrive');
  expect((await step('complete')).status).toBe(409);
  await drive(20);
  const gotOn = { ...ride };
  expect((await step('complete')).status).toBe(200);
  // The phone at home doesn't suggest that they have got off, either.
  for (let time = 0; time < 3; time += 1) await tellHome();
  expect(ride).toMatchObject({ status: 'PICKED_UP', dropoffSuggestedAt: null });

  // Some drivers confirm the boarding only after they have driven on.
  service.world.rides.update(ride, gotOn);
  await drive(45);
  expect((await step('complete')).status).toBe(200);
});

test.each([
  ['hasn’t come by yet', 5, /Todavía no has pasado/],
  ['has driven past them', 45, /pasajero está lejos/],
])('a driver who reports a boarding, but %s, is told so', async (_, index, message) => {
  await startDay();
  const ride = ask('pasajera', 20);
  await post(`/kelto-candidates/${ride.id}/accept`);
  await drive(index);
  const { call } = await signIn(service, 'pasajera');
  await call('POST', `/client/ride-requests/${ride.id}/location`, { ...line[20], accuracy: 9 });
  const stop = `/kelto-stops/subida-${ride.id}`;
  await post(`${stop}/arrive`);
  expect(await post(`${stop}/complete`)).toMatchObject({
    status: 409,
    message: expect.stringMatching(message),
  });
});

describe('after a power cut', () => {
  async function cutPower(arrives = true) {
    await startDay();
    const ride = ask('pasajera', 20);
    await post(`/kelto-candidates/${ride.id}/accept`);
    const { call } = await signIn(service, 'pasajera');
    await service.clock.advance(40 * 60_000);
    await drive(5); // on the next round
    if (arrives) await post(`/kelto-stops/subida-${ride.id}/arrive`);
    return { ride, call };
  }

  test.each([
    ['who has got off elsewhere', line.at(-1), 200],
    ['whose phone shares no position', null, 200],
    ['who still waits at the meeting point', line[20], 409],
  ])('a driver reports having driven a passenger %s', async (_, place, status) => {
    const { ride, call } = await cutPower();
    const path = `/client/ride-requests/${ride.id}/location`;
    const capturedAt = new Date(service.clock.now() - 3000).toISOString();
    if (place) await call('POST', path, { ...place, accuracy: 9, capturedAt });
    expect((await post(`/kelto-stops/subida-${ride.id}/complete`)).status).toBe(status);
  });

  test('a passenger who put their phone away before the driver fell silent isn’t charged', async () => {
    await startDay();
    const ride = ask('pasajera', 20);
    await post(`/kelto-candidates/${ride.id}/accept`);
    const { call } = await signIn(service, 'pasajera');
    const inOtherBus = { ...line.at(-1), accuracy: 9 };
    for (let minute = 0; minute < 24; minute += 1) {
      await service.clock.advance(60_000);
      if (minute < 12) await drive(3);
      else await call('POST', `/client/ride-requests/${ride.id}/location`, inOtherBus);
    }
    await drive(5);
    await post(`/kelto-stops/subida-${ride.id}/arrive`);
    expect((await post(`/kelto-stops/subida-${ride.id}/complete`)).status).toBe(409);
  });

  test('a passenger is notified of an arrival only once the vehicle’s position is known', async () => {
    await startDay();
    await drive(5);
    const ride = ask('pasajera', 20);
    await post(`/kelto-candidates/${ride.id}/accept`);
    await service.clock.advance(40 * 60_000);
    await post(`/kelto-stops/subida-${ride.id}/arrive`);
    expect(ride).toMatchObject({ phase: 'MATCHED', arrivedAt: expect.any(Number) });
    await drive(20);
    expect(ride).toMatchObject({ phase: 'DRIVER_ARRIVED', isArrivalFalse: false });
  });

  test.each([
    ['the driver didn’t find the passenger', { driverDidNotPickup: false }],
    ['the driver didn’t pick the passenger up', { driverDidNotPickup: true }],
    ['the passenger cancels', null],
  ])('nobody is at fault if %s', async (_, report) => {
    const { ride, call } = await cutPower(report !== null);
    if (report) {
      await service.clock.advance(121_000);
      await post(`/kelto-stops/subida-${ride.id}/no-show`, report);
    } else {
      await call('DELETE', `/client/ride-requests/${ride.id}`);
    }
    expect(ride).toMatchObject({ missedBy: null, endedAt: expect.any(Number) });
    const { data } = await call('GET', '/client/reputation');
    expect(data.cancellations).toBe(0);
  });
});

describe.each([
  ['no position', null],
  ['only an approximate position', 900],
])('a passenger whose phone sends %s', (_, accuracy) => {
  async function accepted(changes: Partial<RideWishes> = {}) {
    await startDay();
    await drive(0);
    const ride = ask('pasajera', 20, { paymentMethod: 'KELTO_BALANCE', ...changes });
    await post(`/kelto-candidates/${ride.id}/accept`);
    if (accuracy) {
      const { call } = await signIn(service, 'pasajera');
      const place = { ...line.at(-1), accuracy };
      await call('POST', `/client/ride-requests/${ride.id}/location`, place);
    }
    const press = async (step: string) =>
      (await post(`/kelto-stops/subida-${ride.id}/${step}`)).status;
    return { ride, press };
  }

  test('doesn’t pay a driver who never comes, but one who comes after all', async () => {
    const { press } = await accepted();
    for (const index of [5, 6, 5]) {
      await drive(index);
      expect([await press('arrive'), await press('complete')]).toEqual([200, 409]);
      await service.clock.advance(30_000);
    }
    await drive(20);
    expect(await press('complete')).toBe(200);
  });

  const aside = { ...line[20]!, lng: line[20]!.lng + 0.009, label: 'Casa' };
  const vague = (index: number) =>
    driver.call('POST', '/driver/location', {
      unitId: 'unidad-mixta',
      ...line[index],
      accuracy: 400,
    });
  test.each<[string, Partial<RideWishes>, () => unknown, () => unknown]>([
    ['only reports it further on', {}, () => drive(20), () => drive(45)],
    [
      'fetched them far from the line',
      { meetingPoint: aside },
      () => driveTo(aside),
      () => drive(15),
    ],
    [
      'has an inaccurate position',
      {},
      async () => {
        for (const index of [5, 10, 15, 20]) {
          await service.clock.advance(20_000);
          await vague(index);
        }
      },
      () => vague(21),
    ],
    ['had no connection on the way', {}, () => service.clock.advance(240_000), () => {}],
    ['met them long before their stop', {}, () => drive(8), () => drive(25)],
  ])('can get on if the driver %s', async (_name, changes, come, goOn) => {
    const { ride, press } = await accepted(changes);
    await come();
    expect(await press('arrive')).toBe(200);
    await goOn();
    expect(await press('complete')).toBe(200);
    expect(ride).toMatchObject({ status: 'PICKED_UP', paymentStatus: 'PAID' });
  });
});

test('a passenger whose boarding was refused doesn’t hold up the others', async () => {
  await startDay();
  const [ride, other] = [ask('pasajera', 20), ask('sinfoto', 50)];
  for (const { id } of [ride, other]) await post(`/kelto-candidates/${id}/accept`);
  const { call } = await signIn(service, 'pasajera');
  const at = ({ id }: typeof ride, step: string) => post(`/kelto-stops/subida-${id}/${step}`);
  const nextAfter = async (...indexes: number[]) => {
    for (const index of indexes) {
      await call('POST', `/client/ride-requests/${ride.id}/location`, { ...line[17], accuracy: 9 });
      await drive(index);
    }
    return (await journeyNow()).stops.find(isOpenStop)?.id;
  };
  await drive(20);
  await at(ride, 'arrive');
  // The driver forgets to press "Se montó", and is led on nevertheless.
  expect(await nextAfter(30, 40)).toBe(`subida-${ride.id}`);
  const { navigationPlan: plan } = await journeyNow();
  expect(plan).toMatchObject({ stopId: `subida-${other.id}` });
  expect((await at(ride, 'complete')).status).toBe(409);
  expect(await nextAfter(50)).toBe(`subida-${other.id}`);
  // With a new id, the phone reports the arrival again, which the app had to ignore until now.
  const { navigationPlan: newPlan } = await journeyNow();
  expect(newPlan).toMatchObject({ stopId: `subida-${other.id}` });
  expect(newPlan).not.toMatchObject({ id: plan && 'id' in plan && plan.id });
  for (const step of ['arrive', 'complete']) expect((await at(other, step)).status).toBe(200);
  // If the passenger was left behind after all, they are picked up first.
  expect(await nextAfter(22)).toBe(`subida-${ride.id}`);
  expect((await at(ride, 'complete')).status).toBe(200);
});

test('a driver who forgets to confirm two boardings isn’t led back to the second, but on', async () => {
  await startDay();
  const [ride, other] = [ask('pasajera', 20), ask('sinfoto', 22)];
  for (const { id } of [ride, other]) await post(`/kelto-candidates/${id}/accept`);
  await drive(20);
  await post(`/kelto-stops/subida-${ride.id}/arrive`);
  for (const index of [22, 25]) await drive(index);
  expect((await journeyNow()).navigationPlan?.kind).toBe('WAIT');
  const next = ask('sinunidad', 50);
  await post(`/kelto-candidates/${next.id}/accept`);
  const plan = { stopId: `subida-${next.id}` };
  const { navigationPlan, stops } = await journeyNow();
  expect(navigationPlan).toMatchObject(plan);
  // The app shows where the driver is led by the order of the stops.
  const open = stops.filter(isOpenStop).map(({ requestId }) => requestId);
  expect(open.slice(0, 2)).toEqual([ride.id, next.id]);
});

test('near another stop, a passenger whom the driver has passed comes last', async () => {
  await startDay();
  const anywhere = { destination: { label: 'Parada libre' }, corridorDropoff: null };
  const [passed, other] = [ask('pasajera', 20), ask('sinfoto', 50, anywhere)];
  for (const { id } of [passed, other]) await post(`/kelto-candidates/${id}/accept`);
  const at = async ({ id }: typeof passed, step: string) =>
    (await post(`/kelto-stops/subida-${id}/${step}`)).status;
  const next = async () => (await journeyNow()).stops.find(isOpenStop)?.id;
  // The driver may only have forgotten to press the buttons.
  for (const index of [20, 35]) await drive(index);
  expect(await next()).toBe(`subida-${passed.id}`);
  await drive(50);
  expect(await next()).toBe(`subida-${other.id}`);
  expect(await at(passed, 'arrive')).toBe(409);
  for (const step of ['arrive', 'complete']) expect(await at(other, step)).toBe(200);
  // They may get off anywhere, so no stop of theirs puts off the forgotten one again.
  service.world.rides.update(other, { phase: 'NEAR_DESTINATION' });
  for (const step of ['arrive', 'complete']) expect(await at(passed, step)).toBe(200);
  expect(passed).toMatchObject({ status: 'PICKED_UP', isMissed: false });
});

test('near another pickup, a passenger whose phone tells nothing isn’t confirmed instead', async () => {
  await startDay();
  const [absent, other] = [ask('pasajera', 20), ask('sinfoto', 26)];
  for (const { id } of [absent, other]) await post(`/kelto-candidates/${id}/accept`);
  await drive(20);
  await post(`/kelto-stops/subida-${absent.id}/arrive`);
  const next = async () => (await journeyNow()).stops.find(isOpenStop)?.id;
  await drive(22);
  expect(await next()).toBe(`subida-${absent.id}`);
  await drive(26);
  expect(await next()).toBe(`subida-${other.id}`);
  // Some drivers wait for a reserved passenger further on, in the shade.
  service.world.rides.update(absent, { agreedAt: service.clock.now() + 60_000 });
  expect(await next()).toBe(`subida-${absent.id}`);
});

test('a driver who hasn’t come yet can’t confirm a boarding, however long the passenger has waited', async () => {
  await startDay();
  const ride = ask('pasajera', 20);
  await post(`/kelto-candidates/${ride.id}/accept`);
  const { call } = await signIn(service, 'pasajera');
  await call('POST', `/client/ride-requests/${ride.id}/location`, { ...line[20], accuracy: 9 });
  await service.clock.advance(300_000);
  await drive(5);
  await post(`/kelto-stops/subida-${ride.id}/arrive`);
  expect((await post(`/kelto-stops/subida-${ride.id}/complete`)).status).toBe(409);
  await drive(20);
  expect((await post(`/kelto-stops/subida-${ride.id}/complete`)).status).toBe(200);
});

test.each([
  ['further on, even if the first stop was a little behind the vehicle', 0, [20]],
  ['on the way back from the end', 30, [line.length - 1, 10]],
])('a driver can still confirm a boarding %s', async (_, pickup, way) => {
  await startDay();
  await drive(2);
  const ride = ask('pasajera', pickup);
  await post(`/kelto-candidates/${ride.id}/accept`);
  const { call } = await signIn(service, 'pasajera');
  await call('POST', `/client/ride-requests/${ride.id}/location`, { ...line[pickup], accuracy: 9 });
  await drive(pickup);
  // The passenger's phone is in a pocket, and sends no other position.
  await service.clock.advance(120_000);
  for (const index of way) await drive(index);
  await post(`/kelto-stops/subida-${ride.id}/arrive`);
  expect((await post(`/kelto-stops/subida-${ride.id}/complete`)).status).toBe(200);
});

test('a first position from inside the vehicle shows that the ride is for the passenger', async () => {
  await startDay();
  const ride = ask('pasajera', 20);
  await post(`/kelto-candidates/${ride.id}/accept`);
  await drive(20);
  await post(`/kelto-stops/subida-${ride.id}/arrive`);
  await drive(45);
  const { call } = await signIn(service, 'pasajera');
  const place = { ...line[45], accuracy: 9 };
  await call('POST', `/client/ride-requests/${ride.id}/location`, place);
  expect(ride.isForOther).toBe(false);
  expect((await post(`/kelto-stops/subida-${ride.id}/complete`)).status).toBe(200);
});

test.each([
  ['before', false],
  ['after', true],
])(
  'a phone at home that reports %s the passenger’s own doesn’t change where they can get on',
  async (_, isLast) => {
    await startDay();
    const ride = ask('pasajera', 20);
    await post(`/kelto-candidates/${ride.id}/accept`);
    const places = [line[20], line.at(-1)];
    for (const place of isLast ? places : places.toReversed()) {
      await service.clock.advance(1000);
      const { call } = await signIn(service, 'pasajera');
      const body = { ...place, accuracy: 9 };
      await call('POST', `/client/ride-requests/${ride.id}/location`, body);
    }
    await drive(20);
    await post(`/kelto-stops/subida-${ride.id}/arrive`);
    await drive(45);
    expect((await post(`/kelto-stops/subida-${ride.id}/complete`)).status).toBe(409);
    await drive(20);
    expect((await post(`/kelto-stops/subida-${ride.id}/complete`)).status).toBe(200);
  },
);

test('a drop-off reported too early is no arrival for those who wait there, and stops no offers', async () => {
  await startDay();
  const place = { ...(line[40] ?? { lat: 0, lng: 0 }), label: 'Parada 40' };
  const leaves = ask('pasajera', 12, { destination: place, corridorDropoff: place });
  const waits = ask('sinfoto', 40);
  for (const { id } of [leaves, waits]) await post(`/kelto-candidates/${id}/accept`);
  await drive(12);
  for (const step of ['arrive', 'complete']) await post(`/kelto-stops/subida-${leaves.id}/${step}`);
  expect((await post(`/kelto-stops/bajada-${leaves.id}/arrive`)).status).toBe(200);
  ask('sinunidad', 50);
  expect(await offers()).toHaveLength(1);
  await drive(40);
  expect(waits.arrivedAt).toBeNull();
  expect(await offers()).toEqual([]);
});

test('the driver sees the name of the drop-off, not of the destination that the passenger walks to', async () => {
  await startDay();
  const corridorDropoff = line[40]!;
  const destination = {
    lat: corridorDropoff.lat,
    lng: corridorDropoff.lng + 0.007,
    label: 'Hospital',
  };
  const { id } = ask('pasajera', 12, { destination, corridorDropoff });
  const [offer] = await offers();
  const { id: toTheDoor } = ask('sinfoto', 30);
  for (const each of [id, toTheDoor]) await post(`/kelto-candidates/${each}/accept`);
  const { stops } = await journeyNow();
  const labelOf = (ride: string) => stops.find((stop) => stop.id === `bajada-${ride}`)?.label;
  expect(labelOf(id)).toBe(offer?.dropoff.label);
  expect(labelOf(toTheDoor)).toBe(sampleRide().destination.label);

  await drive(12);
  for (const step of ['arrive', 'complete']) await post(`/kelto-stops/subida-${id}/${step}`);
  await post(`/kelto-stops/subida-${toTheDoor}/no-show`, { driverDidNotPickup: true });
  const { navigationPlan, passengers } = await journeyNow();
  expect(passengers[0]?.request).toMatchObject({ id, destinationLabel: offer?.dropoff.label });
  expect(navigationPlan).toMatchObject({ stopId: `bajada-${id}`, label: offer?.dropoff.label });
});

test('a driver never reads the name of a home where the vehicle doesn’t go', async () => {
  await startDay();
  const corridorDropoff = line[40]!;
  const { id } = ask('pasajera', 12, {
    origin: { ...beside(12), label: 'Casa de Ana' },
    destination: { ...beside(40, 0.007), label: 'Casa de Luz' },
    corridorDropoff,
    paymentMethod: 'CASH',
  });
  await post(`/kelto-candidates/${id}/accept`);
  await drive(12);
  for (const step of ['arrive', 'complete']) await post(`/kelto-stops/subida-${id}/${step}`);
  const journey = await journeyNow();
  expect(journey.passengers).toHaveLength(1);

  await drive(40);
  await post(`/kelto-stops/bajada-${id}/arrive`);
  const cash = { cashOutcome: 'NOT_RECEIVED', expectedTotalCents: 75 };
  await post(`/kelto-stops/bajada-${id}/complete`, cash);
  const [ticket] = service.world.ticketsOfAccount('cuenta-mixta').slice(-1);
  expect(ticket?.rideId).toBe(id);
  const { data: pending } = await driver.call('GET', '/driver/ratings/pending');
  expect(pending[0]).toMatchObject({ id, destinationLabel: expect.any(String) });
  await driver.call('POST', `/driver/ride-payment-incidents/${id}/confirm`, {
    expectedTotalCents: 75,
  });
  const { movements } = (await driver.call('GET', '/driver/finance')).data as DriverFinance;
  expect(movements[0]).toMatchObject({ requestId: id, type: 'KELTO_RIDE_SETTLEMENT' });
  expect(JSON.stringify([journey, ticket, pending, movements])).not.toMatch(/Casa de/);
});

test('a passenger who hasn’t got on can neither be dropped off nor pay', async () => {
  await startDay();
  const { label } = sampleRide().destination;
  const ride = ask('pasajera', 12, { destination: { label }, corridorDropoff: null });
  await post(`/kelto-candidates/${ride.id}/accept`);
  const body = { regularize: true, cashOutcome: 'RECEIVED', expectedTotalCents: 75 };
  expect((await post(`/kelto-stops/bajada-${ride.id}/flexible-dropoff`, body)).status).toBe(409);
  expect(ride).toMatchObject({ status: 'MATCHED', paymentStatus: 'DUE' });
});

test.each<[string, boolean, Partial<RideWishes>, number]>([
  ['ahead', true, {}, 20],
  ['behind the vehicle', false, {}, 5],
  ['in the other direction', false, { direction: 'VUELTA' }, 20],
  ['with more people than seats', false, { partySize: 4 }, 20],
  ['without air conditioning', false, { comfort: 'NO_AIR' }, 20],
  ['for another unit only', false, { aimedUnitId: 'unidad-sinfoto' }, 20],
  ['for this unit only', true, { aimedUnitId: 'unidad-mixta' }, 20],
  ['for the whole unit', true, { exclusive: true }, 20],
  ['for the whole unit with four people', false, { exclusive: true, partySize: 4 }, 20],
  ['by a passenger who has just left this unit', false, { excludedUnitId: 'unidad-mixta' }, 20],
])('a ride %s is offered: %s', async (_, isOffered, changes, index) => {
  await startDay(3);
  await drive(10);
  ask('pasajera', index, changes);
  expect(await offers()).toHaveLength(Number(isOffered));
});

test.each<[string, () => Promise<unknown>]>([
  ['is full', () => post(`/kelto-candidates/${ask('sinfoto', 30, { partySize: 3 }).id}/accept`)],
  [
    'is marked as full',
    () => driver.call('PATCH', `${UNIT}/kelto-journey/capacity`, { manualFull: true }),
  ],
  ['pauses', () => post('/pause')],
  ['has passed the passenger', () => drive(35)],
  ['ends its workday', () => post('/stop')],
])('the search for one chosen unit ends once it %s', async (_, change) => {
  await startDay();
  service.world.ledger.move('regalo', 'kelto', 'wallet/cuenta-pasajera', 500);
  const held = { fareUsdCents: 150, paymentMethod: 'KELTO_BALANCE' } as const;
  const mine = ask('pasajera', 20, { ...held, partySize: 2, aimedUnitId: 'unidad-mixta' });
  const other = ask('postulante', 20, { partySize: 2 });
  await change();
  expect(mine).toMatchObject({ status: 'EXPIRED', paymentStatus: 'REFUNDED' });
  const passenger = await signIn(service, 'pasajera');
  const { data: notices } = await passenger.call('GET', '/client/notifications');
  expect(notices[0].message).toBe('El conductor no pudo recogerte. Puedes intentarlo de nuevo.');
  expect(other.status).toBe('SEARCHING');
});

test('only one driver gets a passenger, and a private ride reserves the whole unit', async () => {
  await startDay();
  const other = await signIn(service, 'sinfoto');
  const second = '/driver/units/unidad-sinfoto';
  await other.call('POST', `${second}/start`, { routeId: ROUTE, ...line[0] });
  await other.call('POST', `${second}/kelto-journey`, { targetZoneId: there?.zoneId });
  const ride = ask('pasajera', 20, { exclusive: true });
  expect(await offers()).toMatchObject([{ partySize: 4, riderCount: 1, seatsToReserve: 4 }]);
  const accept = `/kelto-candidates/${ride.id}/accept`;
  expect((await post(accept)).data).toMatchObject({ reservedSeats: 4, seatsAvailable: 0 });
  expect((await other.call('POST', second + accept)).status).toBe(409);
  expect(ride.unitId).toBe('unidad-mixta');
});

describe('with another driver on the trayecto', () => {
  /** A walk of four minutes from the line's point with index 30. */
  const aside = { lat: line[30]!.lat, lng: line[30]!.lng + 0.003, label: 'Casa' };
  let others: () => Promise<readonly JourneyCandidate[]>;

  /** Puts the vehicles on the line at the points with these indexes. */
  async function drivesAt(ours: number, theirs: number) {
    await startDay();
    await drive(ours);
    const other = await signIn(service, 'sinfoto');
    const unit = '/driver/units/unidad-sinfoto';
    await other.call('POST', `${unit}/start`, { routeId: ROUTE, ...line[theirs] });
    await other.call('POST', `${unit}/kelto-journey`, { targetZoneId: there?.zoneId });
    others = async () => (await other.call('GET', `${unit}/kelto-journey/candidates`)).data;
  }
  const counts = async () => [(await offers()).length, (await others()).length];

  test('the nearest one is asked first, and the next after 20 seconds', async () => {
    await drivesAt(12, 20);
    ask('pasajera', 30);
    expect(await counts()).toEqual([0, 1]);
    await service.clock.advance(20_000);
    expect(await counts()).toEqual([1, 1]);
  });

  test('the others are asked 20 seconds after the vehicle that an automatic request found', async () => {
    await drivesAt(12, 20);
    ask('pasajera', 30, { isAutomatic: true, aimedUnitId: 'unidad-mixta' });
    expect(await counts()).toEqual([1, 0]);
    await service.clock.advance(21_000);
    expect(await counts()).toEqual([1, 1]);
  });

  test('the next one is asked at once if the nearest refuses', async () => {
    await drivesAt(20, 12);
    const { id } = ask('pasajera', 30);
    expect(await counts()).toEqual([1, 0]);
    await post(`/kelto-candidates/${id}/reject`);
    await service.clock.advance(1000);
    expect(await counts()).toEqual([0, 1]);
  });

  test('one who has been asked keeps the request, even if another comes nearer', async () => {
    await drivesAt(20, 12);
    const { id } = ask('pasajera', 30);
    expect(await counts()).toEqual([1, 0]);
    await drive(10);
    await service.clock.advance(2000);
    expect(await counts()).toEqual([1, 1]);
    expect((await post(`/kelto-candidates/${id}/accept`)).status).toBe(200);
  });

  test.each<[string, Partial<RideWishes>, [number, number]]>([
    ['can’t reach', {}, [0, 0]],
    ['has chosen', { aimedUnitId: 'unidad-mixta' }, [1, 0]],
    ['lets come to their door', { pickupMode: 'AUTO_DETOUR' }, [1, 1]],
    ['has reserved, but whose driver isn’t coming', { agreedAt: 0 }, [1, 1]],
  ])('a vehicle that the passenger %s', async (_, changes, expected) => {
    await drivesAt(28, 25);
    ask('pasajera', 30, { origin: aside, ...changes });
    await service.clock.advance(25_000);
    expect(await counts()).toEqual(expected);
  });

  test('a driver whose phone is silent is asked last', async () => {
    await drivesAt(20, 12);
    await driver.call('POST', '/driver/location', {
      unitId: 'unidad-mixta',
      ...line[20],
      speed: 12,
      accuracy: 9,
    });
    await service.clock.advance(100_000);
    ask('pasajera', 30);
    const { heard } = [...service.world.journeyMoments.values()][0]!;
    await service.clock.advance(1000);
    expect(heard.size).toBe(0);
    await service.clock.advance(20_000);
    expect(heard.size).toBe(1);
  });

  test('a vehicle that would have to wait for long is asked last', async () => {
    // They would have to wait for 110 and 40 seconds.
    await drivesAt(36, 25);
    const meetingPoint = { ...line[60]!, label: 'Parada' };
    ask('pasajera', 60, { origin: { ...meetingPoint, lng: meetingPoint.lng + 0.0028 } });
    expect(await counts()).toEqual([0, 1]);
  });
});

test('a driver on a break, or at the limit of their debt, gets no offers', async () => {
  await startDay();
  ask('pasajera', 60);
  await post('/pause');
  expect(await offers()).toEqual([]);
  await post('/resume');
  await service.clock.advance(1000);
  await owe(3000 - 15);
  expect(await offers()).toHaveLength(1);
  // The cash for this ride will bring a commission of 15 cents.
  await post(`/kelto-candidates/${ask('sinfoto', 30).id}/accept`);
  expect(await offers()).toEqual([]);
});

test('a driver learns once that their debt keeps passengers away, after the last has got off', async () => {
  const { world, clock } = service;
  const pushed = jest.spyOn(Phones.prototype, 'push');
  const told = () =>
    pushed.mock.calls.filter(([, , { title }]) => title === 'Sin margen para nuevas solicitudes');
  const isBlocked = async () => (await read<UnitOperation>('/operation')).receivingBlocked;
  await startDay();
  const rides = [ask('pasajera', 30), ask('sinfoto', 30)];
  for (const { id } of rides) await post(`/kelto-candidates/${id}/accept`);
  // The limit is 30 dollars.
  await owe(2999);
  for (const ride of rides) {
    await clock.advance(2000);
    expect(told()).toHaveLength(0);
    expect(await isBlocked()).toBe(false);
    arriveAtPickup(world, ride);
    boardPassenger(world, ride);
    confirmCash(world, ride);
    completeRide(world, ride);
  }
  await clock.advance(60_000);
  expect(told()).toMatchObject([['cuenta-mixta', 'driver', { data: { type: 'DEBT_LIMIT' } }]]);
  expect(await isBlocked()).toBe(true);
  pushed.mockRestore();
});

test('only a driver in debt reads that it keeps their reserved passenger away', async () => {
  await startDay();
  const { world } = service;
  const ride = ask('pasajera', 60);
  const why = (comfort: RideWishes['comfort']) =>
    obstacleForPromised(world, world.units.get('unidad-mixta'), { ...ride, comfort });
  expect([why('ANY'), why('NO_AIR')]).toEqual([null, 'OTHER_AIR']);
  await owe(3000);
  expect(why('ANY')).toBe('IN_DEBT');
});

test('a driver whose debt reaches its limit with late cash learns that no passengers will come', async () => {
  const pushed = jest.spyOn(Phones.prototype, 'push');
  const told = () =>
    pushed.mock.calls.filter(([, , { title }]) => title === 'Sin margen para nuevas solicitudes');
  await startDay();
  const ride = await takeAboard();
  completeRide(service.world, ride);
  await owe(2999);
  expect(told()).toHaveLength(0);
  await driver.call('POST', `/driver/ride-payment-incidents/${ride.id}/confirm`, {
    expectedTotalCents: 75,
  });
  expect(told()).toHaveLength(1);
  pushed.mockRestore();
});

test('a vague position neither moves the vehicle nor turns its journey, but a browser’s does', async () => {
  await startDay();
  await driver.call('PATCH', `${UNIT}/kelto-journey/auto-direction`, { enabled: true });
  await drive(20);
  const tell = async (index: number, accuracy: number, seconds = 120) => {
    await service.clock.advance(seconds * 1000);
    const place = { unitId: 'unidad-mixta', ...line.at(index), accuracy };
    await driver.call('POST', '/driver/location', place);
  };
  await tell(-1, 2500, 2);
  expect(service.world.fixes.get('unidad-mixta')).toMatchObject({ lat: line[20]?.lat });
  expect(await journeyNow()).toMatchObject({ targetZoneId: there?.zoneId, completedLegs: 0 });
  const ride = ask('pasajera', 40);
  await post(`/kelto-candidates/${ride.id}/accept`);
  await tell(40, 100);
  expect(ride.phase).toBe('DRIVER_NEAR');
  await post(`/kelto-stops/subida-${ride.id}/no-show`, { driverDidNotPickup: true });
  await tell(-1, 100);
  expect(await journeyNow()).toMatchObject({ targetZoneId: back?.zoneId, completedLegs: 1 });
});

test.each([true, false])(
  'a full unit has seats again at the end of its direction, until it fills up there (turns by itself: %s)',
  async (enabled) => {
    await startDay();
    await driver.call('PATCH', `${UNIT}/kelto-journey/auto-direction`, { enabled });
    const isFull = async () => (await journeyNow()).manualFull;
    await capacity({ manualFull: true });
    await drive(60);
    expect(await isFull()).toBe(true);
    let changes = 0;
    service.world.onEvent(({ type }) => {
      if (type === 'journey-changed') changes += 1;
    });
    await drive(line.length - 1);
    expect(await isFull()).toBe(false);
    expect(changes).toBeGreaterThan(0); // the driver's app loads the journey again

    // People without the app fill it for the way back.
    await capacity({ manualFull: true });
    // Near the edge of the zone around the end, it may seem to leave and to arrive again.
    for (const meters of [340, 420, 340])
      await driveTo(pointAlong(line, (there?.lengthMeters ?? 0) - meters));
    await post('/kelto-journey/direction', { targetZoneId: back?.zoneId });
    for (const index of [1, 20]) await drive(line.length - index);
    expect(await isFull()).toBe(true);
  },
);

test.each([
  { metersToEnd: 0, accuracy: 120, manualFull: true },
  { metersToEnd: 160, accuracy: 200, manualFull: true },
  { metersToEnd: 340, accuracy: 150, manualFull: false },
])(
  'a unit marked as full with a vague position only stays full if it is probably at the end: %o',
  async ({ metersToEnd, accuracy, manualFull }) => {
    await startDay();
    await drive(60);
    await service.clock.advance(5 * 60_000);
    const place = pointAlong(line, (there?.lengthMeters ?? 0) - metersToEnd);
    await driver.call('POST', '/driver/location', { unitId: 'unidad-mixta', ...place, accuracy });
    await capacity({ manualFull: true });
    for (const index of [2, 6, 10]) await drive(line.length - index);
    expect(await journeyNow()).toMatchObject({ targetZoneId: back?.zoneId, manualFull });
  },
);

test('a full unit has seats again at the other end, even if its last drop-off wasn’t confirmed before', async () => {
  await startDay();
  await takeAboard();
  await drive(line.length - 1);
  await capacity({ manualFull: true });
  const isFull = async () => (await journeyNow()).manualFull;
  for (const index of [80, 50, 20]) await drive(index);
  expect(await isFull()).toBe(true);
  for (const index of [10, 1]) await drive(index);
  expect(await isFull()).toBe(false);
});

test('a driver who confirms the last drop-off only at the other end is offered who waits there', async () => {
  await startDay();
  for (const index of [0, 6]) await drive(index);
  const ride = await takeAboard();
  for (const index of [line.length - 1, 50, 6, 3]) await drive(index);
  completeRide(service.world, ride);
  await drive(1);
  const waiting = ask('sinfoto', 10);
  expect(await offers()).toMatchObject([{ requestId: waiting.id }]);
});

test('a driver who chooses the same direction again at its end keeps it until they are back there', async () => {
  await startDay();
  const end = line.length - 1;
  await drive(end);
  await post('/kelto-journey/direction', { targetZoneId: there?.zoneId });
  for (const index of [end - 1, end - 6, end - 12, end - 18, end - 24, 50]) {
    await drive(index);
    expect(await journeyNow()).toMatchObject({ targetZoneId: there?.zoneId, completedLegs: 1 });
  }
  await drive(end);
  expect(await journeyNow()).toMatchObject({ targetZoneId: back?.zoneId, completedLegs: 2 });
});

/** Where the journey heads once the vehicle has driven to these points of its line. */
async function headsAfter(...indexes: number[]) {
  for (const index of indexes) {
    await service.clock.advance(20_000);
    await drive(index);
  }
  return (await journeyNow()).targetZoneId;
}

test('a driver who has come back from the end for somebody may turn before the end', async () => {
  await startDay();
  await drive(line.length - 1);
  await post('/kelto-journey/direction', { targetZoneId: there?.zoneId });
  expect(await headsAfter(90, 80, 70, 60, 50, 60, 70)).toBe(there?.zoneId);
  expect(await headsAfter(60, 50)).toBe(back?.zoneId);
});

test('an empty vehicle that comes back turns its journey, even without a position from the end', async () => {
  await startDay();
  // After a meal away from the line, the driver joins it further back.
  await drive(60);
  const { lat = 0, lng = 0 } = line[60] ?? {};
  await driveTo({ lat, lng: lng + 0.005 });
  expect(await headsAfter(45)).toBe(there?.zoneId);

  // The line ends at index 97, and no position came from there.
  expect(await headsAfter(70)).toBe(there?.zoneId);
  await capacity({ manualFull: true });
  expect(await headsAfter(88, 80)).toBe(there?.zoneId);
  const asked = ask('pasajera', 84, { aimedUnitId: 'unidad-mixta' });
  expect(await headsAfter(78)).toBe(there?.zoneId);
  cancelRide(service.world, asked, '');
  const [promise] = service.world.reservationsOfDriver('cuenta-mixta').filter(isOpen);
  const scheduledAt = service.clock.now() + 20 * 60_000;
  service.world.reservations.update(promise!, { scheduledAt });
  expect(await headsAfter(77)).toBe(there?.zoneId);
  // A forgotten "Unidad llena" would hide the reserved passenger's request.
  expect((await journeyNow()).manualFull).toBe(false);
  service.world.reservations.update(promise!, { state: 'CANCELLED' });
  expect(await headsAfter(76)).toBe(back?.zoneId);

  // The driver had only forgotten something, and drives on as before.
  expect(await headsAfter(75, 80)).toBe(back?.zoneId);
  expect(await headsAfter(86)).toBe(there?.zoneId);
});

test('a driver who begins in the middle of the line, and drives the other way, is offered who waits there', async () => {
  await post('/start', { routeId: ROUTE, ...line[35] });
  await post('/kelto-journey', { targetZoneId: back?.zoneId });
  for (const index of [35, 40, 45, 50]) await drive(index);
  const waiting = ask('pasajera', 60);
  expect(await offers()).toMatchObject([{ requestId: waiting.id }]);
});

test('a driver who changes the direction keeps it until they find a place to turn', async () => {
  await startDay();
  await headsAfter(20, 40);
  await post('/kelto-journey/direction', { targetZoneId: back?.zoneId });
  expect(await headsAfter(45, 50, 55, 60)).toBe(back?.zoneId);
  expect(await headsAfter(50, 40)).toBe(back?.zoneId);
});

test('a driver who moves up a little after choosing the way back is offered the passenger behind them', async () => {
  await startDay();
  await driver.call('PATCH', `${UNIT}/kelto-journey/auto-direction`, { enabled: false });
  const wayBack = (meters: number) => pointAlong(back?.line ?? [], meters);
  const tell = async (meters: number) => {
    await service.clock.advance(120_000);
    const place = { unitId: 'unidad-mixta', ...wayBack(meters), speed: 8, accuracy: 30 };
    await driver.call('POST', '/driver/location', place);
  };
  await tell(20);
  await post('/kelto-journey/direction', { targetZoneId: back?.zoneId });
  await tell(100);
  const meetingPoint = { ...wayBack(50), label: 'Terminal' };
  const wishes = { origin: meetingPoint, meetingPoint, direction: back?.direction };
  const waiting = createRide(service.world, 'cuenta-pasajera', sampleRide(wishes));
  expect(await offers()).toMatchObject([{ requestId: waiting.id }]);
});

test('a driver who begins near a terminal, and queues there first, keeps their direction', async () => {
  await post('/start', { routeId: ROUTE, ...line[14] });
  await post('/kelto-journey', { targetZoneId: there?.zoneId });
  for (const index of [14, 10, 6, 3, 0, 3, 6, 10]) {
    expect(await headsAfter(index)).toBe(there?.zoneId);
  }
});

test.each([
  ['on the way out', 50, false],
  ['where it turns back', 88, true],
  ['on the way back', 82, true],
])('a unit that turns before the end and was marked as full %s', async (_, filledAt, isFull) => {
  await startDay();
  for (const index of [40, 50, 70, 88, 82, 76, 70]) {
    await service.clock.advance(20_000);
    await drive(index);
    if (index === filledAt) await capacity({ manualFull: true });
  }
  expect(await journeyNow()).toMatchObject({ targetZoneId: back?.zoneId, manualFull: isFull });
});

test('a vehicle keeps its direction after a wrong position, a break, and going back for a passenger', async () => {
  await startDay();
  const keepsOn = async (...indexes: number[]) => {
    for (const index of indexes) await drive(index);
    expect(await journeyNow()).toMatchObject({ targetZoneId: there?.zoneId });
  };
  // For a moment, the phone reports a precise position 2 km further on.
  await keepsOn(5, 10, 15, 50, 16);
  await keepsOn(22, 28, 34, 40);

  // The driver goes home for a meal, along the line.
  await post('/pause');
  await keepsOn(34, 28, 22);
  await post('/resume');
  await keepsOn(22, 28, 34, 40);

  const ride = ask('pasajera', 42);
  await post(`/kelto-candidates/${ride.id}/accept`);
  await keepsOn(46, 52, 58, 52, 46, 42);
  for (const step of ['arrive', 'complete']) await post(`/kelto-stops/subida-${ride.id}/${step}`);
  await keepsOn(45);
  const getsOff = { cashOutcome: 'RECEIVED' };
  for (const step of ['arrive', 'complete']) {
    await post(`/kelto-stops/bajada-${ride.id}/${step}`, getsOff);
  }
  expect(ride.status).toBe('COMPLETED');
  await keepsOn(46, 47);
});

test('drivers aren’t offered their own rides', async () => {
  await startDay();
  const own = ask('mixta', 20);
  expect(await offers()).toEqual([]);
  expect((await post(`/kelto-candidates/${own.id}/accept`)).status).toBe(409);
});

test('an offer pauses after it has expired, is hidden near a stop, and never returns once rejected', async () => {
  await startDay();
  const ride = ask('pasajera', 60);
  expect(await offers()).toHaveLength(1);
  await service.clock.advance(76_000);
  expect(await offers()).toHaveLength(0);
  await service.clock.advance(21_000);
  // It is offered again until the passenger's search ends.
  expect(await offers()).toMatchObject([{ expiresAt: new Date(ride.expiresAt).toISOString() }]);

  const other = ask('sinfoto', 12);
  await post(`/kelto-candidates/${other.id}/accept`);
  expect(await offers()).toHaveLength(1);
  await drive(10);
  expect(await offers()).toHaveLength(0);
  // Somebody who waits at that stop, too, is offered at once.
  const neighbour = ask('recarga', 12);
  expect(await offers()).toMatchObject([{ requestId: neighbour.id }]);
  // At the stop, the offer would cover "Se montó".
  await post(`/kelto-stops/subida-${other.id}/arrive`);
  expect(await offers()).toHaveLength(0);
  cancelRide(service.world, neighbour, '');
  await drive(30); // without reporting anything about the passenger there
  expect(await offers()).toHaveLength(1);
  await drive(10);
  expect(await offers()).toHaveLength(0);
  await post(`/kelto-stops/subida-${other.id}/no-show`, { driverDidNotPickup: true });
  expect(await offers()).toHaveLength(1);

  await post(`/kelto-candidates/${ride.id}/reject`);
  expect(await offers()).toHaveLength(0);
  await service.clock.advance(100_000);
  expect(await offers()).toHaveLength(0);

  // A workday may last for weeks, so only rides that are still searching are remembered.
  const later = [ask('postulante', 60), ask('sinunidad', 60)].map(({ id }) => id);
  for (const id of later) await post(`/kelto-candidates/${id}/reject`);
  expect(service.world.journeysOfUnit('unidad-mixta')[0]?.rejected).toEqual(later);
});

/** Drives this many metres beyond the line's point with this index. */
const driveBeyond = (index: number, meters: number) =>
  driveTo(pointAlong(line, nearestOnLine(line, line[index]!).alongMeters + meters));

test.each([
  ['a little further on', 60, 200],
  ['further on', 250, 200],
  ['far away', 320, 409],
])('a driver who reads a request and accepts it %s (%d m) gets %d', async (_, meters, status) => {
  await startDay();
  await drive(15);
  const ride = ask('pasajera', 20);
  expect(await offers()).toHaveLength(1);
  // Another passenger requests a ride, too, but the driver passes them before reading about it.
  ask('sinfoto', 20);
  await service.clock.advance(1000);
  await driveBeyond(20, meters);
  const read = status === 200 ? [{ requestId: ride.id }] : [];
  expect(await offers()).toMatchObject(read);
  expect((await post(`/kelto-candidates/${ride.id}/accept`)).status).toBe(status);
  // If the driver then drives on anyway, they have missed the passenger.
  await driveBeyond(20, 400);
  expect(ride.isMissed).toBe(status === 200);
});

test('passengers ahead are shown before one whom the driver has just passed', async () => {
  await startDay();
  await drive(15);
  const passed = ask('pasajera', 20);
  expect(await offers()).toHaveLength(1);
  await driveBeyond(20, 100);
  const ahead = ask('sinfoto', 40);
  expect(await offers()).toMatchObject([{ requestId: ahead.id }, { requestId: passed.id }]);
});

test('a driver can accept a whole group, even if they passed its first passenger while reading', async () => {
  await startDay();
  await drive(15);
  const rides = [ask('pasajera', 20), ask('sinfoto', 40)];
  const { batchId } = await read<{ batchId: string }>('/kelto-journey/bundle');
  await driveBeyond(20, 100);
  await service.clock.advance(3000);
  expect(await read('/kelto-journey/bundle')).toMatchObject({ batchId });
  const { data } = await post('/kelto-journey/bundle/accept', { batchId });
  expect(data).toMatchObject({ acceptedCount: 2, skippedCount: 0 });
  expect(rides.map(({ status }) => status)).toEqual(['MATCHED', 'MATCHED']);
});

test('a request for one driver stays until they are far past it, and none comes on the way back', async () => {
  await startDay();
  await drive(15);
  const aimedUnitId = 'unidad-mixta';
  const aboard = ask('sinfoto', 20);
  await post(`/kelto-candidates/${aboard.id}/accept`);
  for (const action of ['arrive', 'complete'])
    await post(`/kelto-stops/subida-${aboard.id}/${action}`);
  const ride = ask('pasajera', 40, { aimedUnitId });
  await driveBeyond(40, 250);
  expect(await offers()).toMatchObject([{ requestId: ride.id }]);
  await driveBeyond(40, 320);
  expect(ride.status).not.toBe('SEARCHING');

  await drive(line.length - 1);
  await driveBeyond(40, 100);
  const other = ask('postulante', 40, { aimedUnitId });
  expect(await offers()).toEqual([]);
  expect((await post(`/kelto-candidates/${other.id}/accept`)).status).toBe(409);
});

test('a group is accepted as a whole, as far as it still fits', async () => {
  await startDay();
  const rides = [ask('pasajera', 20), ask('sinfoto', 30, { partySize: 2 })];
  ask('postulante', 40, { partySize: 2 }); // no seats are left for this passenger
  const bundle = await read<{ batchId: string }>('/kelto-journey/bundle');
  expect(bundle).toMatchObject({ passengerCount: 2, recommendedSeats: 3, seatsAfterAccept: 1 });
  const accept = (batchId: string) => post('/kelto-journey/bundle/accept', { batchId });
  expect((await accept('otro')).data.acceptedCount).toBe(0);
  const { data } = await accept(bundle.batchId);
  expect(data).toMatchObject({ acceptedCount: 2, skippedCount: 0 });
  expect((await accept(bundle.batchId)).data).toEqual(data);
  const ids = data.journey.passengers.map(({ requestId }: { requestId: string }) => requestId);
  expect(ids.sort()).toEqual(rides.map(({ id }) => id).sort());
  expect(await read('/kelto-journey/bundle')).toMatchObject({ batchId: null, candidates: [] });
  const { status } = await post('/kelto-journey/bundle/release', {
    batchId: bundle.batchId,
    reject: true,
  });
  expect(status).toBe(409);

  const passenger = await signIn(service, 'pasajera');
  const { data: own } = await passenger.call('GET', '/client/ride-requests/active');
  expect(own.matchedJourney).toMatchObject({ id: data.journey.id, seatsAvailable: 1 });
});

test('a group with a detour doesn’t protect the passengers aboard', async () => {
  await startDay();
  const isProtected = async () =>
    (await read<{ onboardProtected?: boolean }>('/kelto-journey/bundle')).onboardProtected;
  ask('pasajera', 20);
  const aside = ask('sinfoto', 30, { meetingPoint: beside(30) });
  expect(await isProtected()).toBe(true); // nobody is aboard yet
  const aboard = ask('postulante', 0);
  matchRide(service.world, aboard, service.world.units.get('unidad-mixta')!);
  boardPassenger(service.world, aboard);
  expect(await isProtected()).toBe(false);
  cancelRide(service.world, aside, '');
  ask('sinfoto', 30);
  expect(await isProtected()).toBe(true);
});

test('a group can be rejected twice without an error, and isn’t offered again', async () => {
  await startDay();
  ask('pasajera', 20);
  ask('sinfoto', 30);
  const { batchId } = await read<{ batchId: string }>('/kelto-journey/bundle');
  const ignore = () => post('/kelto-journey/bundle/release', { batchId, reject: true });
  const pushed = jest.spyOn(Phones.prototype, 'push');
  expect([(await ignore()).status, (await ignore()).status]).toEqual([200, 200]);
  await service.clock.advance(5000);
  expect(pushed).not.toHaveBeenCalled();
  pushed.mockRestore();
  expect(await offers()).toEqual([]);
});

test('an app that only loads groups is notified of the passengers whom they don’t show', async () => {
  const pushed = jest.spyOn(Phones.prototype, 'push');
  const told = () => pushed.mock.calls.filter(([, , { title }]) => title === 'Nueva solicitud');
  const look = async () => {
    const { candidates } = await read<{ candidates: object[] }>('/kelto-journey/bundle');
    await service.clock.advance(5000);
    return candidates;
  };
  await startDay();
  await look();
  pushed.mockClear(); // notifications from the tests before
  const { id: requestId } = ask('pasajera', 30, { exclusive: true });
  expect(await look()).toMatchObject([{ requestId, exclusiveRide: true }]);
  expect(told()).toEqual([]);
  // The driver is still reading about the first one.
  const nearer = ask('sinfoto', 20, { exclusive: true });
  expect(await look()).toMatchObject([{ requestId }]);
  expect(told()).toHaveLength(1);

  await post(`/kelto-candidates/${requestId}/reject`);
  expect(await look()).toMatchObject([{ requestId: nearer.id }]);
  expect(told()).toHaveLength(1);
  pushed.mockRestore();
});

test('a driver is notified of passengers whom only another phone of theirs has shown', async () => {
  const pushed = jest.spyOn(Phones.prototype, 'push');
  await startDay();
  await service.clock.advance(5000);
  pushed.mockClear(); // notifications from the tests before
  const atHome = await signIn(service, 'mixta');
  ask('pasajera', 20);
  ask('sinfoto', 30);
  for (const path of ['candidates', 'bundle']) {
    await atHome.call('GET', `${UNIT}/kelto-journey/${path}`);
  }
  await service.clock.advance(5000);
  const titles = pushed.mock.calls.map(([, , { title }]) => title);
  expect(titles.filter((title) => title === 'Nueva solicitud')).toHaveLength(2);
  pushed.mockRestore();
});

test.each([
  ['comes from home', [0.02, 0.016, 0.012, 0.008, 0.004, 0.001].map((far) => beside(10, far)), 1],
  ['turns into another street', [beside(10, 0.01), beside(10, 0.006), beside(12, 0.002)], 1],
  ['drives away', [0.001, 0.002, 0.004, 0.008, 0.016].map((far) => beside(10, far)), 3],
  ['drives beside the line', [10, 20, 30, 40].map((index) => beside(index)), 4],
])('a driver who %s is led to the line, with few new searches', async (_name, way, searches) => {
  await startDay();
  // The phone searches for a route for each new id, and keeps the first plan with that id.
  const plans = new Map<string, Leg>();
  for (const place of way) {
    await driveTo(place);
    const plan = (await journeyNow()).navigationPlan as Leg;
    const kept = plans.get(plan.id) ?? plan;
    plans.set(plan.id, kept);
    expect(kept.kind).toBe('REJOIN');
    expect(routeConforms(kept, [place, kept.position], place)).toBe(true);
  }
  expect(plans.size).toBe(searches);
});

test('a driver who accepts a passenger on the way back to the line joins it before them', async () => {
  await startDay();
  await driveTo(beside(64, 0.01));
  const first = (await journeyNow()).navigationPlan as Leg;
  await driveTo(beside(56, 0.01));
  expect((await journeyNow()).navigationPlan).toEqual(first);
  const ride = ask('pasajera', 49);
  await post(`/kelto-candidates/${ride.id}/accept`);
  const { position } = (await journeyNow()).navigationPlan as Leg;
  await driveTo(position);
  expect(ride).toMatchObject({ status: 'MATCHED', isMissed: false });
  expect((await journeyNow()).navigationPlan).toMatchObject({ stopId: `subida-${ride.id}` });
});

test('a driver who turns off early on the way to a passenger’s door is led to the door', async () => {
  await startDay();
  const door = beside(49, 0.01);
  const ride = ask('pasajera', 49, { origin: door, meetingPoint: door });
  await post(`/kelto-candidates/${ride.id}/accept`);
  await driveTo(beside(45, 0.004));
  const plan = { kind: 'BRANCH', stopId: `subida-${ride.id}` };
  expect((await journeyNow()).navigationPlan).toMatchObject(plan);
  // Or they come from another door nearby.
  const neighbour = beside(49, 0.0095);
  await driveTo(neighbour);
  const { navigationPlan } = await journeyNow();
  expect(routeConforms(navigationPlan as Leg, [neighbour, door], neighbour)).toBe(true);
});

test('a request that is accepted on the last metres before the terminal keeps its guidance there', async () => {
  await post('/start', { routeId: ROUTE, ...line[10] });
  await post('/kelto-journey', { targetZoneId: back?.zoneId });
  for (const index of [9, 7, 5]) await drive(index);
  const ride = ask('pasajera', 20);
  await post(`/kelto-candidates/${ride.id}/accept`);
  const plan = (await journeyNow()).navigationPlan as Leg;
  expect(plan).toMatchObject({ kind: 'CORRIDOR', stopId: `subida-${ride.id}` });
  // The navigator plans its route again on the way, and the app checks it with the same plan.
  for (const index of [5, 2, 0, 8]) {
    expect(routeConforms(plan, line.slice(index, 21), line[index])).toBe(true);
  }
});

test('a driver is notified of a request only once, even after a restart', async () => {
  const pushed = jest.spyOn(Phones.prototype, 'push');
  const options = { port: 0, seedPassword: 'clave', store: memoryStore().store };
  const notices: number[] = [];
  for (const seconds of [0, 10]) {
    pushed.mockClear();
    const clock = new Clock();
    clock.set(clock.now() + seconds * 1000);
    const running = await startService({ ...options, clock });
    if (seconds === 0) {
      workingUnit(running);
      createRide(running.world, 'cuenta-pasajera', sampleRide());
    }
    await clock.advance(6000);
    await running.stop();
    const titles = pushed.mock.calls.map(([, , { title }]) => title);
    notices.push(titles.filter((title) => title === 'Nueva solicitud').length);
  }
  pushed.mockRestore();
  expect(notices).toEqual([1, 0]);
});

test.each<[string, () => Promise<unknown>]>([
  [
    'another passenger takes the last seat',
    () => post(`/kelto-candidates/${ask('sinfoto', 20).id}/accept`),
  ],
  ['the driver marks it as full', () => capacity({ manualFull: true })],
])('a search goes on for the next vehicle if %s', async (_, fill) => {
  await startDay(1);
  const ride = ask('pasajera', 20);
  const chosen = ask('recarga', 20, { aimedUnitId: 'unidad-mixta' });
  const found = ask('sinunidad', 20, { aimedUnitId: 'unidad-mixta', isAutomatic: true });
  await service.clock.advance(2000);
  await fill();
  await service.clock.advance(10 * 60_000);
  const statuses = [ride, found, chosen].map(({ status }) => status);
  expect(statuses).toEqual(['SEARCHING', 'SEARCHING', 'EXPIRED']);
  await service.clock.advance(5 * 60_000);
  expect(ride.status).toBe('EXPIRED');
});

test('a search also goes on if the only driver is busy at a stop when the vehicle fills up', async () => {
  await startDay();
  await post(`/kelto-candidates/${ask('sinfoto', 3).id}/accept`);
  const ride = ask('pasajera', 20);
  await service.clock.advance(2000);
  await capacity({ manualFull: true });
  await service.clock.advance(10 * 60_000);
  expect(ride.status).toBe('SEARCHING');
});

test('a search goes on while its driver is busy at a stop, and ends soon after that', async () => {
  await startDay();
  const other = ask('sinfoto', 0);
  await post(`/kelto-candidates/${other.id}/accept`);
  const refused = ask('sinunidad', 20);
  const rides = [ask('pasajera', 20), ask('recarga', 20, { aimedUnitId: 'unidad-mixta' })];
  const statuses = () => [refused, ...rides].map(({ status }) => status);
  await post(`/kelto-candidates/${refused.id}/reject`);
  await service.clock.advance(125_000);
  // The driver now has time to answer, but only half a minute before the searches would have ended.
  cancelRide(service.world, other, '');
  await service.clock.advance(30_000);
  expect(statuses()).toEqual(['EXPIRED', 'SEARCHING', 'SEARCHING']);
  expect(await offers()).toHaveLength(2);
  await service.clock.advance(150_000);
  expect(statuses()).toEqual(['EXPIRED', 'EXPIRED', 'EXPIRED']);
});

test('a search goes on while its driver collects fares at the stop, but not after they drive on', async () => {
  await startDay();
  const { world } = service;
  const aboard = ask('sinfoto', 3);
  await post(`/kelto-candidates/${aboard.id}/accept`);
  await drive(3);
  arriveAtPickup(world, aboard);
  boardPassenger(world, aboard);
  const ride = ask('pasajera', 3);
  // The request stays after the driver's time to answer, since their app doesn't open it yet.
  for (const seconds of [80, 80]) {
    await service.clock.advance(seconds * 1000);
    expect(await offers()).toHaveLength(1);
  }
  expect(ride.status).toBe('SEARCHING');
  const further = ask('recarga', 20);
  for (const index of [6, 9, 12]) await drive(index);
  await service.clock.advance(150_000);
  expect([ride, further].map(({ status }) => status)).toEqual(['EXPIRED', 'EXPIRED']);
});

test('a search ends after a quarter of an hour, even if its driver is still busy at a stop', async () => {
  await startDay();
  const other = ask('sinfoto', 0);
  await post(`/kelto-candidates/${other.id}/accept`);
  const rides = [ask('pasajera', 20), ask('recarga', 20)] as const;
  await service.clock.advance(14 * 60_000);
  expect(rides.map(({ status }) => status)).toEqual(['SEARCHING', 'SEARCHING']);
  // After such a long time, the passenger may have left.
  await post(`/kelto-candidates/${rides[0].id}/accept`);
  expect(rides[0]).toMatchObject({ status: 'MATCHED', wasFoundLate: true });
  await service.clock.advance(2 * 60_000);
  expect(rides[1].status).toBe('EXPIRED');
});

test('a search ends soon if its driver only doesn’t answer', async () => {
  await startDay();
  const ride = ask('pasajera', 20);
  await service.clock.advance(151_000);
  expect(ride.status).toBe('EXPIRED');
});

test('a long search ends soon after the last driver on the trayecto has gone home', async () => {
  await startDay();
  const ride = ask('pasajera', 20, { isUncertain: true });
  await post('/stop');
  await service.clock.advance(149_000);
  expect(ride.status).toBe('SEARCHING');
  await service.clock.advance(2000);
  expect(ride.status).toBe('EXPIRED');
});

test('people wait at the roadside only while passengers are simulated', () => {
  const { world } = service;
  const former = { ...world.life };
  const waiting = (isOn: boolean, passengers: boolean) => {
    Object.assign(world.life, { isOn, passengers });
    return DIRECTIONS.some((direction) => countDemand(world, direction).waitingSeats > 0);
  };
  expect([waiting(false, false), waiting(true, false), waiting(true, true)]).toEqual([
    false,
    false,
    true,
  ]);
  Object.assign(world.life, former);
});

test('a driver without passengers is advised to serve the other direction if it lacks seats', async () => {
  await startDay();
  // Only the simulated town has people who wait at the roadside without the app.
  expect(workZones(service.world).filter(({ demandSeats }) => demandSeats > 0)).toEqual([]);
  for (let index = 0; index < 4; index += 1)
    ask(['pasajera', 'sinfoto', 'sinunidad', 'postulante'][index] ?? '', 5, {
      direction: 'VUELTA',
      partySize: 4,
    });
  // The driver has accepted a reserved ride in this direction.
  const { reservations } = service.world;
  const [promise] = service.world.reservationsOfDriver('cuenta-mixta').filter(isOpen);
  const soon = service.clock.now() + 20 * 60_000;
  reservations.update(promise!, { scheduledAt: soon });
  await service.clock.advance(95_000);
  expect(await read('/kelto-guidance')).toEqual({});
  reservations.update(promise!, { state: 'CANCELLED' });
  await service.clock.advance(2000);
  const guidance = await read<{ batchId: string }>('/kelto-guidance');
  expect(guidance).toMatchObject({ status: 'OFFERED', targetZone: { id: back?.zoneId } });
  await post('/kelto-guidance/accept', { batchId: guidance.batchId });
  // The way there takes a while, and a request on it is only an offer.
  await service.clock.advance(5 * 60_000);
  ask('otra', 20);
  expect(await offers()).toHaveLength(1);
  await service.clock.advance(2000);
  expect(await read('/kelto-guidance')).toMatchObject({ status: 'REPOSITIONING' });
  await drive(line.length - 1);
  await service.clock.advance(2000);
  expect(await journeyNow()).toMatchObject({ targetZoneId: back?.zoneId });
  expect(await read('/kelto-guidance')).toEqual({});
});

test.each([
  ['whose unit is marked as full', () => capacity({ manualFull: true })],
  ['at the limit of their debt', () => owe(3000)],
])('a driver %s isn’t sent to more passengers', async (_, close) => {
  await startDay();
  ask('pasajera', 5, { direction: 'VUELTA', partySize: 4 });
  await service.clock.advance(95_000);
  expect(await read('/kelto-guidance')).toMatchObject({ status: 'OFFERED' });
  await close();
  await service.clock.advance(2000);
  expect(await read('/kelto-guidance')).toEqual({});
});

test('only as many drivers as needed can accept the advice to serve the other direction', async () => {
  await startDay();
  const other = await signIn(service, 'sinfoto');
  const unit = '/driver/units/unidad-sinfoto';
  await other.call('POST', `${unit}/start`, { routeId: ROUTE, ...line[5] });
  await other.call('POST', `${unit}/kelto-journey`, { targetZoneId: there?.zoneId });
  ask('pasajera', 5, { direction: 'VUELTA', partySize: 4 });
  await service.clock.advance(95_000);
  expect((await other.call('GET', `${unit}/kelto-guidance`)).data).toMatchObject({
    status: 'OFFERED',
  });
  const accept = async () => (await post('/kelto-guidance/accept')).status;
  expect([await accept(), await accept()]).toEqual([200, 200]);
  expect((await other.call('POST', `${unit}/kelto-guidance/accept`, {})).status).toBe(409);
  await service.clock.advance(2000);
  expect((await other.call('GET', `${unit}/kelto-guidance`)).data).toEqual({});
  expect(await read('/kelto-guidance')).toMatchObject({ status: 'REPOSITIONING' });

  // The first driver's phone has died on the way, so the passengers there need somebody else.
  const needed = () => countDemand(service.world, back!).vehiclesNeeded;
  expect(needed()).toBe(0);
  await service.clock.advance(16 * 60_000);
  ask('pasajera', 5, { direction: 'VUELTA', partySize: 4 });
  expect(needed()).toBe(1);
});

test('opening the operation screen or ending a break doesn’t report a lost signal at once', async () => {
  await startDay();
  const gps = async () => (await read<UnitOperation>('/operation')).gps;
  const wait = async (look: () => Promise<unknown>) => {
    for (let time = 0; time < 10; time += 1) {
      await look();
      await service.clock.advance(15_000);
    }
  };
  await wait(gps);
  expect(await gps()).toMatchObject({ healthy: false, weak: true });
  // Only the operation screen loads the offers.
  await wait(offers);
  expect(await gps()).toMatchObject({ healthy: false, weak: false });
  await post('/pause');
  await wait(offers);
  await post('/resume');
  expect(await gps()).toMatchObject({ healthy: false, weak: true });
  await wait(offers);
  expect(await gps()).toMatchObject({ healthy: false, weak: false });
});

/** Picks up a passenger with a free drop-off. */
async function takeAboard() {
  const { label } = sampleRide().destination;
  const ride = ask('pasajera', 12, { destination: { label }, corridorDropoff: null });
  await post(`/kelto-candidates/${ride.id}/accept`);
  await drive(12);
  await post(`/kelto-stops/subida-${ride.id}/arrive`);
  await post(`/kelto-stops/subida-${ride.id}/complete`);
  return ride;
}

test('a passenger’s stop request is answered, and a repeated answer changes nothing', async () => {
  await startDay();
  const ride = await takeAboard();
  const stopRequest = { id: 'aviso-1', status: 'REQUESTED', mode: 'NEXT', requestedAt: 1 } as const;
  service.world.rides.update(ride, { stopRequest });

  const answer = (noticeId: string, action = 'ACK') =>
    post(`/ride-requests/${ride.id}/stop-request`, { action, noticeId });
  expect((await answer('aviso-0')).status).toBe(409);
  expect([(await answer('aviso-1')).status, (await answer('aviso-1')).status]).toEqual([200, 200]);
  expect((await journeyNow()).passengers[0]?.request.quickTarget.stopRequest?.status).toBe(
    'ACKNOWLEDGED',
  );

  const drop = (body: object) => post(`/kelto-stops/bajada-${ride.id}/flexible-dropoff`, body);
  expect((await drop({})).status).toBe(409);
  await drop({ regularize: true, cashOutcome: 'NOT_RECEIVED', expectedTotalCents: 75 });
  expect(ride).toMatchObject({ status: 'COMPLETED', paymentStatus: 'DUE' });
});

test.each([
  ['has seen the request', ['ACK', 'ACK']],
  // The driver answers twice, because the first answer is lost.
  ['says that the passenger is still aboard', ['ACK', 'CONTINUES', 'CONTINUES']],
])('a driver who %s before the marked stop is asked again there', async (_, answers) => {
  await startDay();
  const ride = await takeAboard();
  const passenger = await signIn(service, 'pasajera');
  const path = `/client/ride-requests/${ride.id}/stop-request`;
  const wish = { action: 'REQUEST', mode: 'POINT', noticeId: 'a', point: line[20] };
  expect((await passenger.call('POST', path, wish)).status).toBe(200);
  const answer = (action: string) =>
    post(`/ride-requests/${ride.id}/stop-request`, { action, noticeId: ride.stopRequest?.id });
  for (const each of answers) await answer(each);
  await drive(16);
  expect(ride.stopRequest).toMatchObject({ id: 'a', status: 'ACKNOWLEDGED' });

  // There, the driver’s app has to open the request again, which it does once for each id.
  const told: string[] = [];
  service.world.onEvent(({ type }) => told.push(type));
  await drive(20);
  expect(told).toContain('passenger-asks');
  const { id } = ride.stopRequest!;
  expect([id === 'a', ride.stopRequest?.status]).toEqual([false, 'REQUESTED']);
  // For the passenger, the driver still knows of it.
  const { data: seen } = await passenger.call('GET', `/client/ride-requests/${ride.id}`);
  expect(seen.quickTarget.stopRequest).toMatchObject({ id, status: 'ACKNOWLEDGED' });
  // The position jumps back for a moment.
  await drive(19);
  await answer('ACK');
  await drive(20);
  expect(ride.stopRequest).toMatchObject({ id, status: 'ACKNOWLEDGED' });
  for (const _ of 'twice') await answer('CONTINUES');
  expect(ride.stopRequest?.status).toBe('CONTINUES');
  const { data: notices } = await passenger.call('GET', '/client/notifications');
  const titles = (notices as { title: string }[]).map(({ title }) => title);
  expect(titles.filter((title) => title === 'Sigues a bordo')).toHaveLength(1);
});

test('a driver who sees the request only at the marked stop isn’t asked again', async () => {
  await startDay();
  const ride = await takeAboard();
  const passenger = await signIn(service, 'pasajera');
  const wish = { action: 'REQUEST', mode: 'POINT', noticeId: 'a', point: line[20] };
  await passenger.call('POST', `/client/ride-requests/${ride.id}/stop-request`, wish);
  await drive(20);
  await post(`/ride-requests/${ride.id}/stop-request`, { action: 'ACK', noticeId: 'a' });
  for (const index of [19, 20, 21]) await drive(index);
  expect(ride.stopRequest).toMatchObject({ id: 'a', status: 'ACKNOWLEDGED' });
});

test.each<[string, () => Promise<void>]>([
  ['waits there', () => service.clock.advance(70_000)],
  ['drives back', () => drive(line.length - 12)],
])(
  'a driver who %s after the end of the line is asked about passengers without a stop',
  async (_, goOn) => {
    await startDay();
    await takeAboard();
    const isSuggested = async () => {
      const [passenger] = (await journeyNow()).passengers;
      return passenger?.request.quickTarget.dropoffVerification.suggestedAt !== null;
    };
    await driveTo(pointAlong(line, (there?.lengthMeters ?? 0) - 250));
    await service.clock.advance(120_000); // a closed barrier
    expect(await isSuggested()).toBe(false);
    await drive(line.length - 1);
    expect(await isSuggested()).toBe(false);
    await goOn();
    await service.clock.advance(2000);
    expect(await isSuggested()).toBe(true);
  },
);

test('a driver who turns before the end is asked about a forgotten drop-off', async () => {
  await startDay();
  const ride = await takeAboard();
  for (const index of [40, 70, 88, 82, 76, 70]) {
    await service.clock.advance(20_000);
    await drive(index);
  }
  expect(ride.dropoffSuggestedAt).not.toBeNull();
  completeRide(service.world, ride);
  await drive(69);
  expect(await journeyNow()).toMatchObject({ targetZoneId: back?.zoneId });
});

test.each([
  ['while they are aboard', 0],
  ['after their ride has ended automatically', 16 * 60_000],
])('a passenger who got off without paying is reported once, %s', async (_, waitMs) => {
  await startDay();
  const ride = await takeAboard();
  const passenger = await signIn(service, 'pasajera');
  await passenger.call('POST', `/client/ride-requests/${ride.id}/confirm-dropoff`);
  await service.clock.advance(waitMs);
  const drop = () =>
    post(`/kelto-stops/bajada-${ride.id}/flexible-dropoff`, {
      regularize: true,
      cashOutcome: 'NOT_RECEIVED',
      expectedTotalCents: 75,
    });
  expect([(await drop()).status, (await drop()).status]).toEqual([200, 200]);
  const path = `/driver/ride-payment-incidents/${ride.id}`;
  await driver.call('POST', path, { note: 'No pagó.' });
  const tickets = service.world
    .ticketsOfAccount('cuenta-mixta')
    .filter(({ rideId }) => rideId === ride.id);
  expect(tickets).toHaveLength(1);

  // The driver had pressed the wrong button, or the passenger came back.
  const confirm = () => driver.call('POST', `${path}/confirm`, { expectedTotalCents: 75 });
  expect([(await confirm()).status, (await confirm()).status]).toEqual([200, 200]);
  expect(ride.paymentStatus).toBe('PAID');
  expect(conversation(service.world, tickets[0]!).map(({ body }) => body)).toEqual([
    'El pasajero no pagó el viaje.',
    'Ya recibí este pago.',
  ]);
});

test('a surcharge that older apps don’t ask about stays due, but doesn’t block the drop-off', async () => {
  await startDay();
  const ride = await takeAboard();
  const { id } = ride;
  await post(`/kelto-stops/subida-${id}/payment/confirm`, { expectedTotalCents: 75 });
  const passenger = await signIn(service, 'pasajera');
  const path = `/client/ride-requests/${id}/stop-change`;
  const { lat = 0, lng = 0 } = line[20] ?? {};
  const { data } = await passenger.call('POST', `${path}/quote`, {
    lat,
    lng: lng + 0.002,
    label: 'Casa',
  });
  await passenger.call('POST', path, { proposalId: data.id, decision: 'REQUEST' });
  // The driver has already stopped for the passenger, and must be guided to the new place.
  await post(`/kelto-stops/bajada-${id}/arrive`);
  await post(`/ride-requests/${id}/stop-change`, { proposalId: data.id, decision: 'ACCEPT' });
  expect(ride.stopChange?.surcharge?.status).toBe('DUE');
  expect((await journeyNow()).navigationPlan?.kind).toBe('CORRIDOR');

  await post(`/kelto-stops/bajada-${id}/arrive`);
  expect((await post(`/kelto-stops/bajada-${id}/complete`)).status).toBe(200);
  expect(ride).toMatchObject({
    status: 'COMPLETED',
    stopChange: { surcharge: { status: 'DUE' } },
  });

  // Newer ones ask, even if the ride has already ended.
  const cash = { cashOutcome: 'NOT_RECEIVED', expectedTotalCents: data.extraCents };
  expect((await post(`/kelto-stops/bajada-${id}/complete`, cash)).status).toBe(200);
  const [ticket] = service.world.ticketsOfAccount('cuenta-mixta').slice(-1);
  expect(ticket).toMatchObject({
    rideId: id,
    subject: expect.stringMatching(/^Recargo sin pagar · /),
  });
});

test('the driver can still confirm the cash of a ride that has ended automatically', async () => {
  await startDay();
  const ride = await takeAboard();
  const passenger = await signIn(service, 'pasajera');
  await passenger.call('POST', `/client/ride-requests/${ride.id}/confirm-dropoff`);
  await service.clock.advance(16 * 60_000);
  expect(ride).toMatchObject({ status: 'COMPLETED', paymentStatus: 'DUE' });

  const receive = (expectedTotalCents: number) =>
    post(`/kelto-stops/bajada-${ride.id}/flexible-dropoff`, {
      regularize: true,
      cashOutcome: 'RECEIVED',
      expectedTotalCents,
    });
  expect((await receive(70)).status).toBe(409);
  expect([(await receive(75)).status, (await receive(75)).status]).toEqual([200, 200]);
  expect(ride.paymentStatus).toBe('PAID');

  // A workday that nobody ends doesn't keep all its passengers.
  expect((await journeyNow()).passengers).toHaveLength(1);
  service.clock.set(service.clock.now() + 7 * 60 * 60_000);
  expect(await journeyNow()).toMatchObject({ passengers: [], stops: [] });
});

test('a vehicle on its way to a door hasn’t passed what lies beyond the place where it turned off', async () => {
  await startDay();
  const { id } = await takeAboard();
  const door = beside(20, -0.01);
  const waiting = ask('sinfoto', 20, { origin: door, meetingPoint: door });
  const next = ask('sinunidad', 40);
  for (const ride of [waiting, next]) await post(`/kelto-candidates/${ride.id}/accept`);
  await service.clock.advance(60_000);
  await drive(20);
  await driveTo(door);
  const { call } = await signIn(service, 'pasajera');
  const quote = (index: number) =>
    call('POST', `/client/ride-requests/${id}/stop-change/quote`, beside(index, -0.002));
  expect((await quote(15)).status).toBe(409);
  expect((await quote(24)).data).toMatchObject({ itinerary: { plannedBranches: 1 } });
  // On the way back, other streets lead past those who wait on the line.
  await driveTo(beside(55, -0.008));
  expect(next.isMissed).toBe(false);
  await drive(55);
  expect(next.isMissed).toBe(true);
});

test('a drop-off can’t be moved to a place far behind the vehicle', async () => {
  await startDay();
  const ride = await takeAboard();

  const { call } = await signIn(service, 'pasajera');
  const path = `/client/ride-requests/${ride.id}/stop-change`;
  const quote = (index: number) => {
    const { lat = 0, lng = 0 } = line[index] ?? {};
    return call('POST', `${path}/quote`, { lat, lng: lng + 0.002, label: 'Casa' });
  };
  expect((await quote(5)).status).toBe(409);
  const { data: proposal } = await quote(20);
  await call('POST', path, { proposalId: proposal.id, decision: 'REQUEST' });
  await drive(35);
  const answer = (decision: string) =>
    post(`/ride-requests/${ride.id}/stop-change`, { proposalId: proposal.id, decision });
  expect((await answer('ACCEPT')).status).toBe(409);
  expect((await answer('REJECT')).status).toBe(200);
  expect(ride).toMatchObject({
    extraUsdCents: 0,
    destination: { label: sampleRide().destination.label },
  });
});
