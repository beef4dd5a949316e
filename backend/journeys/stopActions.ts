import { distanceMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import { reportUnpaidTrip } from '../finance/unpaidTrips';
import { notFound, notNow } from '../refusal';
import { isElsewhere, isYetToCome } from '../rides/passengerPosition';
import { dropoffPoint } from '../rides/ride';
import type { Ride } from '../rides/ride';
import { cashDue, mustCost, owesCash } from '../rides/rideMoney';
import {
  arriveAtDropoff,
  arriveAtPickup,
  boardPassenger,
  completeRide,
  confirmCash,
  missPassenger,
  receiveCash,
  waitEndsAt,
} from '../rides/rides';
import { isPrecise } from '../units/accuracy';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { headOnWith, journeyOf, ridesOf } from './journeys';
import { isAtOnePlace, isOpen, nextStop, stopsOfUnit } from './stops';
import type { Stop } from './stops';

/** What drivers do at stops. Repeating an action gives the same answer as the first time. */

export interface CashOutcome {
  cashOutcome?: 'RECEIVED' | 'NOT_RECEIVED';
  expectedTotalCents?: number;
}

const REACHED_METERS = 100;

const CHANGED = 'El recorrido cambió. Actualízalo antes de continuar.';
const LEFT_BEHIND = 'Tu pasajero está lejos de tu unidad. Espera a que aborde.';
/** The passenger may already be aboard, if they got on before their meeting point. */
const YET_TO_COME =
  'Todavía no has pasado por el punto de encuentro. Confirma que se montó cuando pases por ahí.';

/**
 * Finds a stop of this unit. Any other stop is reported as not found, whatever the unit is doing.
 */
function stopOf(world: World, unit: Unit, stopId: string) {
  const journey = journeyOf(world, unit);
  const stops = journey ? stopsOfUnit(world, unit, ridesOf(world, journey)) : [];
  const stop = stops.find(({ id }) => id === stopId);
  if (!stop) throw notFound('No encontramos esa parada en tu recorrido.');
  return { stop, isNext: nextStop(stops)?.id === stop.id };
}

export function arriveAtStop(world: World, unit: Unit, stopId: string): void {
  const { stop, isNext } = stopOf(world, unit, stopId);
  if (stop.arrivedAt && (stop.status === 'ARRIVED' || stop.status === 'COMPLETED')) return;
  if (!isOpen(stop) || !isNext) throw notNow(CHANGED);
  arriveAt(world, stop);
}

/**
 * The vehicle has arrived at a stop. Everybody who waits at this place is notified, and can get on.
 * Everybody who gets off there can do so, too.
 */
export function arriveAt(world: World, stop: Stop): void {
  if (stop.type === 'PICKUP') arriveAtPickup(world, stop.ride);
  else arriveAtDropoff(world, stop.ride);
  for (const ride of world.acceptedRides(stop.ride.unitId ?? '')) {
    const waits = ride.status === 'MATCHED';
    const place = waits ? ride.meetingPoint : dropoffPoint(ride);
    if (!place || !isAtOnePlace(place, stop)) continue;
    const isThere = (waits && stop.type === 'PICKUP') || hasReached(world, ride, place);
    if (isThere && waits) arriveAtPickup(world, ride);
    else if (isThere) arriveAtDropoff(world, ride);
  }
}

/**
 * Whether the vehicle is at a place of the ride. Another passenger's drop-off there doesn't prove
 * that, since they may get off long before their stop, or after it.
 */
function hasReached(world: World, { unitId }: Ride, place: Point): boolean {
  const vehicle = world.fixes.get(unitId ?? '');
  if (!vehicle || !isPrecise(vehicle)) return false;
  return distanceMeters(vehicle, place) <= REACHED_METERS;
}

export function completeStop(world: World, unit: Unit, stopId: string, cash: CashOutcome): void {
  const { stop } = stopOf(world, unit, stopId);
  if (stop.status === 'COMPLETED') {
    if (stop.type === 'DROPOFF') dropOff(world, unit, stop, cash);
    return;
  }
  // The passenger may have cancelled a moment ago.
  if (!isOpen(stop)) throw notNow(CHANGED);
  if (stop.status !== 'ARRIVED') throw notNow('Primero confirma la llegada a esta parada.');
  if (stop.type === 'PICKUP') {
    mustCost(stop.ride, cash.expectedTotalCents);
    if (isElsewhere(world, stop.ride)) {
      world.rides.update(stop.ride, { isBoardingRefused: true });
      throw notNow(isYetToCome(world, stop.ride) ? YET_TO_COME : LEFT_BEHIND);
    }
    boardPassenger(world, stop.ride);
    if (hasReached(world, stop.ride, stop)) headOnWith(world, stop.ride);
    if (owesCash(stop.ride) && cash.cashOutcome === 'RECEIVED') confirmCash(world, stop.ride);
  } else {
    dropOff(world, unit, stop, cash);
  }
}

/** Confirms a free drop-off. It needs no arrival first, since the passenger gets off anywhere. */
export function completeFreeDropoff(
  world: World,
  unit: Unit,
  stopId: string,
  cash: CashOutcome,
): void {
  const { stop } = stopOf(world, unit, stopId);
  if (stop.type !== 'DROPOFF' || !stop.isFlexible) throw notNow(CHANGED);
  dropOff(world, unit, stop, cash);
}

function dropOff(world: World, { driverId }: Unit, { ride }: Stop, cash: CashOutcome): void {
  const { cashOutcome, expectedTotalCents } = cash;
  const due = cashDue(ride);
  const isOver = ride.status === 'COMPLETED';
  // Some rides end automatically. The driver can still say afterwards whether they got the cash.
  if (isOver && (due === 0 || !cashOutcome)) return;
  if (!isOver && ride.status !== 'PICKED_UP') throw notNow(CHANGED);
  // Only the fare needs an answer here. Older versions of the app don't ask about a surcharge,
  // which then stays due.
  if (owesCash(ride) && !cashOutcome) throw notNow('Indica si recibiste el efectivo.');
  mustCost(ride, expectedTotalCents, due || undefined);
  if (cashOutcome === 'RECEIVED') receiveCash(world, ride);
  completeRide(world, ride);
  // The driver's app has promised that somebody reviews the payment.
  if (cashOutcome === 'NOT_RECEIVED' && due > 0) reportUnpaidTrip(world, driverId, ride.id);
}

export function missAtStop(
  world: World,
  unit: Unit,
  stopId: string,
  driverDidNotPickup: boolean,
): void {
  const { stop } = stopOf(world, unit, stopId);
  if (stop.type !== 'PICKUP') throw notNow('Solo puedes registrar ausencia en una recogida.');
  const isSame = stop.status === (driverDidNotPickup ? 'CANCELLED' : 'NO_SHOW');
  if (isSame) return;
  if (!isOpen(stop)) throw notNow(CHANGED);
  if (!driverDidNotPickup && world.clock.now() < (waitEndsAt(stop.ride) ?? Infinity)) {
    const { agreedAt = 0, arrivedAt } = stop.ride;
    const start = agreedAt > (arrivedAt ?? 0) ? 'la hora acordada' : 'tu llegada';
    throw notNow(`Espera dos minutos desde ${start} antes de marcar la ausencia.`);
  }
  missPassenger(world, stop.ride, driverDidNotPickup);
}

/** Confirms the cash of a passenger who is aboard. `stopId` is the stop where they got on. */
export function confirmStopPayment(
  world: World,
  unit: Unit,
  stopId: string,
  expectedTotalCents: number,
): void {
  const { ride, type } = stopOf(world, unit, stopId).stop;
  if (type !== 'PICKUP' || !ride.boardedAt) throw notNow(CHANGED);
  mustCost(ride, expectedTotalCents);
  // If the ride is already paid, give the same answer even after the trip.
  if (ride.status !== 'PICKED_UP' && ride.paymentStatus !== 'PAID') throw notNow(CHANGED);
  confirmCash(world, ride);
}
