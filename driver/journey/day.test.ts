import { waitFor } from '@testing-library/react-native';

import type { RideWishes } from '@/backend/rides/ride';
import { createRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { directionsOf } from '@/backend/town/trayectos';
import { api } from '@/core/api/client';
import { createSession } from '@/core/session/session';
import type { DriverFinance } from '@/domain/finance';
import type { DaySummary, JourneyStop } from '@/domain/journeys';
import { DAY_MS, dayStart } from '@/domain/venezuelaTime';
import { askAt, goToWork, post, signInDriver, UNIT_ID as UNIT } from '@/testing/driverAtWork';
import { DEMO_PASSWORD } from '@/testing/localService';
import { serviceInTests } from '@/testing/serviceInTests';

import {
  acceptKeltoJourneyBundle,
  acceptKeltoJourneyCandidate,
  arriveKeltoStop,
  changeKeltoJourneyDirection,
  completeKeltoStop,
  confirmKeltoStopPayment,
  getActiveKeltoJourney,
  getKeltoJourneyBundle,
  getKeltoJourneyCandidates,
  markKeltoPassengerNoShow,
  startKeltoJourney,
  stopKeltoJourney,
} from './journeyInterface';
import { nextActiveKeltoStop, stopTransitionIssue } from './stopRules';
import { getStoredWorkZone, loadWorkZones, storeWorkZone } from './workZones';

const ROUTE = 'trayecto-t-01';
const directions = directionsOf(ROUTE);

const service = serviceInTests({ accessTokenSeconds: 86_400 });
/** Somebody requests a ride to the end of the direction. */
function ask(
  who: string,
  direction: 'IDA' | 'VUELTA',
  index: number,
  changes: Partial<RideWishes>,
) {
  const line = directions[direction === 'IDA' ? 0 : 1]?.line ?? [];
  const meetingPoint = { ...(line[index] ?? { lat: 0, lng: 0 }), label: `Parada ${index}` };
  const end = line.at(-1) ?? meetingPoint;
  const places = { origin: meetingPoint, meetingPoint, corridorDropoff: end };
  const destination = { ...end, label: 'Final del recorrido' };
  const wishes = sampleRide({ direction, ...places, destination, ...changes });
  return createRide(service.world, `cuenta-${who}`, wishes).id;
}

async function driveTo({ lat, lng }: { lat: number; lng: number }) {
  await service.clock.advance(60_000);
  await post('/driver/location', { unitId: UNIT, lat, lng, speed: 8 });
}

async function journeyNow() {
  const journey = await getActiveKeltoJourney(UNIT);
  if (!journey) throw new Error('The journey has gone');
  return journey;
}

/** Drives from stop to stop until none is left, as the driver's screen would. */
async function driveOn(atStop: (stop: JourneyStop) => unknown) {
  for (let stops = 0; stops < 20; stops += 1) {
    const stop = nextActiveKeltoStop((await journeyNow()).stops);
    if (!stop) return;
    await driveTo(stop);
    expect(stopTransitionIssue(stop, 'ARRIVE')).toBeNull();
    await arriveKeltoStop(UNIT, stop.id);
    await atStop(stop);
  }
}

const readFinance = () => api<DriverFinance>('/driver/finance');

test('a whole day: two directions, payments by balance and in cash, a no-show and an unpaid ride', async () => {
  // At noon, since the figures of a day that passes midnight would begin again.
  service.clock.set(dayStart(service.clock.now(), -1) + DAY_MS / 2);
  await signInDriver();
  const before = await readFinance();
  const zones = await loadWorkZones(null, true);
  const zoneOf = (zoneId = '') => {
    const zone = zones.find(({ id }) => id === zoneId);
    if (!zone) throw new Error(`No zone ${zoneId}`);
    return zone;
  };
  await post(`/driver/units/${UNIT}/start`, { routeId: ROUTE, ...directions[0]?.line[0] });
  await startKeltoJourney(UNIT, zoneOf(directions[0]?.zoneId), 4);

  const byBalance = ask('pasajera', 'IDA', 12, {
    partySize: 2,
    fareUsdCents: 150,
    paymentMethod: 'KELTO_BALANCE',
  });
  const inCash = ask('sinfoto', 'IDA', 20, {});
  const absent = ask('sinunidad', 'IDA', 30, {});
  const { batchId, recommendedSeats, candidates } = await getKeltoJourneyBundle(UNIT);
  expect(recommendedSeats).toBe(4);
  const ids = candidates.map(({ requestId }) => requestId);
  expect(await acceptKeltoJourneyBundle(UNIT, batchId, ids)).toMatchObject({ acceptedCount: 3 });
  expect(await journeyNow()).toMatchObject({ reservedSeats: 4, seatsAvailable: 0 });

  await driveOn(async ({ id, requestId, type }) => {
    if (requestId === absent) {
      await service.clock.advance(121_000);
      return markKeltoPassengerNoShow(UNIT, id);
    }
    await completeKeltoStop(UNIT, id);
    if (requestId === inCash && type === 'PICKUP') await confirmKeltoStopPayment(UNIT, id, 75);
    return undefined;
  });
  expect(await journeyNow()).toMatchObject({ occupiedSeats: 0, seatsAvailable: 4 });

  await changeKeltoJourneyDirection(UNIT, zoneOf(directions[1]?.zoneId));
  const unpaid = ask('postulante', 'VUELTA', 12, { paymentMethod: 'USD_CASH' });
  const paidLate = ask('sinunidad', 'VUELTA', 20, { partySize: 2, fareUsdCents: 150 });
  expect(await getKeltoJourneyCandidates(UNIT)).toHaveLength(2);
  await acceptKeltoJourneyCandidate(UNIT, unpaid);
  // The answer is lost, but the journey shows that the ride was accepted.
  service.faults.next(`/driver/units/${UNIT}/kelto-candidates/${paidLate}/accept`, {
    lostAnswer: true,
  });
  const { passengers } = await acceptKeltoJourneyCandidate(UNIT, paidLate);
  expect(passengers.filter(({ requestId }) => requestId === paidLate)).toHaveLength(1);
  await driveOn(({ id, requestId, type }) => {
    if (type === 'PICKUP') return completeKeltoStop(UNIT, id);
    const isUnpaid = requestId === unpaid;
    return completeKeltoStop(UNIT, id, {
      cashOutcome: isUnpaid ? 'NOT_RECEIVED' : 'RECEIVED',
      expectedTotalCents: isUnpaid ? 75 : 150,
    });
  });

  await stopKeltoJourney(UNIT);
  const { summary } = await post<{ summary: DaySummary }>(`/driver/units/${UNIT}/stop`);
  expect(summary).toMatchObject({ passengersBoarded: 6, passengersExited: 6, grossUsd: 4.5 });
  expect(await getActiveKeltoJourney(UNIT)).toBeNull();

  // The driver gets what the passenger paid from the balance. Kelto gets its share of everything
  // that was paid.
  const after = await readFinance();
  const share = [150, 75, 150]
    .map((cents) => Math.round((cents * before.commission.percent) / 100))
    .reduce((sum, cents) => sum + cents);
  const change = Math.round((after.walletPositionUsd - before.walletPositionUsd) * 100);
  expect(change).toBe(150 - share);
  expect(after.passages.today - before.passages.today).toBe(4);
  const { items } = await api<{ items: { id: string }[] }>('/driver/ride-payment-incidents');
  expect(items.map(({ id }) => id)).toContain(unpaid);
  expect(service.world.rides.get(byBalance)?.paymentStatus).toBe('PAID');
});

test('accepting an offer fails and adds no passenger if the call never reaches the service', async () => {
  await goToWork();
  const { id } = askAt(service, 'pasajera', 12);
  const path = `/driver/units/${UNIT}/kelto-candidates/${id}/accept`;
  service.faults.next(path, { status: 503, message: 'Ahora no.' });
  await expect(acceptKeltoJourneyCandidate(UNIT, id)).rejects.toThrow('Ahora no.');
  expect((await journeyNow()).passengers).toEqual([]);

  await acceptKeltoJourneyCandidate(UNIT, id);
  await acceptKeltoJourneyCandidate(UNIT, id);
  expect((await journeyNow()).passengers).toHaveLength(1);
});

test('a direction counts only for the driver who chose it, even if the app was closed meanwhile', async () => {
  await createSession().actions.signIn('mixta@example.com', DEMO_PASSWORD, 'DRIVER');
  const [zone] = await loadWorkZones(null, true);
  await storeWorkZone(zone!);
  expect(await getStoredWorkZone()).toEqual(zone);
  // The app was closed, so it doesn't know that the former driver has left.
  await createSession().actions.signIn('conductor@example.com', DEMO_PASSWORD, 'DRIVER');
  expect(await getStoredWorkZone()).toBeNull();
});

test('the chosen direction is deleted when its driver signs out', async () => {
  const { actions } = createSession();
  await actions.signIn('mixta@example.com', DEMO_PASSWORD, 'DRIVER');
  const [zone] = await loadWorkZones(null, true);
  await storeWorkZone(zone!);
  await actions.signOut();
  await waitFor(async () => expect(await getStoredWorkZone()).toBeNull());
});
