import { nearestOnLine, pointAlong } from '@/domain/geometry';
import type { Notification } from '@/domain/messages';

import { tripKm } from '../activity/tripFigures';
import { Clock } from '../clock';
import { confirmUnpaidTrip } from '../finance/unpaidTrips';
import { startJourney } from '../journeys/journeys';
import { answerStopChange } from '../journeys/stopChanges';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import type { Service } from '../service';
import { answerTicket, conversation, writeMessage } from '../support/tickets';
import { memoryStore } from '../testing/memoryStore';
import { signIn } from '../testing/people';
import type { Person } from '../testing/people';
import { DIRECTIONS, TRAYECTOS } from '../town/trayectos';
import { recordFix, startUnit } from '../units/units';
import type { World } from '../world';
import { followVehicle } from './approach';
import { callForHelp } from './callForHelp';
import type { Ride, RideWishes } from './ride';
import {
  arriveAtPickup,
  boardPassenger,
  cancelByPassenger,
  cancelRide,
  completeRide,
  createRide,
  giveUpDriver,
  matchRide,
  missPassenger,
} from './rides';
import { decideStopChange, quoteStopChange } from './stopChange';
import { askForStop, reportDropoff, withdrawStop } from './tripWishes';

let service: Service;
let passenger: Person;
beforeAll(async () => {
  service = await startService({ port: 0, accessTokenSeconds: 3 * 86_400 });
  passenger = await signIn(service, 'pasajera');
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

function matchedRide(changes: Partial<RideWishes> = {}, { world } = service): Ride {
  const unit = world.units.get('unidad-mixta');
  if (!unit) throw new Error('The seeds lost a unit');
  const ride = createRide(world, 'cuenta-pasajera', sampleRide(changes));
  startUnit(world, unit, ride.routeId, ride.origin);
  matchRide(world, ride, unit);
  return ride;
}
const active = () => passenger.call('GET', '/client/ride-requests/active');

test('the active ride shows each step of a ride, and is empty before and after it', async () => {
  expect(await active()).toMatchObject({ status: 200, data: '' });
  const ride = matchedRide();
  const { data } = await active();
  expect(data).toMatchObject({
    id: ride.id,
    status: 'MATCHED',
    pickupMeetingLat: ride.meetingPoint.lat,
    paymentAmountVes: 27.38,
    matchedJourney: {
      unit: { plate: 'AB123KE' },
      driver: { user: { name: 'Conductora Kelto', phone: '04145550102' } },
    },
  });

  arriveAtPickup(service.world, ride);
  boardPassenger(service.world, ride);
  expect((await active()).data).toMatchObject({ status: 'PICKED_UP', ridePhase: 'IN_PROGRESS' });
  completeRide(service.world, ride);
  expect((await active()).data).toBe('');
  await service.clock.advance(60_000);
  const home = { lat: 9.7001, lng: -63.2001 };
  recordFix(service.world, service.world.units.get('unidad-mixta')!, home);
  const { data: past } = await passenger.call('GET', `/client/ride-requests/${ride.id}`);
  expect(past).toMatchObject({ status: 'COMPLETED', completedAt: expect.any(String) });
  expect(past.matchedJourney.unit.lat).not.toBe(home.lat);
  expect(past.matchedJourney.driver.user.phone).toBe('');
});

test.each([
  ['CASH', 'Falta confirmar tu pago. Revísalo en tu viaje.'],
  ['PAGO_MOVIL', 'Falta confirmar tu pago. Revísalo en tu viaje.'],
  ['KELTO_BALANCE', 'Cuéntanos cómo te fue.'],
] as const)('after a trip with %s as payment, the passenger reads “%s”', async (way, message) => {
  const ride = matchedRide({ paymentMethod: way });
  boardPassenger(service.world, ride);
  completeRide(service.world, ride);
  const { data: notices } = await passenger.call('GET', '/client/notifications');
  const ended = notices.find(({ type }: { type: string }) => type === 'RIDE_COMPLETED');
  expect(ended.message).toBe(message);
});

test('a search ends by itself', async () => {
  createRide(service.world, 'cuenta-pasajera', sampleRide());
  expect((await active()).data.status).toBe('SEARCHING');
  expect(() => createRide(service.world, 'cuenta-pasajera', sampleRide())).toThrow('en curso');
  await service.clock.advance(151_000);
  expect((await active()).data).toBe('');
});

test.each([
  ['KELTO_BALANCE', 'HELD', 'PAID', 'REFUNDED'],
  ['PAGO_MOVIL', 'PENDING', 'PENDING', 'CANCELLED'],
  ['CASH', 'DUE', 'DUE', 'CANCELLED'],
] as const)('payment by %s is %s, %s aboard, and %s without a trip', (paymentMethod, ...steps) => {
  const [first, aboard, withoutTrip] = steps;
  const ride = matchedRide({ paymentMethod });
  expect(ride.paymentStatus).toBe(first);
  boardPassenger(service.world, ride);
  expect(ride.paymentStatus).toBe(aboard);
  completeRide(service.world, ride);
  const other = createRide(service.world, 'cuenta-pasajera', sampleRide({ paymentMethod }));
  cancelRide(service.world, other, 'Prueba.');
  expect(other.paymentStatus).toBe(withoutTrip);
});

test.each<[string, number, (ride: Ride) => unknown]>([
  ['the passenger cancels', 1, (ride) => cancelByPassenger(service.world, ride)],
  ['the passenger doesn’t come for', 1, (ride) => missPassenger(service.world, ride, false)],
  ['the driver doesn’t pick anybody up for', 0, (ride) => missPassenger(service.world, ride, true)],
  ['loses its driver', 0, (ride) => giveUpDriver(service.world, ride)],
  [
    'is cancelled after the vehicle has driven past',
    0,
    (ride) => {
      service.world.rides.update(ride, { isMissed: true });
      cancelByPassenger(service.world, ride);
    },
  ],
  [
    'is cancelled after the driver has reported a false arrival',
    0,
    async (ride) => {
      const { world, clock } = service;
      await clock.advance(1000);
      const start = { ...DIRECTIONS[0]!.line[0]!, accuracy: 8 };
      recordFix(world, world.units.get('unidad-mixta')!, start);
      arriveAtPickup(world, ride);
      cancelByPassenger(world, ride);
    },
  ],
  [
    'is cancelled while the driver is out of contact',
    0,
    async (ride) => {
      await service.clock.advance(91_000);
      cancelByPassenger(service.world, ride);
    },
  ],
])('a ride that %s counts %d times against the passenger', async (_, times, finish) => {
  const cancellations = async () =>
    (await passenger.call('GET', '/client/reputation')).data.cancellations;
  const before = await cancellations();
  await finish(matchedRide());
  expect((await cancellations()) - before).toBe(times);
});

test('a newcomer isn’t judged by a single cancellation', async () => {
  const { world } = service;
  const newcomer = await signIn(service, 'sinunidad');
  const ride = createRide(world, 'cuenta-sinunidad', sampleRide());
  const unit = world.units.get('unidad-mixta')!;
  startUnit(world, unit, ride.routeId, ride.origin);
  matchRide(world, ride, unit);
  cancelByPassenger(world, ride);
  const { data } = await newcomer.call('GET', '/client/reputation');
  expect(data).toMatchObject({ reliabilityPct: 80, score: 4.5, cancellations: 1 });
});

test.each([
  ['?reason=DRIVER_PASSED', 'DRIVER_PASSED'],
  ['', null],
  ['?reason=TARDE', null],
  ['?reason=DELAY&reason=OTHER', null],
])('cancelling with "%s" always works, and keeps the reason %s', async (query, reason) => {
  const ride = matchedRide();
  const path = `/client/ride-requests/${ride.id}${query}`;
  expect(await passenger.call('DELETE', path)).toMatchObject({ data: { status: 'CANCELLED' } });
  expect(ride.cancelReason).toBe(reason);
});

test.each([
  ['on the way', {}, 200],
  ['aboard', {}, 409],
  ['aboard', { autoBoardingDetection: false }, 200],
  ['aboard', { dropoffDetection: true }, 200],
  ['cancelled', { autoBoardingDetection: true }, 409],
  ['somebody else’s', {}, 404],
])('a passenger’s position for a ride that is %s, with %j: %d', async (state, flags, status) => {
  const ride = matchedRide();
  if (state === 'aboard') boardPassenger(service.world, ride);
  if (state === 'cancelled') cancelRide(service.world, ride, 'Prueba.');
  const caller = state.startsWith('somebody') ? await signIn(service, 'conductor') : passenger;
  const body = { lat: 9.75, lng: -63.17, capturedAt: service.clock.iso(), ...flags };
  const answer = await caller.call('POST', `/client/ride-requests/${ride.id}/location`, body);
  expect(answer.status).toBe(status);
  const [told] = service.world.passengerFixes.get(ride.id)?.phones.values() ?? [];
  expect(told?.lat).toBe(status === 200 ? 9.75 : undefined);
});

test('a passenger’s position still counts after the machine’s clock was set back', async () => {
  const ride = matchedRide();
  const { clock, world } = service;
  for (const lat of [9.75, 9.76]) {
    clock.set(clock.now() - 60 * 60_000);
    await passenger.call('POST', `/client/ride-requests/${ride.id}/location`, { lat, lng: -63.17 });
    const [told] = world.passengerFixes.get(ride.id)?.phones.values() ?? [];
    expect(told?.lat).toBe(lat);
  }
});

test('a phone moving with the vehicle boards its passenger, and one left behind suggests the end', async () => {
  const ride = matchedRide({ paymentMethod: 'KELTO_BALANCE' });
  const { world } = service;
  const { lat, lng } = ride.meetingPoint;
  const drive = async (vehicle: number, phone: number, flags: object) => {
    await service.clock.advance(5000);
    const unit = world.units.get('unidad-mixta');
    if (unit) recordFix(world, unit, { lat: lat + vehicle, lng });
    const body = { lat: lat + phone, lng, ...flags };
    await passenger.call('POST', `/client/ride-requests/${ride.id}/location`, body);
  };
  const boarding = { autoBoardingDetection: true };
  await drive(0, 0, boarding);
  await drive(0.001, 0.001, boarding);
  expect(ride.status).toBe('MATCHED'); // nobody has arrived yet
  arriveAtPickup(world, ride);
  await drive(0.001, 0.001, boarding);
  await drive(0.0012, 0.0012, boarding);
  expect(ride.status).toBe('MATCHED');
  world.rides.update(ride, { paymentStatus: 'DUE' });
  await drive(0.002, 0.002, boarding);
  expect(ride.status).toBe('MATCHED'); // the driver still has to confirm the cash
  world.rides.update(ride, { paymentStatus: 'HELD' });
  await drive(0.002, 0.002, boarding);
  expect(ride.status).toBe('PICKED_UP');

  const leaving = { dropoffDetection: true };
  await drive(0.004, 0.002, leaving);
  expect(ride.dropoffSuggestedAt).toBeNull();
  await drive(0.005, 0.002, leaving);
  expect(ride.dropoffSuggestedAt).not.toBeNull();
});

test.each([
  ['is in the vehicle while its positions arrive seconds late', 12, 12, 'PICKED_UP'],
  ['leaves in another vehicle while this one waits', 12, 0, 'MATCHED'],
  ['walks on while the vehicle drives off', 1.5, 12, 'MATCHED'],
])('a passenger who %s, at %d and %d m/s, is %s', async (_, phoneSpeed, vehicleSpeed, status) => {
  const { world, clock } = service;
  const ride = matchedRide({ paymentMethod: 'KELTO_BALANCE' });
  arriveAtPickup(world, ride);
  const line = TRAYECTOS[0]!.line;
  const from = nearestOnLine(line, ride.meetingPoint).alongMeters;
  const start = clock.now();
  const placeAt = (speed: number, seconds: number) =>
    pointAlong(line, from + speed * Math.max(0, seconds));
  for (let seconds = 5; seconds <= 60; seconds += 5) {
    await clock.advance(5000);
    const capturedAt = new Date(start + (seconds - 4) * 1000).toISOString();
    const vehicle = { ...placeAt(vehicleSpeed, seconds - 4), capturedAt };
    // A parked phone sends no positions.
    if (vehicleSpeed > 0) recordFix(world, world.units.get('unidad-mixta')!, vehicle);
    const body = {
      ...placeAt(phoneSpeed, seconds),
      speed: phoneSpeed,
      autoBoardingDetection: true,
    };
    await passenger.call('POST', `/client/ride-requests/${ride.id}/location`, body);
  }
  expect(ride.status).toBe(status);
});

test('a passenger who left in another vehicle isn’t boarded when theirs drives beside it', async () => {
  const { world, clock } = service;
  const ride = matchedRide({ paymentMethod: 'KELTO_BALANCE' });
  arriveAtPickup(world, ride);
  const line = TRAYECTOS[0]!.line;
  const from = nearestOnLine(line, ride.meetingPoint).alongMeters;
  for (const [phone, vehicle] of [
    [600, 0],
    [1200, 1200],
    [1300, 1300],
  ] as const) {
    await clock.advance(60_000);
    recordFix(world, world.units.get('unidad-mixta')!, pointAlong(line, from + vehicle));
    const body = { ...pointAlong(line, from + phone), autoBoardingDetection: true };
    await passenger.call('POST', `/client/ride-requests/${ride.id}/location`, body);
  }
  expect(ride.status).toBe('MATCHED');
});

test('a vehicle that drives off without its passenger boards nobody, even if a second phone is at home', async () => {
  const { world, clock } = service;
  const ride = matchedRide({ paymentMethod: 'KELTO_BALANCE' });
  const unit = world.units.get('unidad-mixta')!;
  const { lat, lng } = ride.meetingPoint;
  recordFix(world, unit, { lat, lng });
  arriveAtPickup(world, ride);
  const home = await signIn(service, 'pasajera');
  const tell = async ({ call }: Person, north: number) => {
    await clock.advance(2000);
    const body = { lat: lat + north, lng, autoBoardingDetection: true };
    await call('POST', `/client/ride-requests/${ride.id}/location`, body);
  };
  await clock.advance(20_000); // a parked phone sends no positions
  await tell(passenger, 0);
  await tell(home, 0.0015);
  recordFix(world, unit, { lat: lat + 0.0006, lng });
  await tell(passenger, 0);
  await tell(home, 0.0015);
  expect(ride.status).toBe('MATCHED');
  // The vehicle comes back for them, drives off again, and passes their home.
  recordFix(world, unit, { lat, lng });
  await tell(passenger, 0);
  recordFix(world, unit, { lat: lat + 0.0015, lng });
  await tell(home, 0.0015);
  expect(ride.status).toBe('MATCHED');
});

test('a passenger picked up on a detour is asked about it only if it goes on with them aboard', async () => {
  const ride = matchedRide();
  const { world, clock } = service;
  const unit = world.units.get('unidad-mixta')!;
  startJourney(world, unit, { zoneId: DIRECTIONS[0]!.zoneId });
  const stray = async (seconds: number) => {
    for (let passed = 0; passed < seconds; passed += 10) {
      await clock.advance(10_000);
      recordFix(world, unit, { lat: 9.7001, lng: -63.2001 });
    }
  };
  await stray(90);
  boardPassenger(world, ride);
  await stray(50);
  expect(ride.routeReview).toBeUndefined();
  await stray(20);
  expect(ride.routeReview).toMatchObject({ answer: null });
});

test.each<[string, Partial<RideWishes>, object, object, 'ends' | 'is asked about' | 'goes on']>([
  ['who has paid and walks away', {}, {}, {}, 'ends'],
  ['who still owes the fare', { paymentMethod: 'CASH' }, {}, {}, 'is asked about'],
  ['who travels with somebody else', { partySize: 2 }, {}, {}, 'is asked about'],
  ['who hasn’t asked for it', {}, { autoDropoffDetection: false }, {}, 'is asked about'],
  ['whose second phone is at home', {}, { isSecond: true }, {}, 'is asked about'],
  ['whose phone reports no speed', {}, { speed: null }, {}, 'is asked about'],
  ['whose phone reports no accuracy', {}, { accuracy: null }, {}, 'is asked about'],
  ['whose driver’s phone reports no accuracy', {}, {}, { accuracy: null }, 'is asked about'],
  ['whose phone moves like a vehicle', {}, { speed: 8 }, {}, 'goes on'],
  ['whose phone sends only vague positions', {}, { accuracy: 300 }, {}, 'goes on'],
  ['whose phone sends the same position again', {}, { capturedAt: '2026-01-01' }, {}, 'goes on'],
  ['whose driver’s phone is silent', {}, {}, { isSilent: true }, 'goes on'],
])(
  'automatic drop-off after leaving the vehicle, for a passenger %s',
  async (_, wishes, sent, driver, outcome) => {
    const { world, clock } = service;
    const free = { destination: { label: 'Parada libre' }, corridorDropoff: null };
    const ride = matchedRide({ ...free, paymentMethod: 'KELTO_BALANCE', ...wishes });
    const { lat, lng } = ride.meetingPoint;
    if ('isSecond' in sent) {
      const { call } = await signIn(service, 'pasajera');
      await call('POST', `/client/ride-requests/${ride.id}/location`, { lat, lng, accuracy: 8 });
    }
    arriveAtPickup(world, ride);
    boardPassenger(world, ride);
    const unit = world.units.get('unidad-mixta')!;
    const drive = (north: number) =>
      recordFix(world, unit, { lat: lat + north, lng, speed: 8, accuracy: 8, ...driver });
    await clock.advance(1000);
    drive(0.002);
    for (const number of [1, 2, 3]) {
      await clock.advance(number === 1 ? 25_000 : 5000);
      if (!('isSilent' in driver)) drive(number * 0.002);
      const walk = { speed: 1, accuracy: 8, capturedAt: clock.iso() };
      const flags = { dropoffDetection: true, autoDropoffDetection: true };
      const body = { lat, lng, ...walk, ...flags, ...sent };
      const { data } = await passenger.call(
        'POST',
        `/client/ride-requests/${ride.id}/location`,
        body,
      );
      expect(data.status).toBe(number === 3 && outcome === 'ends' ? 'COMPLETED' : 'PICKED_UP');
      const isAsked = data.quickTarget.dropoffVerification.suggestedAt !== null;
      expect(isAsked).toBe(number > 1 && outcome !== 'goes on');
    }
  },
);

test.each([
  ['has stopped since its last position', { speed: 12, accuracy: 8 }],
  ['reports an accuracy of only 60 metres', { speed: 0, accuracy: 60 }],
])('a passenger in a vehicle that %s is still aboard', async (_, told) => {
  const { world, clock } = service;
  const free = { destination: { label: 'Parada libre' }, corridorDropoff: null };
  const ride = matchedRide({ ...free, paymentMethod: 'KELTO_BALANCE' });
  boardPassenger(world, ride);
  const { lat, lng } = ride.meetingPoint;
  await clock.advance(1000);
  recordFix(world, world.units.get('unidad-mixta')!, { lat, lng, ...told });
  await clock.advance(6000);
  for (let time = 0; time < 3; time += 1) {
    await clock.advance(4000);
    const flags = { dropoffDetection: true, autoDropoffDetection: true };
    const body = { lat: lat + 0.0012, lng, speed: 0, accuracy: 8, ...flags };
    await passenger.call('POST', `/client/ride-requests/${ride.id}/location`, body);
  }
  expect(ride).toMatchObject({ status: 'PICKED_UP', dropoffSuggestedAt: null });
});

test.each([
  ['reports getting off', 'ARRIVAL', 6],
  ['reports nothing', null, 121],
])('if the driver vanishes, the ride ends for a passenger who %s', async (_, kind, minutes) => {
  const { world, clock } = service;
  const ride = matchedRide();
  boardPassenger(world, ride);
  const path = `/client/ride-requests/${ride.id}/trip-confirmation`;
  if (kind) await passenger.call('POST', path, { kind, answer: true, expectedTotalCents: null });
  await clock.advance((minutes - 2) * 60_000);
  expect(ride.status).toBe('PICKED_UP');
  await clock.advance(2 * 60_000);
  expect(ride).toMatchObject({ status: 'COMPLETED', paymentStatus: 'DUE' });

  // A driver who is in contact is still driving, however long it takes.
  const other = createRide(world, 'cuenta-pasajera', sampleRide());
  matchRide(world, other, world.units.get('unidad-mixta')!);
  boardPassenger(world, other);
  const hangUp = world.presence.open('cuenta-mixta');
  await clock.advance(180 * 60_000);
  hangUp();
  expect(other.status).toBe('PICKED_UP');
});

test('a driver is told about each ride that ended without them, once their phone is back online', async () => {
  const { world, clock } = service;
  const ride = matchedRide({ destination: { label: 'Parada libre' }, corridorDropoff: null });
  boardPassenger(world, ride);
  await passenger.call('POST', `/client/ride-requests/${ride.id}/confirm-dropoff`);
  const wishes = sampleRide({ paymentMethod: 'PAGO_MOVIL' });
  const other = createRide(world, 'cuenta-sinfoto', wishes);
  matchRide(world, other, world.units.get('unidad-mixta')!);
  const told: string[] = [];
  world.onEvent((event) => event.type === 'passenger-asks' && told.push(event.message));
  const hangUpOther = world.presence.open('cuenta-sinfoto');
  await clock.advance(20 * 60_000);
  hangUpOther();
  expect([ride.status, other.status]).toEqual(['COMPLETED', 'CANCELLED']);
  expect(told).toEqual([]);
  const hangUp = world.presence.open('cuenta-mixta');
  await clock.advance(10 * 60_000);
  hangUp();
  expect(told).toEqual([
    expect.stringMatching(/ya bajó.*Reportar pago pendiente/),
    expect.stringMatching(/ya no te espera\. Si viajó contigo, escribe a soporte\.$/),
  ]);
});

test.each([
  ['is repeated once they are back', false],
  ['isn’t repeated if the same passenger is waiting for them again', true],
])('a cancellation while the driver is offline %s', async (_, asksAgain) => {
  const { world, clock } = service;
  const ride = matchedRide();
  const told: string[] = [];
  world.onEvent((event) => event.type === 'passenger-asks' && told.push(event.message));
  await clock.advance(60_000);
  await passenger.call('DELETE', `/client/ride-requests/${ride.id}`);
  expect(told).toEqual([expect.stringMatching(/^Pasajera .*canceló el viaje\.$/)]);
  if (asksAgain) {
    const next = createRide(world, 'cuenta-pasajera', sampleRide());
    matchRide(world, next, world.units.get('unidad-mixta')!);
  }
  const hangUp = world.presence.open('cuenta-mixta');
  await clock.advance(60_000);
  hangUp();
  expect(told.slice(1)).toEqual(asksAgain ? [] : [expect.stringMatching(/ya no te espera\.$/)]);
});

test('a drop-off that the driver forgets ends the ride soon, and they can still confirm the cash', async () => {
  const { world, clock } = service;
  const ride = matchedRide({ destination: { label: 'Parada libre' }, corridorDropoff: null });
  boardPassenger(world, ride);
  const hangUp = world.presence.open('cuenta-mixta');
  const told: string[] = [];
  world.onEvent((event) => event.type === 'passenger-asks' && told.push(event.message));
  await clock.advance(20 * 60_000);
  await passenger.call('POST', `/client/ride-requests/${ride.id}/confirm-dropoff`);
  await clock.advance(4 * 60_000);
  expect(ride.status).toBe('PICKED_UP');
  await clock.advance(2 * 60_000);
  hangUp();
  expect(ride).toMatchObject({ status: 'COMPLETED', paymentStatus: 'DUE' });
  expect(told).toEqual([expect.stringContaining('confírmalo en “Reportar pago pendiente”')]);
  confirmUnpaidTrip(world, 'cuenta-mixta', ride.id, ride.fareUsdCents);
  expect(ride.paymentStatus).toBe('PAID');
});

test.each([
  ['another phone of the driver', false, 'COMPLETED'],
  ['the phone in the vehicle', true, 'PICKED_UP'],
])('contact with %s keeps the ride open: %s', async (_, isDriving, status) => {
  const { world, clock } = service;
  const ride = matchedRide();
  boardPassenger(world, ride);
  const [driving, other] = [await signIn(service, 'mixta'), await signIn(service, 'mixta')];
  await clock.advance(1000);
  const { lat, lng } = ride.origin;
  await driving.call('POST', '/driver/location', { unitId: 'unidad-mixta', lat, lng });
  for (let minutes = 0; minutes <= 125; minutes += 5) {
    await (isDriving ? driving : other).call('GET', '/client/profile');
    await clock.advance(5 * 60_000);
  }
  expect(ride.status).toBe(status);
});

test.each([
  ['waits in the street', false, 15],
  ['may already be in the vehicle', true, 120],
])(
  'a passenger who %s is free again, with their money, if the driver vanishes',
  async (_, isReached, minutes) => {
    const { world, clock } = service;
    cancelRide(world, matchedRide(), 'Otro día');
    await clock.advance(180 * 60_000); // the driver was offline before the ride, too
    const wishes = sampleRide({ paymentMethod: 'KELTO_BALANCE' });
    const ride = createRide(world, 'cuenta-pasajera', wishes);
    matchRide(world, ride, world.units.get('unidad-mixta')!);
    if (isReached) arriveAtPickup(world, ride);
    const hangUp = world.presence.open('cuenta-pasajera');
    await clock.advance((minutes - 1) * 60_000);
    expect(ride.status).toBe('MATCHED');
    await clock.advance(2 * 60_000);
    hangUp();
    expect(ride).toMatchObject({ status: 'CANCELLED', paymentStatus: 'REFUNDED' });
    expect(world.ledger.balance(`ride/${ride.id}`)).toBe(0);
  },
);

test.each([
  ['15 minutes after the passenger has looked at their phone again', 40, false, true, 15],
  ['after two hours if the vehicle had arrived', 90, true, true, 30],
  ['before the next morning if nobody comes back', 200, false, false, 40],
])('in a power cut, a ride ends only %s', async (_, minutes, isReached, comesBack, more) => {
  const { world, clock } = service;
  const ride = matchedRide();
  if (isReached) arriveAtPickup(world, ride);
  let warnings = 0;
  world.onEvent(({ type }) => {
    if (type === 'driver-silent') warnings += 1;
  });
  clock.set(clock.now() + 16 * 60_000); // the service has stood still, too
  await clock.advance((minutes - 16) * 60_000);
  expect(warnings).toBe(isReached ? 0 : 1); // the passenger may only have put their phone away
  if (comesBack) world.presence.open('cuenta-pasajera')();
  await clock.advance((more - 1) * 60_000);
  expect(ride.status).toBe('MATCHED');
  await clock.advance(2 * 60_000);
  expect(ride.status).toBe('CANCELLED');
});

test('a vehicle that drives past its passenger has missed them, until it comes back', () => {
  const { world } = service;
  const ride = matchedRide();
  const line = TRAYECTOS[0]?.line ?? [];
  const along = nearestOnLine(line, ride.meetingPoint).alongMeters;
  const unit = world.units.get('unidad-mixta')!;
  const missed = [-100, 200, 400, -50].map((meters) => {
    followVehicle(world, unit, pointAlong(line, along + meters));
    return ride.isMissed;
  });
  expect(missed).toEqual([false, false, true, false]);
});

test.each([
  ['has missed a passenger who was ahead of it', -2000, 400, true],
  ['hasn’t missed a passenger who was ahead, if it is only just past them', -2000, 200, false],
  ['hasn’t missed a passenger for whom it still has to turn back', 1500, 1400, false],
])('after a gap in its positions, a vehicle %s', (_, from, to, isMissed) => {
  const { world } = service;
  const line = TRAYECTOS[0]!.line;
  const meetingPoint = { ...pointAlong(line, 3000), label: 'Plaza' };
  const along = nearestOnLine(line, meetingPoint).alongMeters;
  const ride = createRide(world, 'cuenta-pasajera', sampleRide({ meetingPoint }));
  const unit = world.units.get('unidad-mixta')!;
  startUnit(world, unit, ride.routeId, pointAlong(line, along + from));
  matchRide(world, ride, unit);
  followVehicle(world, unit, pointAlong(line, along + to));
  expect(ride.isMissed).toBe(isMissed);
});

test.each([
  ['rides along', 3000, 3300, 8, false],
  ['rides along after a walk', 2700, 4900, 8, false],
  ['stands at the stop', 3000, 3000, 8, true],
  ['is still on the way to the stop, further on', 3450, 3400, 8, true],
  ['hardly knows where it is', 3000, 4900, 400, true],
])(
  'a driver without a connection has driven on, and the passenger’s phone %s',
  async (_, from, phone, accuracy, isMissed) => {
    const { world } = service;
    const { line } = TRAYECTOS[0]!;
    const place = (meters: number) => ({ ...pointAlong(line, meters), label: 'Plaza' });
    const unit = world.units.get('unidad-mixta')!;
    const wishes = sampleRide({ origin: place(from), meetingPoint: place(3000) });
    const ride = createRide(world, 'cuenta-pasajera', wishes);
    startUnit(world, unit, ride.routeId, place(1000));
    matchRide(world, ride, unit);
    for (const sent of [
      { ...place(from), accuracy: 8 },
      { ...place(phone), accuracy },
    ]) {
      await service.clock.advance(60_000);
      await passenger.call('POST', `/client/ride-requests/${ride.id}/location`, sent);
    }
    followVehicle(world, unit, place(Math.max(3400, phone + 100)));
    expect(ride.isMissed).toBe(isMissed);
  },
);

test.each([
  ['has missed a passenger who stands at the stop with a silent phone', [3000], true],
  ['hasn’t missed a passenger who is in the vehicle', [3000, 3700], false],
])('a driver who waited and then drove on %s', async (_, phone, isMissed) => {
  const { world, clock } = service;
  const line = TRAYECTOS[0]!.line;
  const place = { ...pointAlong(line, 3000), label: 'Plaza' };
  const ride = matchedRide({ origin: place, meetingPoint: place });
  const unit = world.units.get('unidad-mixta')!;
  arriveAtPickup(world, ride);
  for (const [index, vehicle] of [3000, 3700, 3800].entries()) {
    await clock.advance(60_000);
    const along = phone[index];
    if (along) {
      const body = { ...pointAlong(line, along), accuracy: 8 };
      await passenger.call('POST', `/client/ride-requests/${ride.id}/location`, body);
    }
    recordFix(world, unit, { ...pointAlong(line, vehicle), accuracy: 8 });
  }
  expect(ride).toMatchObject({ phase: 'DRIVER_ARRIVED', isMissed });
  // For a moment, the passenger's phone has only a vague position.
  await clock.advance(5000);
  const vague = { ...pointAlong(line, phone.at(-1)!), accuracy: 400 };
  await passenger.call('POST', `/client/ride-requests/${ride.id}/location`, vague);
  recordFix(world, unit, { ...pointAlong(line, 3850), accuracy: 8 });
  expect(ride).toMatchObject({ isMissed });
  // After a restart, the service knows nothing about phones that stand still.
  world.passengerFixes.clear();
  await clock.advance(5000);
  recordFix(world, unit, { ...pointAlong(line, 3900), accuracy: 8 });
  expect(ride).toMatchObject({ isMissed });
});

test.each([
  ['stands at the stop', 'at once', [-2000, 40], 40, 0],
  ['has only a vague position', 'at once', [-400, -2000], 400, 0],
  ['has just come out of a tunnel', 'at once', [-2000, -1500], 8, 75],
  ['is far before the stop', 'later', [-2500, -2000], 8, 0],
  ['seems to be elsewhere although they are near', 'later', [-200, 2000], 8, 0],
  ['is already at the end of the line', 'never', [0, 99_999], 8, 0],
])(
  'if a driver who %s reports their arrival, the passenger is notified %s',
  async (_, when, way, accuracy, secondsAgo) => {
    const { world, clock } = service;
    const line = TRAYECTOS[0]!.line;
    const place = (along: number) => ({ ...pointAlong(line, 3000 + along), label: 'Plaza' });
    const ride = matchedRide({ origin: place(0), meetingPoint: place(0) });
    const unit = world.units.get('unidad-mixta')!;
    const { id: journeyId } = startJourney(world, unit, { zoneId: DIRECTIONS[0]!.zoneId });
    world.rides.update(ride, { journeyId });
    const drive = async (along: number) => {
      await clock.advance(60_000);
      recordFix(world, unit, { ...place(along), accuracy });
    };
    const told: string[] = [];
    world.onEvent(({ type }) => void (type === 'vehicle-arrived' && told.push(type)));
    for (const along of way) await drive(along);
    await clock.advance(secondsAgo * 1000);
    arriveAtPickup(world, ride);
    const isAtOnce = when === 'at once';
    // The passenger's open screen shows the phase.
    expect([told.length, ride.phase === 'DRIVER_ARRIVED']).toEqual([Number(isAtOnce), isAtOnce]);

    for (const along of [-250, -20, 0]) await drive(along);
    expect(told).toHaveLength(when === 'never' ? 0 : 1);
    expect(ride.isArrivalFalse).toBe(false);
  },
);

test.each([
  [
    'found after ten minutes',
    10,
    // The passenger may have gone to the meeting point meanwhile.
    { type: 'RIDE_MATCHED', message: /^Si ya no viajas, cancela\. Ve a .+ si no estás allí\./ },
  ],
  ['not found in a quarter of an hour', 16, { type: 'RIDE_EXPIRED', message: /de nuevo\.$/ }],
])('a driver who is %s is reported by a notification', async (_, minutes, { type, message }) => {
  const { world, clock } = service;
  const wishes = sampleRide({ isUncertain: true });
  const origin = { ...wishes.origin, lng: wishes.origin.lng + 0.005 };
  const ride = createRide(world, 'cuenta-pasajera', { ...wishes, origin });
  await clock.advance(minutes * 60_000);
  const unit = world.units.get('unidad-mixta')!;
  startUnit(world, unit, ride.routeId, ride.meetingPoint);
  if (ride.status === 'SEARCHING') matchRide(world, ride, unit);
  const { data: notices } = await passenger.call('GET', '/client/notifications');
  expect(notices).toMatchObject([{ type, message: expect.stringMatching(message) }]);
  // Nobody is blamed for doing what the notification says.
  cancelByPassenger(world, ride);
  expect((await passenger.call('GET', '/client/reputation')).data.cancellations).toBe(0);
});

test.each<[string, Partial<RideWishes>, string]>([
  ['must walk there', {}, 'Camina 11 min hasta Avenida Bolívar, Centro. '],
  ['is there', { origin: sampleRide().meetingPoint }, ''],
  ['was told before a reserved ride', { agreedAt: Date.now() }, ''],
])('a passenger who %s reads that a vehicle is coming', async (_, wishes, walk) => {
  const { lat, lng } = sampleRide().meetingPoint;
  matchedRide({ origin: { lat, lng: lng + 0.0075, label: 'Casa' }, ...wishes });
  const { data } = await passenger.call('GET', '/client/notifications');
  expect(data).toMatchObject([{ message: `${walk}Conductora Kelto aceptó tu solicitud.` }]);
});

/** What a passenger has read about a request for another stop that wasn't granted. */
async function refusalsOf({ call }: Person): Promise<string[]> {
  const { data } = await call('GET', '/client/notifications');
  return data.flatMap(({ title, message }: Notification) =>
    title === 'Tu parada no cambió' ? [message] : [],
  );
}

function askForChange(world: World, ride: Ride): string {
  const { lat, lng } = ride.meetingPoint;
  const place = { lat: lat + 0.003, lng, label: 'Casa' };
  const { id: proposalId } = quoteStopChange(world, ride, place);
  decideStopChange(world, ride, { proposalId, decision: 'REQUEST' });
  return proposalId;
}

const FREE = { destination: { label: 'Parada libre' }, corridorDropoff: null };

type Change = [world: World, ride: Ride, proposalId: string];

test.each<[string, string[], (...change: Change) => unknown]>([
  [
    'the driver doesn’t answer',
    ['Avisa dónde quieres bajar. Tu conductor no respondió.'],
    () => {},
  ],
  [
    'the driver refuses',
    ['Avisa dónde quieres bajar. Tu conductor rechazó el cambio.'],
    (world, ride, proposalId) => answerStopChange(world, ride, { proposalId, decision: 'REJECT' }),
  ],
  [
    'the balance is too low',
    ['Avisa dónde quieres bajar. No tienes saldo suficiente para el cambio.'],
    (world, ride, proposalId) => {
      const purse = 'wallet/cuenta-pasajera';
      world.ledger.move('gasto', purse, 'kelto', world.ledger.balance(purse));
      const accept = () => answerStopChange(world, ride, { proposalId, decision: 'ACCEPT' });
      expect(accept).toThrow('saldo suficiente');
    },
  ],
  [
    'the driver accepts',
    [],
    (world, ride, proposalId) => answerStopChange(world, ride, { proposalId, decision: 'ACCEPT' }),
  ],
  [
    'the passenger withdraws it',
    [],
    (world, ride, proposalId) => decideStopChange(world, ride, { proposalId, decision: 'CANCEL' }),
  ],
  ['the ride ends', [], (world, ride) => completeRide(world, ride)],
])('what a passenger is told of another stop if %s', async (_, told, act) => {
  const { world, clock } = service;
  const ride = matchedRide({ ...FREE, paymentMethod: 'KELTO_BALANCE' });
  boardPassenger(world, ride);
  const proposalId = askForChange(world, ride);
  await clock.advance(60_000);
  act(world, ride, proposalId);
  await clock.advance(5 * 60_000);
  expect(await refusalsOf(passenger)).toEqual(told);
});

test('a driver who doesn’t answer about another stop is reported once, even after restarts', async () => {
  const options = { port: 0, seedPassword: 'clave', store: memoryStore().store };
  const now = Date.now();
  const runAt = async (minutes: number, task?: (running: Service) => void) => {
    const clock = new Clock();
    clock.set(now + minutes * 60_000);
    const running = await startService({ ...options, clock });
    task?.(running);
    await clock.advance(20_000);
    const told = await refusalsOf(await signIn(running, 'pasajera'));
    await running.stop();
    return told;
  };
  const begin = (running: Service) => {
    const { world } = running;
    const ride = matchedRide({ ...FREE, paymentMethod: 'KELTO_BALANCE' }, running);
    boardPassenger(world, ride);
    askForStop(world, ride, { noticeId: 'aviso', mode: 'NEXT' });
    askForChange(world, ride);
  };
  expect(await runAt(0, begin)).toEqual([]);
  const told = ['Bajas donde pediste antes. Tu conductor no respondió.'];
  expect(await runAt(3)).toEqual(told);
  expect(await runAt(4)).toEqual(told);
});

test('a passenger who is picked up at their door isn’t told to go elsewhere', async () => {
  const { world } = service;
  const ride = matchedRide({ pickupMode: 'AUTO_DETOUR' });
  followVehicle(world, world.units.get('unidad-mixta')!, ride.meetingPoint);
  const { data } = await passenger.call('GET', '/client/notifications');
  expect(data[0].message).toBe(`Te recoge en ${ride.meetingPoint.label}.`);
});

test('a passenger who is driven to their door is notified when it is near', async () => {
  const { world } = service;
  const { corridorDropoff: door } = sampleRide();
  const ride = matchedRide({ arrivalMode: 'DIRECT_DESTINATION', corridorDropoff: null });
  boardPassenger(world, ride);
  for (const _ of 'twice') followVehicle(world, world.units.get('unidad-mixta')!, door!);
  expect(ride.phase).toBe('NEAR_DESTINATION');
  const { data: notices } = await passenger.call('GET', '/client/notifications');
  expect(notices).toMatchObject([{ title: 'Tu bajada está cerca' }, { type: 'RIDE_MATCHED' }]);
});

test('a passenger whose destination is beside the line reads in time that they walk on', async () => {
  const { world } = service;
  const { corridorDropoff: stop } = sampleRide();
  const home = { lat: stop!.lat, lng: stop!.lng + 0.01, label: 'Calle 8' };
  boardPassenger(world, matchedRide({ destination: home }));
  followVehicle(world, world.units.get('unidad-mixta')!, stop!);
  const { data } = await passenger.call('GET', '/client/notifications');
  expect(data[0].message).toMatch(/^Desde allí caminas \d+ min hasta Calle 8\.$/);
});

test('a passenger with a free drop-off is notified once near each place that they mark', async () => {
  const { world } = service;
  const { line } = DIRECTIONS[0]!;
  const ride = matchedRide({ destination: { label: 'Parada libre' }, corridorDropoff: null });
  boardPassenger(world, ride);
  const start = nearestOnLine(line, ride.meetingPoint).alongMeters;
  const drive = (...meters: number[]) => {
    for (const each of meters) {
      followVehicle(world, world.units.get('unidad-mixta')!, pointAlong(line, start + each));
    }
    return ride.phase;
  };
  const mark = (noticeId: string, meters?: number) =>
    meters === undefined
      ? askForStop(world, ride, { noticeId, mode: 'NEXT' })
      : askForStop(world, ride, {
          noticeId,
          mode: 'POINT',
          point: pointAlong(line, start + meters),
        });
  const told = async () => {
    const { data } = await passenger.call('GET', '/client/notifications');
    return data.filter(({ title }: { title: string }) => title === 'Tu bajada está cerca').length;
  };

  mark('next');
  expect(drive(1000)).toBe('IN_PROGRESS');
  mark('near', 2000);
  expect(drive(1000)).toBe('IN_PROGRESS');
  expect(drive(1600, 1400, 1600)).toBe('NEAR_DESTINATION');
  expect(await told()).toBe(1);
  mark('further', 3000);
  expect(drive(1700)).toBe('IN_PROGRESS');
  expect(drive(2700)).toBe('NEAR_DESTINATION');
  expect(await told()).toBe(2);
  withdrawStop(world, ride, 'further');
  expect(drive(2800)).toBe('IN_PROGRESS');
  mark('last', 4000);
  reportDropoff(world, ride);
  expect(drive(3900)).toBe('IN_PROGRESS');
});

test.each([
  ['reports it', 1],
  ['leaves that to the driver', 3],
])('a passenger with a free drop-off who %s has ridden %i km', async (_case, km) => {
  const { world, clock } = service;
  const ride = matchedRide({ destination: { label: 'Parada libre' }, corridorDropoff: null });
  const unit = world.units.get('unidad-mixta')!;
  const { line } = DIRECTIONS[0]!;
  const start = nearestOnLine(line, ride.meetingPoint).alongMeters;
  boardPassenger(world, ride);
  for (const meters of [1000, 3000]) {
    await clock.advance(120_000);
    recordFix(world, unit, pointAlong(line, start + meters));
    if (km === 1 && meters === 1000) reportDropoff(world, ride);
  }
  completeRide(world, ride);
  expect(tripKm(ride)).toBe(km);
});

test('passengers are asked about a detour, and a demand for extra money opens a ticket', async () => {
  const { world, clock } = service;
  const ride = matchedRide({ destination: { label: 'Parada libre' }, corridorDropoff: null });
  const unit = world.units.get('unidad-mixta')!;
  startJourney(world, unit, { zoneId: DIRECTIONS[0]!.zoneId });
  boardPassenger(world, ride);
  const path = `/client/ride-requests/${ride.id}/route-review`;
  for (let seconds = 0; seconds <= 60; seconds += 20) {
    expect((await passenger.call('GET', path)).data).toEqual({ review: null });
    await clock.advance(20_000);
    recordFix(world, unit, { lat: ride.origin.lat, lng: ride.origin.lng + 0.004 });
  }
  const { review } = (await passenger.call('GET', path)).data;
  const body = { incidentId: review.id, answer: 'EXTRA_PAYMENT_REQUESTED' };
  expect((await passenger.call('POST', path, body)).data).toEqual({ received: true });
  expect((await passenger.call('GET', path)).data).toEqual({ review: null });

  const help = () =>
    passenger.call('POST', `/client/ride-requests/${ride.id}/emergency`, { note: '' });
  const { data: first } = await help();
  expect((await help()).data).toEqual(first);
  expect(first.emergencyPhone).toBe('04145550100');
  const known = world.tickets.get(first.supportTicketId)!;
  // The app has promised that support gets the driver, the vehicle and its last position.
  const { lat, lng } = world.fixes.get(unit.id)!;
  for (const fact of ['Conductora Kelto', 'AB123KE', `(${lat}, ${lng})`]) {
    expect(known.messages[0]!.body).toContain(fact);
  }
  // The passenger has reported that they got off, perhaps by mistake.
  reportDropoff(world, ride);
  await clock.advance(60_000);
  // They have written to support since the first call.
  writeMessage(world, known, 'No conozco esta calle.');
  recordFix(world, unit, { lat: lat + 0.005, lng });
  await help();
  const { body: later } = conversation(world, known)[2]!;
  expect(later).toMatch(/Última ubicación: .*\nBajada reportada: /);
  for (const degrees of [lat + 0.005, lat]) expect(later).toContain(`(${degrees}, ${lng})`);
  answerTicket(world, known, 'Quedó resuelto.', 'RESOLVED');
  expect((await help()).data).toEqual(first);
  await help();
  expect(known.status).toBe('OPEN');
  expect(conversation(world, known).map(({ senderRole }) => senderRole)).toEqual([
    'CLIENT',
    'CLIENT',
    'CLIENT',
    'ADMIN',
    'CLIENT',
  ]);
  const { data: tickets } = await passenger.call('GET', '/client/support/tickets');
  const subjects = tickets.items.map(({ subject }: { subject: string }) => subject);
  expect(subjects).toEqual(
    expect.arrayContaining(['Emergencia durante el viaje', 'Cobro adicional por un desvío']),
  );
});

test('repeated calls for help don’t bury others, but a minute later the new position arrives', async () => {
  const { world, clock } = service;
  const ride = matchedRide();
  boardPassenger(world, ride);
  const ticket = callForHelp(world, ride, '');
  const texts = () => conversation(world, ticket).map(({ body }) => body);
  for (let time = 1; time <= 60; time += 1) {
    for (const word of 'abcde') callForHelp(world, ride, `${word} ${time}`);
    expect(texts()).toHaveLength(1 + 3 * time);
    await clock.advance(60_000);
  }
  const lat = ride.origin.lat + 0.005;
  recordFix(world, world.units.get('unidad-mixta')!, { ...ride.origin, lat });
  callForHelp(world, ride, '');
  expect(texts().at(-1)).toContain(`(${lat}, `);

  // An account that calls for help on one ride after another soon has no more new tickets.
  completeRide(world, ride);
  const others = Array.from({ length: 10 }, () => {
    const other = createRide(world, 'cuenta-pasajera', sampleRide());
    cancelRide(world, other, 'Prueba.');
    return callForHelp(world, other, '');
  });
  expect(new Set(others).size).toBe(5);
});
