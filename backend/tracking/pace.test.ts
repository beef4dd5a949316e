import { arrivalMinutes } from '@/domain/arrival';
import { type Point, pointAlong } from '@/domain/geometry';
import type { JourneyCandidate, JourneyStop } from '@/domain/journeys';

import { journeyOf, startJourney } from '../journeys/journeys';
import { isOpen } from '../journeys/stops';
import type { Ride } from '../rides/ride';
import {
  arriveAtPickup,
  boardPassenger,
  createRide,
  matchRide,
  missPassenger,
} from '../rides/rides';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import type { Service } from '../service';
import { signIn } from '../testing/people';
import type { Person } from '../testing/people';
import { DIRECTIONS } from '../town/trayectos';
import type { Unit } from '../units/unit';
import { recordFix, startUnit } from '../units/units';
import type { World } from '../world';

const [out] = DIRECTIONS;
if (!out) throw new Error('The town has no trayecto');
const { trayecto, line, zoneId } = out;
const END = trayecto.lengthMeters;

let service: Service;
let passenger: Person;
beforeAll(async () => {
  service = await startService({ port: 0, accessTokenSeconds: 864_000 });
  passenger = await signIn(service, 'pasajera');
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

const wait = (seconds: number) => service.clock.advance(seconds * 1000);

function workingUnit(id: string, meters: number): Unit {
  const { world } = service;
  const unit = world.units.get(id);
  if (!unit) throw new Error('The seeds lost a unit');
  startUnit(world, unit, trayecto.id, { ...pointAlong(line, meters), speed: 10, accuracy: 10 });
  startJourney(world, unit, { zoneId });
  return unit;
}

const tell = (unit: Unit, meters: number, speed = 10) =>
  recordFix(service.world, unit, { ...pointAlong(line, meters), speed, accuracy: 10 });

async function drive(unit: Unit, from: number, to: number, speed = 10): Promise<void> {
  for (let meters = from + 10 * speed; meters <= to; meters += 10 * speed) {
    await wait(10);
    tell(unit, meters, speed);
  }
}

const WAITS_AT = pointAlong(line, 5000);

/** The minutes that a passenger who waits at 5 km sees on the home screen. */
async function minutesOf(unit: Unit): Promise<number> {
  const { lat, lng } = WAITS_AT;
  const here = `lat=${lat}&lng=${lng}&routeId=${trayecto.id}&targetZoneId=${zoneId}`;
  const { data } = await passenger.call('GET', `/client/kelto/approach?${here}`);
  return data.units.find(({ id }: { id: string }) => id === unit.id).etaMinutes;
}

/** The minutes on the map of the passenger whose ride it is. */
async function minutesOnMap(unit: Unit, { meetingPoint, boardedAt, destination }: Ride) {
  const to = boardedAt ? destination : meetingPoint;
  const from = service.world.fixes.get(unit.id)!;
  const places = `origin=${from.lat},${from.lng}&destination=${to.lat},${to.lng}`;
  const { data } = await passenger.call('GET', `/maps/directions?${places}&mode=driving`);
  return arrivalMinutes(data[0].legs[0].duration.value);
}

const driverOf = ({ driverId }: Unit) => signIn(service, driverId.replace('cuenta-', ''));

/** The minutes to the passenger's next stop in the driver's journey. */
async function minutesOfDriver(unit: Unit, { id }: Ride): Promise<number> {
  const driver = await driverOf(unit);
  const { data } = await driver.call('GET', `/driver/units/${unit.id}/kelto-journey`);
  return data.stops.find((stop: JourneyStop) => stop.requestId === id && isOpen(stop)).etaMinutes;
}

/** Accepts the ride for the driver. Returns the minutes to the pickup in their offer. */
async function accept(unit: Unit, { id }: Ride): Promise<number> {
  const driver = await driverOf(unit);
  const path = `/driver/units/${unit.id}`;
  const { data } = await driver.call('GET', `${path}/kelto-journey/candidates`);
  await driver.call('POST', `${path}/kelto-candidates/${id}/accept`);
  return data.find((offer: JourneyCandidate) => offer.requestId === id).pickupEtaMinutes;
}

const minutesOfNext = () => minutesOf(workingUnit('unidad-sinfoto', 500));

const standing = async (unit: Unit, seconds: number) => {
  for (let passed = 0; passed < seconds; passed += 14) {
    await wait(14);
    tell(unit, 3000, 0);
  }
};

async function standFor(unit: Unit, goOn: (world: World, ride: Ride) => void) {
  const { world } = service;
  const ride = createRide(world, 'cuenta-pasajera', sampleRide());
  matchRide(world, ride, unit, journeyOf(world, unit)?.id);
  arriveAtPickup(world, ride);
  await wait(240);
  goOn(world, ride);
}

test.each<[string, number, (unit: Unit) => Promise<unknown>]>([
  ['no stop', 7, async () => undefined],
  ['four minutes in traffic', 9, (unit) => standing(unit, 240)],
  ['four minutes without a signal', 9, () => wait(240)],
  ['a break', 7, (unit) => standing(unit, 1200)],
  ['a break without a signal', 7, () => wait(1200)],
  ['a wait of four minutes for a passenger', 7, (unit) => standFor(unit, boardPassenger)],
  [
    'a wait of four minutes for one who never came',
    7,
    (unit) => standFor(unit, (world, ride) => missPassenger(world, ride, false)),
  ],
])(
  'after a drive of ten minutes with %s, the next vehicle is expected in %i minutes',
  async (_name, minutes, stop) => {
    const unit = workingUnit('unidad-mixta', 0);
    // A driver rests before setting out.
    await wait(10);
    tell(unit, 0, 0);
    await wait(240);
    await drive(unit, 0, 3000);
    await stop(unit);
    await drive(unit, 3000, END);
    expect(await minutesOfNext()).toBe(minutes);
  },
);

test('the slow traffic of an hour ago doesn’t delay the next vehicle', async () => {
  const unit = workingUnit('unidad-mixta', 500);
  await drive(unit, 500, END - 400, 3);
  await wait(3600);
  tell(unit, 500);
  await drive(unit, 500, END - 400);
  expect(await minutesOfNext()).toBe(7);
});

test('the slow traffic of the evening doesn’t delay the first vehicle of the morning', async () => {
  const unit = workingUnit('unidad-mixta', 500);
  await drive(unit, 500, END - 400, 3);
  await wait(8 * 3600);
  expect(await minutesOfNext()).toBe(7);
});

test('passengers and drivers see the same minutes on all screens, including earlier pickups', async () => {
  const { world } = service;
  await drive(workingUnit('unidad-mixta', 500), 500, END - 400, 4);
  const unit = workingUnit('unidad-sinfoto', 340);
  expect(await minutesOf(unit)).toBe(13);
  matchRide(world, createRide(world, 'cuenta-sinfoto', sampleRide()), unit);
  expect(await minutesOf(unit)).toBe(14);

  const end = pointAlong(line, END);
  const quote = await passenger.call('POST', '/client/ride-requests/preview', {
    city: 'Maturín',
    originLat: WAITS_AT.lat,
    originLng: WAITS_AT.lng,
    originLabel: 'Casa',
    destinationLat: end.lat,
    destinationLng: end.lng,
    destinationLabel: 'Trabajo',
    partySize: 1,
  });
  expect(quote.data.pickupOptions[0].vehicleEtaMinutes).toBe(14);

  const { quoteId } = quote.data;
  await passenger.call('POST', '/client/ride-requests', { quoteId, paymentMethod: 'CASH' });
  const ride = world.liveRidesOfPassenger('cuenta-pasajera')[0]!;
  expect(await minutesOnMap(unit, ride)).toBe(7);
  expect(await accept(unit, ride)).toBe(14);
  expect(await minutesOfDriver(unit, ride)).toBe(14);
  expect(await minutesOnMap(unit, ride)).toBe(14);

  // Colleagues get on one after the other, but the vehicle only stops once.
  for (const id of ['otra', 'tercera']) matchRide(world, createRide(world, id, sampleRide()), unit);
  expect(await minutesOnMap(unit, ride)).toBe(14);
});

test('a driver sees the same minutes to a passenger’s door as the passenger, also away from the line', async () => {
  const { world } = service;
  await drive(workingUnit('unidad-mixta', 500), 500, END - 400, 6);
  const unit = workingUnit('unidad-sinfoto', 500);
  const minutesToLine = await minutesOf(unit);
  const door = { ...WAITS_AT, lng: WAITS_AT.lng + 0.006, label: 'Casa' };
  const wishes = { origin: door, meetingPoint: door, pickupMode: 'AUTO_DETOUR' } as const;
  const ride = createRide(world, 'cuenta-pasajera', sampleRide({ ...wishes, exclusive: true }));
  /** The minutes in the driver's journey, on the ride's map and, until the passenger boards, on the home. */
  const shown = async () => [
    await minutesOfDriver(unit, ride),
    await minutesOnMap(unit, ride),
    ...(ride.boardedAt ? [] : [await minutesOf(unit)]),
  ];
  const told = await accept(unit, ride);
  expect(told).toBeGreaterThan(minutesToLine);
  expect(await shown()).toEqual([told, told, told]);

  const minutesFrom = async (place: Point) => {
    await wait(60);
    recordFix(world, unit, { ...place, speed: 10, accuracy: 10 });
    return shown();
  };
  const farAside = { ...pointAlong(line, 3000), lng: door.lng + 0.03 };
  expect(await minutesFrom(farAside)).toEqual([15, 15, 15]);
  expect(await minutesFrom({ ...WAITS_AT, lng: WAITS_AT.lng + 0.0018 })).toEqual([1, 1, 1]);
  expect(await minutesFrom({ ...door, lng: door.lng - 0.001 })).toEqual([1, 1, 1]);
  boardPassenger(world, ride);
  expect(await minutesFrom(farAside)).toEqual([18, 18]);
  // A vague position doesn't change the minutes.
  const nextStreet = (lng: number) => ({ ...farAside, lng: pointAlong(line, 3000).lng + lng });
  expect(await minutesFrom(nextStreet(0.002))).toEqual(await minutesFrom(nextStreet(0.0022)));
});

test('once a vehicle has missed its passenger, their home no longer counts the minutes to it', async () => {
  const { world } = service;
  const unit = workingUnit('unidad-sinfoto', 4000);
  const place = { ...WAITS_AT, label: 'Parada' };
  const ride = createRide(world, 'cuenta-pasajera', sampleRide({ meetingPoint: place }));
  matchRide(world, ride, unit);
  await drive(unit, 4000, 5200);
  expect(await minutesOf(unit)).toBe(1);
  await drive(unit, 5200, 5600);
  expect(await minutesOf(unit)).toBeNull();
});
