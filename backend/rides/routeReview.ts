import { newId } from '../ids';
import { directionOf, journeyOf } from '../journeys/journeys';
import { stopsOfUnit, stopToDriveTo } from '../journeys/stops';
import { notFound } from '../refusal';
import { openTicket } from '../support/tickets';
import { placeOnLine } from '../town/onLine';
import { isVague } from '../units/accuracy';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import type { Ride, RouteAnswer } from './ride';

const OFF_LINE_METERS = 150;
const PATIENCE_MS = 60_000;

/**
 * Asks the passengers aboard about a detour once the vehicle has been off its line for a while,
 * unless it is driving to or from a planned stop.
 */
export function reviewRoutes(world: World): void {
  const offSince = new Map<string, number>();
  /** Units on their way to a stop off the line, or back from it. */
  const excused = new Set<string>();

  world.onEvent((event) => {
    if (event.type !== 'unit-moved' || isVague(event.fix)) return;
    const { unit, fix } = event;
    const journey = journeyOf(world, unit);
    const off = journey ? placeOnLine(directionOf(journey).line, fix).offMeters : 0;
    if (!journey || off <= OFF_LINE_METERS) {
      offSince.delete(unit.id);
      excused.delete(unit.id);
      return;
    }
    const next = stopToDriveTo(stopsOfUnit(world, unit));
    if (next && next.id === journey.branchStopId) excused.add(unit.id);
    const now = world.clock.now();
    const since = offSince.get(unit.id) ?? now;
    offSince.set(unit.id, since);
    const early = now - PATIENCE_MS;
    if (!excused.has(unit.id) && since <= early) askEverybodyAboard(world, unit, early);
  });
}

/**
 * Asks the passengers aboard about the vehicle's detour. Those who got on after `boardedBy` aren't
 * asked, since the vehicle may have made the detour to pick them up.
 */
export function askEverybodyAboard(world: World, unit: Unit, boardedBy = Infinity): void {
  for (const ride of world.acceptedRides(unit.id)) {
    if (ride.status !== 'PICKED_UP' || ride.routeReview) continue;
    if ((ride.boardedAt ?? 0) > boardedBy) continue;
    const detectedAt = world.clock.now();
    world.rides.update(ride, { routeReview: { id: newId('desvio'), detectedAt, answer: null } });
  }
}

export function answerReview(world: World, ride: Ride, id: string, answer: RouteAnswer): void {
  const { routeReview } = ride;
  if (routeReview?.id !== id) throw notFound('No encontramos esa consulta.');
  if (routeReview.answer) return;
  world.rides.update(ride, { routeReview: { ...routeReview, answer } });
  if (answer !== 'EXTRA_PAYMENT_REQUESTED') return;
  openTicket(world, {
    accountId: ride.passengerId,
    mode: 'PASSENGER',
    category: 'ROUTES',
    subject: 'Cobro adicional por un desvío',
    message: 'El conductor se desvió del trayecto y me pidió un pago adicional.',
    rideId: ride.id,
  });
}
