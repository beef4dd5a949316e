import { RETURN_MS } from '../accounts/presence';
import { comesBy } from '../journeys/obstacle';
import { awaitChosen } from '../rides/aim';
import { directionOfRide } from '../rides/ride';
import type { Ride } from '../rides/ride';
import { isBeforeItsHour } from '../rides/rides';
import { DIRECTIONS } from '../town/trayectos';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { ABSENCES } from './absences';
import { ACTIVATE_MS, CONFIRM_MS, mayBegin } from './attendance';
import {
  ASK_ANOTHER,
  awaitEnd,
  callPassenger,
  callOrWait,
  LATE_MS,
  raiseNews,
  releaseLate,
  watchReservation,
} from './hours';
import { leaveOldLines } from './oldLines';
import { afterRefusal, isOpen, rideTogether, takesOthers } from './reservation';

/** What becomes of reservations when a ride finds its vehicle, or ends without a trip. */

const STILL_THERE = 'Tu reserva sigue en pie: puedes activar tu viaje de nuevo.';
const COMES_NOW = 'Tu conductor ya va en camino. Activa tu viaje para que también te recoja.';
const STILL_NEEDED = 'Cancela esta reserva si ya no la necesitas: tienes otro Kelto.';

/**
 * Follows the rides of reservations. If a search expires, or the driver gives up the ride before
 * its time, the passenger can begin it again. If another driver takes the ride, they also get the
 * reservation.
 */
export function watchReservations(world: World): void {
  world.onEvent((event) => {
    if (event.type === 'ride-matched') {
      passOn(world, event.ride.id, event.unit);
      remindOfOthers(world, event.ride, event.unit);
      callCompanions(world, event.ride, event.unit);
    }
    if (event.type === 'ride-expired') reopen(world, event.ride);
    if (event.type !== 'ride-cancelled') return;
    const { ride } = event;
    // Rides that the passenger has cancelled have no reason.
    if (ride.unitId && ride.endReason && isBeforeItsHour(world, ride)) reopen(world, ride);
    else tellPromised(world, ride);
  });
  world.clock.after(RETURN_MS, () => leaveOldLines(world));
  for (const reservation of world.openReservations()) {
    watchReservation(world, reservation, RETURN_MS);
  }
  for (const { id } of DIRECTIONS) {
    for (const ride of world.searchingRides(id)) awaitChosen(world, ride, RETURN_MS);
  }
}

/**
 * Reopens the reservation of a ride that ended without a trip, so that the passenger can activate
 * it again. They are told so while there is time, because the notification about the ride itself
 * would lead them to plan another trip.
 */
function reopen(world: World, ride: Ride): void {
  const { id, missedBy } = ride;
  // An update has removed the trayecto, so nobody could drive the passenger.
  if (!directionOfRide(ride)) return;
  for (const reservation of world.reservationsOfRide(id)) {
    world.reservations.update(reservation, {
      state: 'ACCEPTED',
      rideId: null,
      // A driver who gave up the ride on the way counts as having refused it.
      ...(missedBy === 'DRIVER' && afterRefusal(reservation)),
    });
    if (world.clock.now() < reservation.scheduledAt + LATE_MS) {
      // Nobody else would be asked, so the passenger would begin again and again for a driver who
      // isn't coming.
      const isOver = reservation.refusedBy !== null && !takesOthers(reservation);
      const message = isOver
        ? `${ABSENCES.REFUSED} ${ASK_ANOTHER}`
        : callOrWait(world, reservation, STILL_THERE);
      raiseNews(world, reservation, message);
    }
    awaitEnd(world, reservation);
  }
}

/**
 * Tells the driver who had accepted the reservation that the passenger has cancelled the search.
 * The driver was getting ready, and has no ride yet through which they would be told.
 */
function tellPromised(world: World, { id, unitId }: Ride): void {
  if (unitId) return;
  for (const reservation of world.reservationsOfRide(id)) {
    const { driverId } = reservation;
    if (!driverId) continue;
    world.raise({ type: 'reservations-cancelled', driverId, reservations: [reservation] });
  }
}

/** Gives the reservation, and what it earns, to the driver who took the ride. */
function passOn(world: World, rideId: string, { id: unitId, driverId }: Unit): void {
  for (const reservation of world.reservationsOfRide(rideId)) {
    const { driverId: former } = reservation;
    const isOther = former !== driverId;
    world.reservations.update(reservation, {
      driverId,
      unitId,
      refusedBy: null,
      ...(isOther && { driverConfirmedAt: null }),
    });
    if (!isOther || !former) continue;
    world.raise({ type: 'reservation-passed-on', reservation, driverId: former });
  }
}

/**
 * Reminds a passenger who finds another vehicle shortly before a reserved ride. They easily forget
 * to cancel it, and its driver would come for nobody.
 */
function remindOfOthers(world: World, { id, passengerId }: Ride, unit: Unit): void {
  // Some reserve two rides, one after the other.
  const isReserved = world.reservationsOfRide(id).length > 0;
  const soon = world.clock.now() + (isReserved ? ACTIVATE_MS : CONFIRM_MS);
  for (const reservation of world.reservationsOf(passengerId)) {
    const isDue = isOpen(reservation) && reservation.scheduledAt <= soon;
    if (isDue && reservation.driverId !== unit.driverId) {
      raiseNews(world, reservation, STILL_NEEDED);
      releaseLate(world, reservation);
    }
  }
}

/**
 * Tells the other passengers who have reserved the same time with this driver to begin their ride,
 * too. The driver may come early for the first one, and would pass them.
 */
function callCompanions(world: World, { id }: Ride, unit: Unit): void {
  const [reservation] = world.reservationsOfRide(id);
  if (!reservation) return;
  for (const other of world.reservationsOfDriver(unit.driverId)) {
    const isWaiting = mayBegin(world, other) && !other.refusedBy && !other.wasCalled;
    if (!isWaiting || !rideTogether(other, reservation)) continue;
    if (!comesBy(world, unit, other.wishes)) continue;
    world.reservations.update(other, { wasCalled: true });
    callPassenger(world, other, COMES_NOW);
  }
}
