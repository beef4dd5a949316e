import { pointAlong } from '@/domain/geometry';

import { isAsked } from '../journeys/asking';
import { startJourney } from '../journeys/journeys';
import { createRide, matchRide } from '../rides/rides';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import type { Service } from '../service';
import { signIn } from '../testing/people';
import type { Person } from '../testing/people';
import { DIRECTIONS } from '../town/trayectos';
import { recordFix, startUnit } from '../units/units';

const [out] = DIRECTIONS;
if (!out) throw new Error('The town has no trayecto');
const { trayecto, zoneId, line } = out;
const HOME = pointAlong(line, 5000);

let service: Service;
let passenger: Person;
beforeAll(async () => {
  service = await startService({ port: 0, accessTokenSeconds: 86_400 });
  passenger = await signIn(service, 'pasajera');
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

/** A place east of the line. A thousandth of a degree is about 100 m. */
function place(meters: number, thousandths = 0, accuracy = 10) {
  const { lat, lng } = pointAlong(line, meters);
  return { lat, lng: lng + thousandths / 1000, accuracy, speed: 3 };
}

function workingUnit(id: string, at: ReturnType<typeof place>) {
  const { world } = service;
  const unit = world.units.get(id);
  if (!unit) throw new Error('The seeds lost a unit');
  startUnit(world, unit, trayecto.id, at);
  startJourney(world, unit, { zoneId });
  return unit;
}

const here = `lat=${HOME.lat}&lng=${HOME.lng}&routeId=${trayecto.id}&targetZoneId=${zoneId}`;
const next = async () =>
  (await passenger.call('GET', `/client/kelto/approach?${here}`)).data.nextUnitId;

type Places = Parameters<typeof place>[];
const minutes = (count: number, at: (minute: number) => Places[number]): Places =>
  Array.from({ length: count }, (_, minute) => at(minute));

test.each<[string, 'is' | 'isn’t', Places]>([
  ['eats at home', 'isn’t', minutes(5, () => [1000, 9])],
  ['eats at home and has a silent phone', 'isn’t', [[1000, 9]]],
  [
    'moves on slowly in a queue for petrol',
    'isn’t',
    minutes(14, (minute) => [1000 + 10 * minute, 9]),
  ],
  ['drives round a closed street', 'is', minutes(8, (minute) => [1000 + 150 * minute, 3])],
  ['stands in a traffic jam', 'is', minutes(8, () => [1000, 0.3, 40])],
  ['has a wrong position in a traffic jam', 'is', [[1000], [1000, 5], [1000], [1000], [1000]]],
  ['has only vague positions', 'is', minutes(8, () => [1000, 5, 500])],
  ['waits near the end of the line', 'is', minutes(8, () => [0, 2])],
  ['drives back from a passenger’s door', 'is', minutes(6, (minute) => [600, 14 - 2 * minute])],
  ['drives back from lunch', 'is', [...minutes(20, () => [600, 9]), [600, 7], [600, 5], [600, 3]]],
  [
    'comes from a garage, and waits on the line with a browser’s positions',
    'is',
    minutes(10, (minute) => [1000, minute < 2 ? 9 : 0, 90]),
  ],
])('a driver who %s %s announced', async (_, verb, places) => {
  const unit = workingUnit('unidad-mixta', place(...(places[0] ?? [0])));
  for (const each of places) {
    recordFix(service.world, unit, place(...each));
    await service.clock.advance(60_000);
  }
  if (places.length === 1) await service.clock.advance(200_000);
  expect(await next()).toBe(verb === 'is' ? unit.id : null);
});

test('passengers wait for the vehicle that comes, and drivers who are away can still be asked', async () => {
  const { world, clock } = service;
  const away = workingUnit('unidad-mixta', place(4000));
  const wish = { routeId: trayecto.id, targetZoneId: zoneId, ...HOME, seats: 1, comfort: 'ANY' };
  await passenger.call('POST', '/client/kelto/next-interest', { ...wish, minutes: 30 });
  const awaited = async () =>
    (await passenger.call('GET', '/client/kelto/next-interest')).data.unitId;
  expect(await awaited()).toBe(away.id);
  recordFix(world, away, place(4000, 9));
  await clock.advance(240_000);
  expect([await next(), await awaited()]).toEqual([null, undefined]);

  const origin = { city: 'Maturín', originLat: HOME.lat, originLng: HOME.lng, originLabel: 'Casa' };
  const end = line.at(-1);
  const planned = {
    destinationLat: end?.lat,
    destinationLng: end?.lng,
    destinationLabel: 'Trabajo',
  };
  const automatic = {
    automaticRouteId: trayecto.id,
    automaticTargetZoneId: zoneId,
    flexibleDropoff: true,
  };
  const quote = async (trip: object) => {
    const body = { ...origin, partySize: 1, ...trip };
    return (await passenger.call('POST', '/client/ride-requests/preview', body)).data;
  };
  for (const trip of [planned, automatic]) {
    const answer = await quote(trip);
    const availabilityStatus = 'WAITING_COMPATIBLE_UNIT';
    expect(answer).toMatchObject({ available: true, availabilityStatus });
    expect(answer.pickupOptions[0]).not.toHaveProperty('vehicleEtaMinutes');
  }

  const coming = workingUnit('unidad-sinfoto', place(1000));
  await clock.advance(1000);
  recordFix(world, coming, place(1010));
  expect([await next(), await awaited()]).toEqual([coming.id, coming.id]);
  expect((await quote(automatic)).automaticSelection.unitId).toBe(coming.id);
  const meetingPoint = { ...HOME, label: 'Parada' };
  const ride = createRide(world, 'cuenta-otra', sampleRide({ origin: meetingPoint, meetingPoint }));
  expect([coming, away].map((unit) => isAsked(world, unit, ride))).toEqual([true, false]);
  await clock.advance(21_000);
  expect(isAsked(world, away, ride)).toBe(true);
  // Once the driver has accepted, they come.
  matchRide(world, ride, away);
  recordFix(world, away, place(4000, 9));
  expect(await next()).toBe(away.id);
});

test('a vehicle is announced again as soon as it is back on its line', async () => {
  const { world, clock } = service;
  const unit = workingUnit('unidad-mixta', place(1000, 9));
  await clock.advance(30 * 60_000);
  recordFix(world, unit, place(1000, 5));
  expect(await next()).toBeNull();
  await clock.advance(30_000);
  recordFix(world, unit, place(1000, 0.3));
  expect(await next()).toBe(unit.id);
});

test('a driver who moves up in the queue at the terminal is announced, however long it takes', async () => {
  const unit = workingUnit('unidad-mixta', place(80));
  const hangUp = service.world.presence.open('cuenta-mixta');
  for (const meters of [70, 60, 50, 40, 30]) {
    await service.clock.advance(40 * 60_000);
    recordFix(service.world, unit, place(meters));
  }
  expect(await next()).toBe(unit.id);
  hangUp();
});

test.each([
  ['whose phone is silent', 0],
  ['whose phone seems to move a little', 20],
])('a driver who rests for hours, %s, isn’t announced, but can be asked', async (_, meters) => {
  const { world, clock } = service;
  const unit = workingUnit('unidad-mixta', place(1000));
  const hangUp = world.presence.open('cuenta-mixta');
  await passenger.call('POST', '/client/proximity-alerts', {
    unitId: unit.id,
    ...HOME,
    radiusMeters: 500,
  });
  for (const [announced, alerts] of [
    [unit.id, 1],
    [null, 0],
  ] as const) {
    for (const sense of [1, -1, 1]) {
      await clock.advance(30 * 60_000);
      if (meters > 0) recordFix(world, unit, place(1000 + sense * meters));
    }
    expect(await next()).toBe(announced);
    expect(world.alertsForUnit(unit.id)).toHaveLength(alerts);
  }
  const meetingPoint = { ...HOME, label: 'Parada' };
  const ride = createRide(world, 'cuenta-otra', sampleRide({ origin: meetingPoint, meetingPoint }));
  expect(isAsked(world, unit, ride)).toBe(true);
  hangUp();
});
