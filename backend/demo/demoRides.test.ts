import { distanceMeters, pointAlong } from '@/domain/geometry';
import type { ActivityDashboard } from '@/domain/money';
import type { RideQuote, RideRequest } from '@/domain/rides';

import { startService } from '../service';
import type { Service } from '../service';
import { signIn } from '../testing/people';
import type { Person } from '../testing/people';
import { TRAYECTOS } from '../town/trayectos';
import type { DemoRun } from '../world';
import { demoRunOf } from './demoRuns';
import { openDemoRun } from './demoTown';

const ID = 'cuenta-pasajera';
const RIDES = '/client/ride-requests';
const placeAt = (meters: number) => pointAlong(TRAYECTOS[0]?.line ?? [], meters);
const [pickup, dropoff] = [placeAt(600), placeAt(1500)];

let service: Service;
let passenger: Person;
let run: DemoRun;
beforeAll(async () => {
  service = await startService({ port: 0, sim: true, accessTokenSeconds: 86_400 });
  passenger = await signIn(service, 'pasajera');
});
beforeEach(() => {
  service.reset();
  const wanted = { scope: 'INDIVIDUAL', direction: 'BOTH', minutes: 30 } as const;
  run = openDemoRun(service.world, ID, wanted);
});
afterAll(() => service.stop());

const trip = {
  city: 'Maturín',
  originLat: pickup.lat,
  originLng: pickup.lng,
  originLabel: 'Casa',
  partySize: 1,
};
const fixed = {
  destinationLat: dropoff.lat,
  destinationLng: dropoff.lng,
  destinationLabel: 'Trabajo',
};
const aimed = {
  flexibleDropoff: true,
  quickUnitId: 'demo-kelto-1',
  quickJourneyId: 'demo-jornada-1',
  quickTargetZoneId: 'demo:published:sentido-t-01-ida',
};
const quote = async (changes: object = {}): Promise<RideQuote> => {
  const body = { ...trip, demoRunId: run.id, ...changes };
  return (await passenger.call('POST', `${RIDES}/preview`, body)).data;
};
async function request(changes: object = {}, paymentMethod = 'CASH'): Promise<RideRequest> {
  const answer = await quote(changes);
  const quoteId = answer.available && answer.quoteId;
  return (await passenger.call('POST', RIDES, { quoteId, paymentMethod })).data;
}
const active = async (): Promise<RideRequest> =>
  (await passenger.call('GET', `${RIDES}/active`)).data;
/** Moves the clock until `isSo` is true for the ride. */
async function until(isSo: (ride: RideRequest) => boolean): Promise<RideRequest> {
  for (let seconds = 0; seconds < 600; seconds += 2) {
    const ride = await active();
    if (isSo(ride)) return ride;
    await service.clock.advance(2000);
  }
  throw new Error('The ride went no further');
}

/** Everything that would change if a trial ride moved money or could still cost something. */
const money = () => {
  const { ledger, orders, tickets, rides } = service.world;
  const ownOrders = orders.all().filter(({ accountId }) => accountId === ID).length;
  const wallet = [ledger.balance(`wallet/${ID}`), ledger.entriesOf(`wallet/${ID}`).length];
  const ownRides = rides.all().filter(({ passengerId }) => passengerId === ID).length;
  const inTrial = [run.town.ledger.balances(), run.town.orders.size];
  return { wallet, ownOrders, ownRides, tickets: tickets.size, inTrial };
};

test.each(['KELTO_BALANCE', 'PAGO_MOVIL', 'CASH', 'USD_CASH'])(
  'a trial ride with %s goes from the request to the rating, and moves no money',
  async (paymentMethod) => {
    const before = money();
    expect(before.inTrial).toEqual([[], 0]);
    const ride = await request(fixed, paymentMethod);
    expect(ride).toMatchObject({ demo: true, presentation: false, status: 'SEARCHING' });
    expect(ride.id).toMatch(/^demo-request-/);
    expect(ride.demoUnits).toHaveLength(4);
    const path = `${RIDES}/${ride.id}`;

    const vehicleAt = ({ matchedJourney }: RideRequest, place: typeof pickup) =>
      distanceMeters(matchedJourney!.unit, place);
    const arrived = await until(({ ridePhase }) => ridePhase === 'DRIVER_ARRIVED');
    expect(vehicleAt(arrived, pickup)).toBeLessThan(5);
    const { unit } = arrived.matchedJourney!;
    expect(arrived.demoUnits?.find(({ id }) => id === unit.id)).toMatchObject({
      lat: unit.lat,
      seatsAvailable: 3,
    });
    const aboard = await until(({ status }) => status === 'PICKED_UP');
    expect(aboard.paymentStatus).toBe('PENDING');
    const near = await until((now) => !now || vehicleAt(now, dropoff) < 5);
    expect(near.status).toBe('PICKED_UP');
    await until((now) => !now);

    expect((await passenger.call('POST', `${path}/rate`, { rating: 5 })).status).toBe(200);
    expect((await passenger.call('GET', path)).data).toMatchObject({
      status: 'COMPLETED',
      driverRating: 5,
      matchedJourney: { driver: { user: { name: 'KELTO DEMO 01' } } },
    });
    expect((await passenger.call('GET', `${path}/payment`)).data).toEqual({
      status: 'NOT_REQUIRED',
    });
    const renewal = { confirmedUnpaid: true };
    expect((await passenger.call('POST', `${path}/payment/renew`, renewal)).status).toBe(409);
    await service.clock.advance(120_000);
    expect(money()).toEqual(before);
  },
);

test('the history shows a trial ride as free, even after the run has ended', async () => {
  // A year, since a week would lose its first day if midnight came during the test.
  const dashboard = async (): Promise<ActivityDashboard> =>
    (await passenger.call('GET', '/client/activity?days=365')).data;
  const { summary } = await dashboard();
  const { id } = await request(fixed);
  const entry = { id, amountUsd: 0, amountVes: 0, paymentStatus: 'DEMO_NO_CHARGE' };
  expect((await dashboard()).history[0]).toMatchObject({ ...entry, status: 'SEARCHING' });
  expect((await passenger.call('DELETE', `${RIDES}/${id}`)).data.status).toBe('CANCELLED');
  await service.clock.advance(31 * 60_000);
  expect(demoRunOf(service.world, ID)).toBeUndefined();
  const after = await dashboard();
  expect(after.history.filter((each) => each.id === id)).toMatchObject([entry]);
  expect(after.summary).toEqual(summary);
  expect((await passenger.call('GET', `${RIDES}/${id}`)).data).toMatchObject({ demo: true });
  const stranger = await signIn(service, 'mixta');
  expect((await stranger.call('GET', `${RIDES}/${id}`)).status).toBe(404);
  expect((await passenger.call('POST', `${RIDES}/${id}/payment/renew`, {})).status).toBe(400);
});

test('a passenger on a trial ride can change the drop-off and call for help', async () => {
  const ride = await request(aimed, 'KELTO_BALANCE');
  expect(ride.quickTarget).toMatchObject({
    unitId: 'demo-kelto-1',
    targetZoneId: aimed.quickTargetZoneId,
  });
  await until(({ status }) => status === 'PICKED_UP');
  const before = money();
  const path = `${RIDES}/${ride.id}`;
  const send = async (action: string, body: object) =>
    (await passenger.call('POST', `${path}/${action}`, body)).data;

  const aside = { lat: dropoff.lat, lng: dropoff.lng + 0.004, label: 'Mercado' };
  const { id: proposalId, extraCents } = await send('stop-change/quote', aside);
  expect(extraCents).toBeGreaterThan(0);
  await send('stop-change', { proposalId, decision: 'REQUEST' });
  const changed = await until(({ quickTarget }) => quickTarget.stopChange?.status === 'ACCEPTED');
  expect(changed.quickTarget.stopChange).not.toHaveProperty('surcharge');
  const there = await until((now) => !now || distanceMeters(now.matchedJourney!.unit, aside) < 5);
  expect(there.status).toBe('PICKED_UP');
  expect(money()).toEqual(before);

  const { supportTicketId } = await send('emergency', { note: '' });
  expect(service.world.tickets.get(supportTicketId)).toMatchObject({ accountId: ID });
});

test('a trial ride with a free drop-off ends at the stop that the passenger asks for', async () => {
  const { id } = await request(aimed);
  await until(({ status }) => status === 'PICKED_UP');
  const wish = { action: 'REQUEST', mode: 'NEXT', noticeId: 'aviso-1' };
  await passenger.call('POST', `${RIDES}/${id}/stop-request`, wish);
  await until((now) => !now);
  expect((await passenger.call('GET', `${RIDES}/${id}`)).data.status).toBe('COMPLETED');
  const [last] = (await passenger.call('GET', '/client/notifications')).data;
  expect(last.title).toBe('DEMO · Viaje completado');
});

test('a passenger can have only one ride at a time, whether real or a trial', async () => {
  const real = await quote({ ...fixed, demoRunId: undefined });
  const trial = await quote(fixed);
  const { id } = await request(fixed);
  const quoteId = real.available && real.quoteId;
  const body = { quoteId, paymentMethod: 'CASH' };
  expect((await passenger.call('POST', RIDES, body)).status).toBe(409);
  await passenger.call('DELETE', `${RIDES}/${id}`);
  expect((await passenger.call('POST', RIDES, body)).data.demo).toBe(false);
  const again = { ...body, quoteId: trial.available && trial.quoteId };
  expect((await passenger.call('POST', RIDES, again)).status).toBe(409);
});

test.each([
  ['for a trip on the run’s line', fixed, 'demo-quote-'],
  ['for one of the run’s vehicles', aimed, 'demo-quote-'],
  [
    'for an automatic request',
    { automaticRouteId: TRAYECTOS[0]?.id, automaticTargetZoneId: 'sentido-t-01-ida' },
    'demo-quote-',
  ],
  ['for a place that the run doesn’t reach', { ...fixed, destinationLng: -63.3 }, 'NO_CORRIDOR'],
  ['for a run that has ended', { ...fixed, demoRunId: 'demo-otra' }, 'NO_COMPATIBLE_UNIT'],
  ['for a vehicle outside the run', { ...aimed, quickUnitId: 'x' }, 'NO_COMPATIBLE_UNIT'],
])('a price request %s gets the right answer', async (_, changes, expected) => {
  const answer = await quote(changes);
  const said = answer.available ? answer.quoteId : answer.code;
  expect(said.startsWith(expected)).toBe(true);
  expect(answer.available && answer.demo).toBe(expected === 'demo-quote-');
});

test('a trial quote is only valid in its own run, and reservations never get one', async () => {
  const answer = await quote(fixed);
  const body = { quoteId: answer.available && answer.quoteId, paymentMethod: 'CASH' };
  openDemoRun(service.world, ID, { scope: 'PUBLIC', direction: 'IDA', minutes: 5 });
  expect((await passenger.call('POST', RIDES, body)).status).toBe(410);

  const scheduledAt = new Date(service.clock.now() + 3 * 60 * 60_000).toISOString();
  const later = { ...trip, ...fixed, demoRunId: run.id, scheduledAt };
  const { data } = await passenger.call('POST', '/client/scheduled-rides/preview', later);
  expect(data.quoteId).toMatch(/^cotizacion/);
});
