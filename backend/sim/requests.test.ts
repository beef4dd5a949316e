import { pointAlong } from '@/domain/geometry';
import { isManualKeltoPayment } from '@/domain/tripPayment';

import { journeyOf, startJourney } from '../journeys/journeys';
import { acceptRide, rejectRides, updateOffers } from '../journeys/offers';
import { arriveAtStop, completeFreeDropoff, completeStop } from '../journeys/stopActions';
import { answerStopChange, answerStopRequest } from '../journeys/stopChanges';
import { nextStop, stopsOf } from '../journeys/stops';
import { isFlexible } from '../rides/ride';
import type { Ride } from '../rides/ride';
import { startService } from '../service';
import type { Service } from '../service';
import { DIRECTIONS } from '../town/trayectos';
import type { Unit } from '../units/unit';
import { startUnit } from '../units/units';

let service: Service;
beforeAll(async () => {
  service = await startService({ port: 0, sim: true, simVehicles: 0 });
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

/** The unit of a driver who is parked at the roadside with the app open. */
async function parkedUnit(): Promise<Unit> {
  const { world, clock } = service;
  const unit = world.units.get('unidad-mixta');
  const [direction] = DIRECTIONS;
  if (!unit || !direction) throw new Error('The seeds lost a unit');
  startUnit(world, unit, direction.trayecto.id, pointAlong(direction.line, 400));
  startJourney(world, unit, { zoneId: direction.zoneId });
  clock.every(5000, () => world.presence.hear(unit.driverId));
  return unit;
}

async function nextOffers(unit: Unit): Promise<readonly Ride[]> {
  for (let seconds = 0; seconds < 240; seconds += 1) {
    const offers = updateOffers(service.world, unit);
    if (offers.length > 0) return offers;
    await service.clock.advance(1000);
  }
  throw new Error('Nobody asked');
}

/**
 * Serves the next stop like a driver, after giving the passengers aboard time for their requests.
 */
async function serveNextStop(unit: Unit): Promise<boolean> {
  const { world, clock } = service;
  const stop = nextStop(stopsOf(world.acceptedRides(unit.id)));
  if (!stop) return false;
  const { ride, id } = stop;
  if (stop.type === 'PICKUP') {
    arriveAtStop(world, unit, id);
    completeStop(world, unit, id, {});
    return true;
  }
  const patience = isFlexible(ride) ? 110 : 10;
  for (let seconds = 0; seconds < patience; seconds += 1) {
    const { stopRequest, stopChange } = ride;
    if (stopRequest?.status === 'REQUESTED') {
      answerStopRequest(world, ride, { action: 'ACK', noticeId: stopRequest.id });
    }
    if (stopChange?.status === 'REQUESTED') {
      answerStopChange(world, ride, { proposalId: stopChange.id, decision: 'ACCEPT' });
    }
    await clock.advance(1000);
  }
  const cash = isManualKeltoPayment(ride.paymentMethod) ? { cashOutcome: 'RECEIVED' as const } : {};
  if (isFlexible(ride)) {
    // A passenger who has marked a place further on stays aboard.
    if (ride.stopRequest?.mode === 'NEXT') expect(ride.dropoffReportedAt).not.toBeNull();
    completeFreeDropoff(world, unit, id, cash);
  } else {
    arriveAtStop(world, unit, id);
    completeStop(world, unit, id, cash);
  }
  return true;
}

test('a parked driver gets one ride after the other, and the ledger balances', async () => {
  const { world } = service;
  const unit = await parkedUnit();
  const done: Ride[] = [];
  while (done.length < 12) {
    const offers = await nextOffers(unit);
    for (const ride of offers) acceptRide(world, unit, ride);
    while (await serveNextStop(unit));
    done.push(...offers);
  }
  for (const ride of done) {
    expect(ride).toMatchObject({ status: 'COMPLETED', paymentStatus: 'PAID' });
    expect(ride.driverRating).toBeGreaterThanOrEqual(4);
    expect(!!ride.confirmation.payment).toBe(isManualKeltoPayment(ride.paymentMethod));
  }
  const kinds = (pick: (ride: Ride) => unknown) => new Set(done.map(pick)).size;
  expect(kinds(({ paymentMethod }) => paymentMethod)).toBe(4);
  expect(kinds(({ exclusive }) => exclusive)).toBe(2);
  expect(kinds(({ aimedUnitId }) => aimedUnitId)).toBe(2);
  expect(world.ledger.balances().reduce((sum, [, cents]) => sum + cents, 0)).toBe(0);
});

test('a rejected passenger doesn’t ask again, and after a while another one does', async () => {
  const { world, clock } = service;
  const unit = await parkedUnit();
  const [first] = await nextOffers(unit);
  rejectRides(world, unit, [first?.id ?? '']);
  await clock.advance(2000);
  expect(first?.status).toBe('CANCELLED');
  const [second] = await nextOffers(unit);
  expect((second?.createdAt ?? 0) - (first?.endedAt ?? 0)).toBeGreaterThan(40_000);
  expect(journeyOf(world, unit)?.rejected).toEqual([first?.id]);
});
