import { nearestOnLine, pointAlong } from '@/domain/geometry';

import { headFor, setJourney, startJourney } from '../journeys/journeys';
import { updateOffers } from '../journeys/offers';
import { endOrder, orderOfRide, payOrder, renewFare } from '../orders/orders';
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
import { signIn } from '../testing/people';
import type { Person } from '../testing/people';
import { DIRECTIONS } from '../town/trayectos';
import type { Unit } from '../units/unit';
import { recordFix, startUnit, stopUnit } from '../units/units';
import { forgetOld } from './quotes';

const line = DIRECTIONS[0]?.line ?? [];
const place = (meters: number, aside = 0) => {
  const { lat, lng } = pointAlong(line, meters);
  return { lat, lng: lng + aside };
};

let service: Service;
let passenger: Person;
beforeAll(async () => {
  const settings = { devLevers: true, accessTokenSeconds: 86_400 };
  service = await startService({ port: 0, sim: true, ...settings });
  passenger = await signIn(service, 'pasajera');
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

const wishes = (changes: object = {}) => ({
  city: 'Maturín',
  ...from(place(2000)),
  ...to(place(5000)),
  partySize: 1,
  exclusiveRide: false,
  comfortPreference: 'ANY',
  ...changes,
});
const from = ({ lat, lng }: { lat: number; lng: number }) => ({
  originLat: lat,
  originLng: lng,
  originLabel: 'Casa',
});
const to = ({ lat, lng }: { lat: number; lng: number }) => ({
  destinationLat: lat,
  destinationLng: lng,
  destinationLabel: 'Trabajo',
});
const quote = async (changes: object = {}) =>
  (await passenger.call('POST', '/client/ride-requests/preview', wishes(changes))).data;
const request = (quoteId: string, paymentMethod = 'CASH') =>
  passenger.call('POST', '/client/ride-requests', { quoteId, paymentMethod });

const [direction, back] = DIRECTIONS;
const automatic = {
  destinationLat: undefined,
  destinationLng: undefined,
  flexibleDropoff: true,
  automaticRouteId: direction?.trayecto.id,
  automaticTargetZoneId: direction?.zoneId,
};

const FAR = place(2000, 0.005);
const BROUGHT = { ...to(place(5000, 0.006)), arrivalMode: 'DIRECT_DESTINATION' };

/** Fills all vehicles. Prices then don't depend on whether the passenger can reach one in time. */
function fillVehicles() {
  for (const vehicle of service.world.vehicles.values()) vehicle.seatsTaken = vehicle.unit.capacity;
}

test.each([
  ['one seat', {}, 0.75, 0],
  ['three seats with air conditioning', { partySize: 3, comfortPreference: 'AIR' }, 3.39, 0],
  ['a private ride', { exclusiveRide: true }, 3, 0],
  ['a ride after a walk to the line', from(FAR), 0.75, 0],
  ['a pickup at the door with one seat', { ...from(FAR), pickupMode: 'AUTO_DETOUR' }, 0.75, 0],
  ['a pickup at the door', { ...from(FAR), partySize: 4, pickupMode: 'AUTO_DETOUR' }, 3, 1.3],
  ['a drop-off at the door', BROUGHT, 0.75, 1.3],
  ['a drop-off at a door beside the line', { ...BROUGHT, ...to(place(5000, 0.0004)) }, 0.75, 0],
  [
    'a pickup and a drop-off at the door',
    { ...from(FAR), ...BROUGHT, partySize: 4, pickupMode: 'AUTO_DETOUR' },
    3,
    2.6,
  ],
])('the price of %s', async (_, changes, corridorUsd, directExtraUsd) => {
  fillVehicles();
  const { available, fare } = await quote(changes);
  expect(available).toBe(true);
  expect(fare).toMatchObject({ corridorUsd, directExtraUsd });
  expect(fare.totalUsd).toBeCloseTo(corridorUsd + directExtraUsd);
  expect((await quote(changes)).fare).toEqual(fare);
});

test('a quote says where the passenger gets on', async () => {
  fillVehicles();
  const walk = await quote({ ...from(FAR), partySize: 4 });
  expect(walk).toMatchObject({ pickupChoiceRequired: true, compatibleRoute: { code: 'T-01' } });
  const meeting = { lat: walk.pickupMeetingLat, lng: walk.pickupMeetingLng };
  expect(nearestOnLine(line, meeting).offMeters).toBeLessThan(1);
  expect(walk.pickupOptions[0].walkDistanceMeters).toBeGreaterThan(500);
  const fetched = await quote({ ...from(FAR), partySize: 4, pickupMode: 'AUTO_DETOUR' });
  expect(fetched).toMatchObject({ pickupMeetingLat: FAR.lat, pickupWalkMeters: 0 });
  const alone = await quote(from(FAR));
  expect(alone.pickupOptions[1]).toMatchObject({
    available: false,
    reason: 'EXCLUSIVE_PICKUP_REQUIRED',
  });
});

test.each(['Tu ubicación actual', 'Última ubicación disponible', 'Punto de recogida'])(
  'drivers read the name of the place instead of “%s”',
  async (originLabel) => {
    const unnamed = { ...from(FAR), originLabel };
    const { quoteId } = await quote({ ...unnamed, partySize: 4, pickupMode: 'AUTO_DETOUR' });
    const { data } = await request(quoteId);
    const ride = service.world.rides.get(data.id);
    expect(ride?.meetingPoint.label).toMatch(/^La Floresta, Avenida/);
  },
);

test.each([
  ['no trayecto goes there', to({ lat: 9.9, lng: -63.4 }), 'NO_CORRIDOR', /Cambia uno de los dos/],
  [
    'too far for a detour',
    { ...to(place(5000, -0.022)), arrivalMode: 'DIRECT_DESTINATION' },
    'DETOUR_LIMIT',
    /^Tu destino .* bajar sobre el trayecto/,
  ],
  ['a vehicle that is gone', { quickUnitId: 'unidad-mixta' }, 'NO_COMPATIBLE_UNIT'],
  [
    'the last stop',
    { ...automatic, ...from(place(Infinity)) },
    'NO_CORRIDOR',
    /^Este sentido termina/,
  ],
  ['far beyond it', { ...automatic, ...from({ lat: 9.9, lng: -63.4 }) }, 'NO_CORRIDOR', /Acércate/],
])('not available: %s', async (_, changes, code, message = /./) => {
  const answer = await quote(changes);
  expect(answer.message).toMatch(message);
  expect(answer).toMatchObject({
    available: false,
    code,
    coverageAvailable: code !== 'NO_CORRIDOR',
  });
});

test('if the chosen vehicle goes elsewhere, the passenger is sent to the planner, which finds the trip', async () => {
  const vehicles = [...service.world.vehicles.values()];
  const { unit } = vehicles.find((vehicle) => vehicle.direction === direction)!;
  const back = { ...from(place(5000)), ...to(place(2000)) };
  expect(await quote(back)).toMatchObject({ coverageAvailable: true });
  expect(await quote({ ...back, quickUnitId: unit.id })).toMatchObject({
    available: false,
    coverageAvailable: true,
    message: 'Ese vehículo no te lleva ahí. Planifica tu viaje desde Viajar.',
  });
  const nowhere = { ...back, ...to({ lat: 9.9, lng: -63.4 }), quickUnitId: unit.id };
  expect(await quote(nowhere)).toMatchObject({
    coverageAvailable: false,
    message: expect.stringMatching(/^Ningún trayecto .* Vuelve al mapa/),
  });
});

test('without vehicles, a ride has a price but isn’t available', async () => {
  await fetch(`${service.url}/dev/simulation`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ vehicles: 0 }),
  });
  const empty = await quote();
  expect(empty).toMatchObject({ available: false, availabilityStatus: 'NO_LIVE_UNITS' });
  expect(empty.fare.totalUsd).toBe(0.75);
  await fetch(`${service.url}/dev/simulation`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ vehicles: 18 }),
  });
});

test('if no suitable vehicle is coming, the quote says so, and the search lasts longer', async () => {
  const search = async (meanwhile = () => {}, changes = {}) => {
    const answer = await quote(changes);
    meanwhile();
    const { data } = await request(answer.quoteId);
    const ride = service.world.rides.get(data.id)!;
    cancelRide(service.world, ride, 'Prueba.');
    return { ...answer, seconds: (ride.expiresAt - ride.createdAt) / 1000 };
  };
  const usual = await search();
  expect(usual).toMatchObject({ available: true, seconds: 150 });
  expect(usual).not.toHaveProperty('availabilityStatus');
  expect(usual.pickupOptions[0]).toHaveProperty('vehicleEtaMinutes');

  // Others may take the last seats before the passenger has confirmed the trip.
  for (const changes of [{}, automatic]) {
    service.reset();
    expect(await search(fillVehicles, changes)).toMatchObject({ available: true, seconds: 900 });
  }
  const uncertain = await search();
  const availabilityStatus = 'WAITING_COMPATIBLE_UNIT';
  expect(uncertain).toMatchObject({ available: true, availabilityStatus, seconds: 900 });
  expect(uncertain.pickupOptions[0]).not.toHaveProperty('vehicleEtaMinutes');
});

test('nobody searches for a vehicle that leaves long before they are there', async () => {
  expect(await quote(from(place(300, 0.018)))).toMatchObject({ code: 'WALK_TIMING' });
});

test('the automatic request first asks the vehicle that it found', async () => {
  const { automaticSelection, selectedVehicle, quoteId } = await quote(automatic);
  expect(selectedVehicle.targetZone.name).toBe(direction?.toward);
  const { data } = await request(quoteId);
  expect(data.quickTarget).toMatchObject({
    automaticSelection: true,
    flexibleDropoff: true,
    unitId: automaticSelection.unitId,
  });
  await service.clock.advance(8000);
  const { matchedJourney } = (await passenger.call('GET', '/client/ride-requests/active')).data;
  expect(matchedJourney.unit.id).toBe(automaticSelection.unitId);
});

test('at a first stop, the automatic request finds a vehicle about to turn, and is open to all', async () => {
  const { world, clock } = service;
  const [next, ...others] = world.vehicles.values();
  if (!next || !back) throw new Error('The town is empty');
  const length = back.trayecto.lengthMeters;
  const putAt = async (metersToEnd: number) => {
    Object.assign(next, { direction: back, along: length - metersToEnd, seatsTaken: 0 });
    await clock.advance(1000);
    return quote({ ...automatic, ...from(place(0)) });
  };
  for (const { unit } of others) world.vehicles.delete(unit.id);
  expect(await putAt(1300)).toMatchObject({ available: false, code: 'NO_COMPATIBLE_UNIT' });
  const { quoteId, automaticSelection, selectedVehicle, pickupOptions } = await putAt(900);
  expect(automaticSelection.unitId).toBe(next.unit.id);
  expect(selectedVehicle.targetZone.name).toBe(direction?.toward);
  expect(pickupOptions[0].vehicleEtaMinutes).toBe(1);
  const chosen = { ...automatic, automaticRouteId: undefined, quickUnitId: next.unit.id };
  expect(await quote({ ...chosen, ...from(place(0)) })).not.toHaveProperty('quoteId');

  const { data } = await request(quoteId);
  expect(data.quickTarget).toMatchObject({ automaticSelection: true });
  expect(data.quickTarget).not.toHaveProperty('unitId');
  await clock.advance(130_000);
  const ride = world.rides.get(data.id);
  expect(ride).toMatchObject({ unitId: next.unit.id, direction: 'IDA' });
});

describe('between two trayectos', () => {
  const trip = { ...from({ lat: 9.747, lng: -63.1768 }), ...to({ lat: 9.755, lng: -63.1768 }) };
  const lines = [DIRECTIONS[0]!, DIRECTIONS[2]!] as const;
  const [COMING, PASSED] = [
    [0, 1000],
    [4000, 4000],
  ] as const;

  /** Leaves one vehicle on each, so many metres from its beginning. Without metres, there is none. */
  async function driveAt(...along: (number | null)[]) {
    const { world, clock } = service;
    const [first, second, ...others] = world.units.all().filter(({ id }) => world.vehicles.has(id));
    for (const { id } of others) world.vehicles.delete(id);
    [first!, second!].forEach((unit, index) => {
      const [way, meters] = [lines[index]!, along[index] ?? null];
      world.units.update(unit, { routeId: way.trayecto.id });
      if (meters === null) world.vehicles.delete(unit.id);
      else
        Object.assign(world.vehicles.get(unit.id)!, {
          direction: way,
          along: meters,
          seatsTaken: 0,
        });
    });
    await clock.advance(1000);
  }
  const shown = async (changes: object = {}) =>
    (await quote({ ...trip, ...changes })).compatibleRoute?.code;

  test('the better one is shown, and stays until the other is much better', async () => {
    await driveAt(PASSED[0], COMING[1]);
    expect(await shown()).toBe('T-02');
    await driveAt(...COMING);
    expect(await shown()).toBe('T-02');
    expect(await shown({ partySize: 2 })).toBe('T-02');
    await driveAt(COMING[0], PASSED[1]);
    expect(await shown()).toBe('T-01');
  });

  test('the one on the screen stays after its vehicle has passed, while no other is near', async () => {
    await driveAt(PASSED[0], COMING[1]);
    expect(await shown()).toBe('T-02');
    await driveAt(4900, 4500);
    expect(await shown()).toBe('T-02');
  });

  test.each([
    ['another trip', () => quote()],
    [
      'a search',
      async () => {
        const { data } = await request((await quote(trip)).quoteId);
        await passenger.call('DELETE', `/client/ride-requests/${data.id}`);
      },
    ],
    ['five minutes', () => service.clock.advance(301_000)],
  ])('after %s, the choice is a new one', async (_, pass) => {
    await driveAt(PASSED[0], COMING[1]);
    expect(await shown()).toBe('T-02');
    await pass();
    await driveAt(...COMING);
    expect(await shown()).toBe('T-01');
  });

  test('one without vehicles is not shown while the other has some', async () => {
    await driveAt(null, PASSED[1]);
    expect(await quote(trip)).toMatchObject({ available: true, compatibleRoute: { code: 'T-02' } });
  });

  test('one whose vehicle is coming is shown, even if the other is a little nearer', async () => {
    await driveAt(2000, 750);
    const answer = await quote({ ...trip, ...from({ lat: 9.747, lng: -63.178 }) });
    expect(answer).toMatchObject({ available: true, compatibleRoute: { code: 'T-02' } });
    expect(answer).not.toHaveProperty('availabilityStatus');
  });

  test('one whose vehicle is coming is shown, rather than one that is a long walk away', async () => {
    await driveAt(374, 3582);
    const ends = { ...from({ lat: 9.759, lng: -63.17 }), ...to({ lat: 9.773, lng: -63.183 }) };
    expect(await quote(ends)).toMatchObject({ available: true, compatibleRoute: { code: 'T-02' } });
  });

  test.each([
    ['air conditioning', { comfortPreference: 'AIR' }],
    ['a private ride', { exclusiveRide: true }],
    ['more seats', { partySize: 3 }],
  ])('after choosing %s, a passenger sees one with such a vehicle', async (_, options) => {
    const { world, clock } = service;
    const nearer = to({ lat: 9.755, lng: -63.1742 });
    await driveAt(PASSED[0], COMING[1]);
    expect(await shown(nearer)).toBe('T-02');
    await driveAt(...COMING);
    const [first, second] = world.vehicles.values();
    world.units.update(first!.unit, { capacity: 4, hasAirConditioning: true });
    world.units.update(second!.unit, { capacity: 4, hasAirConditioning: false });
    second!.seatsTaken = 2;
    await clock.advance(1000);
    expect(await shown({ ...nearer, ...options })).toBe('T-01');
  });

  const booked = async () => {
    const scheduledAt = new Date(service.clock.now() + 7_200_000).toISOString();
    const later = { ...wishes(trip), scheduledAt };
    const { data } = await passenger.call('POST', '/client/scheduled-rides/preview', later);
    return data.compatibleRoute.name;
  };

  test('a later ride is on one where somebody works, even if they are at home now', async () => {
    const { world, clock } = service;
    world.pastDays.clear();
    await driveAt(null, PASSED[1]);
    expect(await booked()).toBe('La Cruz → Juanico');
    const unit = world.units.get('unidad-mixta')!;
    const workDaysAgo = (days: number) =>
      world.recall(clock.now() - days * 86_400_000, () => {
        startUnit(world, unit, lines[0].trayecto.id, place(0));
        stopUnit(world, unit);
      });
    workDaysAgo(20);
    expect(await booked()).toBe('La Cruz → Juanico');
    workDaysAgo(2);
    expect(await booked()).toBe('Centro → Tipuro');
  });

  test('a later ride doesn’t depend on the vehicles of today', async () => {
    await driveAt(PASSED[0], COMING[1]);
    expect(await shown()).toBe('T-02');
    expect(await booked()).toBe('Centro → Tipuro');
  });
});

test('unpaid transfers block deleting the account and, from the second one on, further transfers', async () => {
  const { world, seeds } = service;
  const ask = async (paymentMethod: string) => {
    const answer = await request((await quote()).quoteId, paymentMethod);
    const ride = world.rides.get(answer.data?.id);
    if (ride) cancelRide(world, ride, 'Prueba.');
    return answer;
  };
  const farewell = { password: seeds.password, confirmation: 'ELIMINAR' };
  const leave = () => passenger.call('DELETE', '/client/account', farewell);
  const refused = { status: 409, message: expect.stringMatching(/^Tienes viajes por pagar/) };
  // The demo passenger has one such trip already.
  expect(await leave()).toMatchObject(refused);
  const ride = createRide(world, 'cuenta-pasajera', sampleRide({ paymentMethod: 'PAGO_MOVIL' }));
  matchRide(world, ride, world.units.get('unidad-mixta')!);
  boardPassenger(world, ride);
  completeRide(world, ride);
  expect((await ask('PAGO_MOVIL')).status).toBe(200);
  endOrder(world, orderOfRide(world, ride)!, 'EXPIRED');
  const renewed = renewFare(world, ride);

  expect(await ask('PAGO_MOVIL')).toMatchObject(refused);
  expect((await ask('CASH')).status).toBe(200);
  payOrder(world, renewed);
  expect((await ask('PAGO_MOVIL')).status).toBe(200);
});

test('a repeated request creates only one ride, at the quoted price, which can be cancelled', async () => {
  const { quoteId } = await quote({ partySize: 2 });
  const stranger = await signIn(service, 'mixta');
  const body = { quoteId, paymentMethod: 'CASH' };
  expect((await stranger.call('POST', '/client/ride-requests', body)).status).toBe(410);

  const { data: ride } = await request(quoteId);
  expect(ride).toMatchObject({ status: 'SEARCHING', fareUsd: 1.5 });
  await service.clock.advance(6 * 60_000);
  expect((await request(quoteId)).data.id).toBe(ride.id);

  service.reset();
  const { quoteId: second } = await quote();
  const { data: other } = await request(second);
  const path = `/client/ride-requests/${other.id}?reason=DELAY`;
  expect((await passenger.call('DELETE', path)).data.status).toBe('CANCELLED');
  expect((await passenger.call('DELETE', path)).data.status).toBe('CANCELLED');

  const { quoteId: old } = await quote();
  await service.clock.advance(6 * 60_000);
  expect((await request(old)).status).toBe(410);
});

test('expired quotes are removed without looking at all that are still valid', () => {
  let looks = 0;
  const expiring = (expiresAt: number) => ({
    get expiresAt() {
      looks += 1;
      return expiresAt;
    },
  });
  const now = service.clock.now();
  // The first one was made before the machine's clock was set back.
  const quotes = new Map(
    [now + 3_600_000, now - 1000, now].map((at, id) => [`${id}`, expiring(at)]),
  );
  for (let id = 3; id < 1000; id += 1) quotes.set(`${id}`, expiring(now + id));
  forgetOld(quotes, now);
  expect([...quotes.keys()][0]).toBe('3');
  expect(looks).toBeLessThan(10);
});

test('a passenger can’t request and cancel rides without limit', async () => {
  const statuses = new Set<number>();
  for (let count = 0; count <= 100; count += 1) {
    const { status, data } = await request((await quote()).quoteId);
    statuses.add(status);
    if (data) await passenger.call('DELETE', `/client/ride-requests/${data.id}`);
  }
  expect([...statuses]).toEqual([200, 409]);
});

test('a quote for a chosen vehicle is no longer valid once the vehicle is full or has turned', async () => {
  const [chosen] = [...service.world.vehicles.values()]
    .filter(({ direction }) => direction === DIRECTIONS[0])
    .toSorted((a, b) => b.along - a.along);
  if (!chosen) throw new Error('The town is empty');
  const aimed = {
    ...from(place(chosen.along + 300)),
    destinationLat: undefined,
    destinationLng: undefined,
    flexibleDropoff: true,
    quickUnitId: chosen.unit.id,
    quickJourneyId: chosen.journeyId,
    quickTargetZoneId: chosen.direction.zoneId,
  };
  chosen.seatsTaken = chosen.unit.capacity - 1;
  expect(await quote({ ...aimed, partySize: 2 })).toMatchObject({
    available: false,
    message: expect.stringContaining('ya no tiene puestos'),
  });
  const { quoteId, available } = await quote(aimed);
  expect(available).toBe(true);
  chosen.seatsTaken = chosen.unit.capacity;
  expect((await request(quoteId)).message).toContain('ya no tiene puestos');
  chosen.seatsTaken = 0;

  const left = chosen.direction.trayecto.lengthMeters - chosen.along;
  await service.clock.advance((left / 10 + 30) * 1000);
  expect(chosen.direction).toBe(DIRECTIONS[1]);
  expect((await request(quoteId)).status).toBe(410);
  expect(await quote(aimed)).toMatchObject({ available: false, code: 'NO_COMPATIBLE_UNIT' });
});

test.each([
  ['stands', [{ ...place(2000), speed: 0 }], 70, 90],
  ['seems to stand, without a reported speed', [place(2010), place(2000)], 70, 90],
  ['drives', [{ ...place(2000), speed: 8 }], 20, 40],
  ['seems to drive, without a reported speed', [place(1950), place(2000)], 20, 40],
])(
  'a vehicle a little past the passenger can be requested while it %s',
  async (_, way, beside, past) => {
    const { world, clock } = service;
    const unit = world.units.get('unidad-mixta')!;
    startUnit(world, unit, direction!.trayecto.id, way[0]!);
    await clock.advance(5000);
    recordFix(world, unit, way.at(-1)!);
    const { id: quickJourneyId } = startJourney(world, unit, { zoneId: direction!.zoneId });
    const aimed = {
      destinationLat: undefined,
      destinationLng: undefined,
      flexibleDropoff: true,
      quickUnitId: unit.id,
      quickJourneyId,
      quickTargetZoneId: direction!.zoneId,
    };
    const missed = await quote({ ...aimed, ...from(place(2000 - past)) });
    expect(missed).toMatchObject({ message: 'Ese vehículo no puede recogerte ahora. Elige otro.' });
    // Others may be coming.
    expect(missed).not.toHaveProperty('availabilityStatus');
    const { quoteId } = await quote({ ...aimed, ...from(place(2000 - beside)) });
    const { id } = (await request(quoteId)).data;
    expect(updateOffers(world, unit).map((ride) => ride.id)).toEqual([id]);
  },
);

test('a vehicle that is busy at a stop can still be requested further on', async () => {
  const { world } = service;
  world.vehicles.clear();
  const unit = world.units.get('unidad-mixta')!;
  startUnit(world, unit, direction!.trayecto.id, { ...place(2000), speed: 8 });
  startJourney(world, unit, { zoneId: direction!.zoneId });
  const other = createRide(world, 'cuenta-sinfoto', {
    ...sampleRide(),
    meetingPoint: { ...place(2200), label: 'Parada' },
  });
  matchRide(world, other, unit);
  const aimed = { quickUnitId: unit.id, quickTargetZoneId: direction!.zoneId };
  // The driver passes this passenger before they have time to answer.
  expect(await quote({ ...aimed, ...from(place(2080)) })).toMatchObject({ available: false });
  const shown = (await passenger.call('GET', `/client/tracking/${unit.routeId}`)).data.units;
  expect(shown.find((each: Unit) => each.id === unit.id)).toMatchObject({ quickAvailable: true });
  expect(await quote({ ...automatic, ...from(place(2600)) })).toMatchObject({
    automaticSelection: { unitId: unit.id },
  });
  // While the driver is busy, one who can answer now would take an automatic request.
  const behind = world.units.get('unidad-sinfoto')!;
  startUnit(world, behind, direction!.trayecto.id, { ...place(1000), speed: 8 });
  startJourney(world, behind, { zoneId: direction!.zoneId });
  expect(await quote({ ...automatic, ...from(place(2600)) })).toMatchObject({
    automaticSelection: { unitId: behind.id },
  });
  const { id } = (await request((await quote({ ...aimed, ...from(place(2600)) })).quoteId)).data;
  const offers = () => updateOffers(world, unit).map((ride) => ride.id);
  expect(offers()).toEqual([]);
  arriveAtPickup(world, other);
  boardPassenger(world, other);
  expect(offers()).toEqual([id]);
});

describe('five minutes on foot from the trayecto', () => {
  const home = { lat: place(3000).lat, lng: place(3000).lng + 0.003 };
  const [near, far] = ['unidad-mixta', 'unidad-sinfoto'];
  const aimedAt = (unitId: string) => ({
    quickUnitId: unitId,
    quickTargetZoneId: direction!.zoneId,
  });

  /** Puts real vehicles on the line, so many metres from its beginning. */
  function driveAt(...along: number[]) {
    const { world } = service;
    world.vehicles.clear();
    along.forEach((meters, index) => {
      const unit = world.units.get([near, far][index])!;
      startUnit(world, unit, direction!.trayecto.id, { ...place(meters), speed: 8 });
      startJourney(world, unit, { zoneId: direction!.zoneId });
    });
  }

  test.each<[string, object, string]>([
    [
      'an automatic request',
      automatic,
      'El próximo Kelto pasa en 1 min y tú necesitas 5 a pie. Acércate',
    ],
    ['the planner', {}, 'El próximo Kelto pasa en 1 min y tú necesitas 5 a pie. Acércate'],
    [
      'a chosen vehicle',
      aimedAt(near),
      'Ese vehículo pasa en 1 min y tú necesitas 5 a pie. Elige otro.',
    ],
  ])('%s finds no vehicle that comes before the passenger', async (_, wishes, message) => {
    driveAt(2400);
    expect(await quote({ ...wishes, ...from(home) })).toMatchObject({
      available: false,
      code: 'WALK_TIMING',
      message: expect.stringContaining(message),
      fare: { totalUsd: 0.75 },
      pickupOptions: [
        { reason: 'WALK_TIMING', walkDurationMinutes: 5, vehicleEtaMinutes: 1 },
        { available: false, reason: 'EXCLUSIVE_PICKUP_REQUIRED' },
      ],
    });
  });

  test('the walk after getting off is known before the passenger goes to the trayecto', async () => {
    driveAt(2400);
    const trip = to(place(5000, 0.012));
    const { destinationOptions, dropoffAccessMeters } = await quote({
      ...from(place(3000)),
      ...trip,
    });
    const minutes = destinationOptions[0].walkDurationMinutes;
    expect(await quote({ ...from(home), ...trip })).toMatchObject({
      code: 'WALK_TIMING',
      message: expect.stringContaining(`a pie, y ${minutes} más al bajar. `),
      destinationOptions,
      dropoffAccessMeters,
    });
  });

  test('a passenger who takes the whole vehicle can have it come to them instead', async () => {
    driveAt(2400);
    expect(await quote({ ...from(home), partySize: 4 })).toMatchObject({
      code: 'WALK_TIMING',
      message: expect.stringMatching(/O elige “Kelto viene por mí”\.$/),
      pickupOptions: [{ available: false }, { available: true, extraUsd: 0.9 }],
    });
  });

  test.each<[string, object, number[], string | null]>([
    ['the next one is found if it can be reached', automatic, [2400, 600], far],
    ['the vehicle comes to the door', { partySize: 4, pickupMode: 'AUTO_DETOUR' }, [2400], null],
  ])('%s', async (_, wishes, along, unitId) => {
    driveAt(...along);
    const answer = await quote({ ...wishes, ...from(home) });
    expect(answer).toMatchObject({ available: true });
    const { data } = await request(answer.quoteId);
    expect(service.world.rides.get(data.id)).toMatchObject({ aimedUnitId: unitId });
  });

  test('the planner also counts a vehicle that turns during the search', async () => {
    driveAt(2400, 0);
    const { world } = service;
    const unit = world.units.get(far)!;
    headFor(world, unit, back!.zoneId);
    recordFix(world, unit, { ...place(1000), speed: 8 });
    const answer = await quote(from(home));
    expect(answer).toMatchObject({ available: true });
    // Nobody knows yet when it comes.
    expect(answer.pickupOptions[0]).not.toHaveProperty('vehicleEtaMinutes');
    recordFix(world, unit, { ...place(2000), speed: 8 });
    expect(await quote(from(home))).toMatchObject({ code: 'WALK_TIMING' });
  });

  test('near the beginning of the line, a vehicle that turns can be missed, too', async () => {
    const { world, clock } = service;
    const [[simulatedId, simulated] = []] = world.vehicles;
    driveAt(1480);
    const unit = world.units.get(near)!;
    headFor(world, unit, back!.zoneId);
    const threeMinutesAway = from(place(350, 0.0018));
    expect(await quote(threeMinutesAway)).toMatchObject({
      code: 'WALK_TIMING',
      message: expect.stringContaining('pasa en 3 min y tú necesitas 4 a pie. Acércate'),
      pickupOptions: [{ walkDurationMinutes: 4, vehicleEtaMinutes: 3 }, {}],
    });
    // The passenger can be there before this one. But if they search from home, its driver is
    // never asked.
    await clock.advance(1000);
    recordFix(world, unit, { ...place(2250), speed: 8 });
    expect(await quote(threeMinutesAway)).toMatchObject({
      message: expect.stringMatching(
        /pasa en 4 min y tú necesitas 3 a pie\. Acércate a Sector Plaza Bolívar, .+ \(T-01\) y pídelo desde allí\.$/,
      ),
    });
    // An automatic request would wait at home until the vehicle has turned. From the trayecto, it
    // can be reached.
    const automaticFrom = (origin: object) => quote({ ...automatic, ...origin });
    expect(await automaticFrom(threeMinutesAway)).toMatchObject({ code: 'WALK_TIMING' });
    // Its driver waits long enough for those who live near, so they can stay at home until then.
    for (const aside of [0, 0.0006, 0.0012]) {
      expect(await automaticFrom(from(place(350, aside)))).toMatchObject({
        code: 'NO_COMPATIBLE_UNIT',
      });
    }
    // Further along the line, the vehicle needs longer after it has turned. There has to be time to
    // confirm the trip before the walk.
    const alsoThreeMinutesAway = (along: number) => automaticFrom(from(place(along, 0.0018)));
    expect(await alsoThreeMinutesAway(1350)).toMatchObject({ code: 'WALK_TIMING' });
    expect(await alsoThreeMinutesAway(2150)).toMatchObject({ code: 'NO_COMPATIBLE_UNIT' });
    // This is also true while it is full, and once it has passed them and has to turn twice.
    setJourney(world, unit, { manualFull: true });
    expect(await quote(threeMinutesAway)).toMatchObject({ code: 'WALK_TIMING' });
    setJourney(world, unit, { manualFull: false });
    headFor(world, unit, direction!.zoneId);
    expect(await quote(threeMinutesAway)).toMatchObject({
      message: expect.stringMatching(/^El próximo Kelto pasa en 16 min/),
    });
    // Further on, a vehicle that has turned can be reached.
    expect(await quote(from(place(2000, 0.0018)))).toMatchObject({ available: true });
    headFor(world, unit, back!.zoneId);
    // If it isn't known to turn, another one may come during the search.
    setJourney(world, unit, { turnsByItself: false });
    expect(await quote(threeMinutesAway)).toMatchObject({
      available: true,
      availabilityStatus: 'WAITING_COMPATIBLE_UNIT',
    });
    setJourney(world, unit, { turnsByItself: true });
    // A simulated driver turns back for the passenger.
    recordFix(world, unit, { ...place(2250), speed: 8 });
    expect(await quote(threeMinutesAway)).toMatchObject({ available: false });
    world.vehicles.set(simulatedId!, Object.assign(simulated!, { direction: back, along: 0 }));
    expect(await quote(threeMinutesAway)).toMatchObject({ available: true });
  });

  test('a vehicle that has passed can be missed after it has turned twice, too', async () => {
    driveAt(3500);
    const threeMinutesAway = from(place(350, 0.0018));
    const message = expect.stringMatching(
      /pasa en 14 min y tú necesitas 3 a pie\. Acércate a .+ y pídelo desde allí\.$/,
    );
    for (const wishes of [automatic, {}]) {
      expect(await quote({ ...wishes, ...threeMinutesAway })).toMatchObject({ message });
    }
    // On the trayecto, the passenger can wait for it.
    expect(await quote(from(place(350)))).toMatchObject({ available: true });
    expect(await quote({ ...automatic, ...from(place(350)) })).toMatchObject({
      code: 'NO_COMPATIBLE_UNIT',
    });
  });

  test('near the beginning of the line, a vehicle still comes until it drives forward', async () => {
    const { world, clock } = service;
    driveAt(300);
    const isComing = async () => (await quote({ ...automatic, ...from(place(100)) })).available;
    const comes = [];
    for (const meters of [300, 180, 40, 200]) {
      await clock.advance(15_000);
      recordFix(world, world.units.get(near)!, { ...place(meters), speed: 8, accuracy: 8 });
      comes.push(await isComing());
    }
    expect(comes).toEqual([true, true, true, false]);
    // It only went to where it waits for passengers.
    await clock.advance(65_000);
    expect(await isComing()).toBe(true);
    // With the passenger for whom it has waited, it drives on.
    const ride = createRide(world, 'cuenta-sinfoto', sampleRide());
    matchRide(world, ride, world.units.get(near)!);
    boardPassenger(world, ride);
    expect(await isComing()).toBe(false);
  });

  test('an automatic request is open to all once the vehicle it found has come too close', async () => {
    driveAt(600, 500);
    const { quoteId } = await quote({ ...automatic, ...from(home) });
    recordFix(service.world, service.world.units.get(near)!, { ...place(2800), speed: 8 });
    const { data } = await request(quoteId);
    expect(service.world.rides.get(data.id)).toMatchObject({ aimedUnitId: null });
  });

  test('an automatic request fails once no vehicle can be reached any more', async () => {
    driveAt(600);
    const { quoteId } = await quote({ ...automatic, ...from(home) });
    recordFix(service.world, service.world.units.get(near)!, { ...place(2800), speed: 8 });
    expect(await request(quoteId)).toMatchObject({ status: 410 });
    // From the trayecto, the driver can still stop a little further on.
    const { quoteId: second } = await quote({ ...automatic, ...from(place(3000)) });
    recordFix(service.world, service.world.units.get(near)!, { ...place(3200), speed: 8 });
    const { data } = await request(second);
    expect(service.world.rides.get(data.id)).toMatchObject({ aimedUnitId: near });
  });
});
