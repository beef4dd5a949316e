/*
 * Plays past workdays through the functions that live rides use, so that the same records and
 * money movements arise. Every step runs inside world.recall with the moment at which it should
 * have happened. playShift starts the unit, hands the rides one by one to playRide and then stops
 * the unit. A ride goes through its states in a fixed order, from request to rating, and the same
 * Ride object is passed along.
 */
import { ratePassenger } from '../drivers/ratings';
import { startJourney } from '../journeys/journeys';
import { orderOfRide, payOrder } from '../orders/orders';
import { activateReservation } from '../reservations/activation';
import { liveRideFor } from '../reservations/attendance';
import type { Reservation } from '../reservations/reservation';
import type { Ride, RideWishes } from '../rides/ride';
import {
  arriveAtPickup,
  boardPassenger,
  completeRide,
  confirmCash,
  createRide,
  matchRide,
} from '../rides/rides';
import { rateDriver } from '../rides/tripWishes';
import { directionsOf, findTrayecto } from '../town/trayectos';
import type { Unit } from '../units/unit';
import { recordFix, startUnit, stopUnit } from '../units/units';
import type { World } from '../world';
import { sampleRide } from './sampleRide';

const MINUTE_MS = 60_000;
/** The time from one passenger to the next, for the way there and back. */
const TURN_MS = 30 * MINUTE_MS;

export interface PastRide {
  passengerId: string;
  /** Set for a reserved ride. Without it, the passenger requests a new one. */
  reservation?: Reservation;
  /**
   * Replaces parts of the sample ride. It has no effect if a reservation already provides the
   * ride.
   */
  wishes?: Partial<RideWishes>;
  /** The transfer never came, or the cash wasn't handed over. */
  isUnpaid?: boolean;
  /**
   * The stars that the passenger gives the driver, five if left out.
   */
  driverRating?: number;
}

/**
 * Plays one workday of a unit, which drives up and down its trayecto, with one passenger on each
 * outward trip.
 */
export function playShift(
  world: World,
  unit: Unit,
  startedAt: number,
  rides: readonly PastRide[],
): Ride[] {
  const trayecto = findTrayecto(unit.routeId);
  const [start, end] = [trayecto?.line[0], trayecto?.line.at(-1)];
  // Without a trayecto that has points, nothing is played and the unit isn't started.
  if (!trayecto || !start || !end) return [];
  world.recall(startedAt, () => {
    startUnit(world, unit, trayecto.id, start);
    startJourney(world, unit, { zoneId: directionsOf(trayecto.id)[0]!.zoneId });
  });
  const done = rides.map((ride, index) => {
    // In a shift from 7:00, the third ride is requested at 8:01. It ends at 8:15, and the unit is
    // back at the start at 8:29, before the next request at 8:31.
    const at = startedAt + MINUTE_MS + index * TURN_MS;
    const taken = playRide(world, unit, at, ride);
    world.recall(at + 14 * MINUTE_MS, () => recordFix(world, unit, end));
    world.recall(at + 28 * MINUTE_MS, () => recordFix(world, unit, start));
    return taken;
  });
  // Three minutes after the last fix: four rides from 7:00 end with a fix at 8:59, and the unit
  // stops at 9:02.
  const endedAt = startedAt + 2 * MINUTE_MS + rides.length * TURN_MS;
  world.recall(endedAt, () => stopUnit(world, unit));
  return done;
}

export function playRide(world: World, unit: Unit, at: number, past: PastRide): Ride {
  const { driverRating = 5, isUnpaid } = past;
  const ride = world.recall(at, () => beginRide(world, past));
  const then = (minutes: number, step: () => void) => world.recall(at + minutes * MINUTE_MS, step);
  then(1, () => matchRide(world, ride, unit));
  then(4, () => arriveAtPickup(world, ride));
  then(5, () => boardPassenger(world, ride));
  // An unpaid ride skips just this step. It's still completed and rated, and leaves its payment
  // open.
  if (!isUnpaid) then(6, () => pay(world, ride));
  then(14, () => {
    completeRide(world, ride);
    rateDriver(world, ride, driverRating, '');
    ratePassenger(world, ride, 5);
  });
  return ride;
}

function beginRide(world: World, { passengerId, reservation, wishes }: PastRide): Ride {
  // The reservation must be activated before its live ride is looked up. If there is none, a new
  // ride is created.
  if (reservation) activateReservation(world, reservation);
  const ride = reservation && liveRideFor(world, reservation);
  return (
    ride ??
    createRide(world, passengerId, sampleRide({ exchangeRate: world.exchangeRate, ...wishes }))
  );
}

/**
 * An order is paid if the ride has one. Without an order, cash is confirmed if it's due, and
 * otherwise nothing happens.
 */
function pay(world: World, ride: Ride): void {
  const order = orderOfRide(world, ride);
  if (order) payOrder(world, order);
  else if (ride.paymentStatus === 'DUE') confirmCash(world, ride);
}
