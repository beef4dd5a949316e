import { obstacleForPromised } from '../journeys/obstacle';
import { isBusyAtStop } from '../journeys/stopsNear';
import type { Absence, Obstacle } from '../reservations/absences';
import { afterRefusal, takesOthers } from '../reservations/reservation';
import type { Reservation } from '../reservations/reservation';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import type { Ride } from './ride';
import { endSearch, NOT_FETCHED } from './rides';

const FIRST_CHOICE_MS = 20_000;
/** How long a driver has to answer a request. */
export const OFFER_MS = 75_000;
/**
 * How long before the agreed time other drivers are asked for a reserved ride. If they came sooner,
 * they would stand at the meeting point with people aboard.
 */
const OTHERS_MS = 5 * 60_000;

/**
 * The only unit that may take the ride at the moment, or null if any may. An automatic request is
 * open to the others, too, after a while.
 */
export function aimOf({ clock }: World, ride: Ride): string | null {
  const isOpen = ride.isAutomatic && clock.now() - ride.createdAt >= FIRST_CHOICE_MS;
  return isOpen ? null : ride.aimedUnitId;
}

/** The reservation that the ride belongs to, if its passenger also accepts other drivers. */
const substituteFor = (world: World, { id }: Ride): Reservation | undefined =>
  world.reservationsOfRide(id).find(takesOthers);

/** The reservation that the ride belongs to, if the unit's driver has accepted it. */
export const promiseOf = (world: World, { id }: Ride, { driverId }: Unit) =>
  world.reservationsOfRide(id).find((reservation) => reservation.driverId === driverId);

/** Whether the ride belongs to a reservation of the unit's driver. */
export const isPromisedBy = (world: World, ride: Ride, unit: Unit): boolean =>
  promiseOf(world, ride, unit) !== undefined;

/**
 * From when on any driver may take the ride. A passenger who reserved a ride with any driver waits
 * for the one who accepted it first. One who accepts nobody else waits for that driver alone.
 */
export function othersFrom(world: World, ride: Ride): number {
  const { id, createdAt, expiresAt, agreedAt = 0 } = ride;
  const [reservation] = world.reservationsOfRide(id);
  if (!reservation) return createdAt;
  if (!takesOthers(reservation)) return expiresAt;
  return reservation.preference === 'ANY' ? Math.max(createdAt, agreedAt - OTHERS_MS) : createdAt;
}

/**
 * Whether the driver who accepted the reserved ride may still come before others are asked. They
 * can't come now, but they are at work on the trayecto and pass by again. Nobody knows how long a
 * break lasts, so only passengers who accept nobody else wait for its end.
 */
export function canStillCome(world: World, ride: Ride, why: Obstacle): boolean {
  const passesAgain = ['OTHER_WAY', 'FULL', 'PAST'].includes(why);
  const waitsOn = passesAgain || (why === 'PAUSED' && !substituteFor(world, ride));
  return waitsOn && world.clock.now() < othersFrom(world, ride);
}

/** Why the driver of a reserved ride, who is asked first, hasn't accepted the request yet. */
export function whyUnanswered(world: World, ride: Ride): Exclude<Absence, 'REFUSED'> {
  const unit = world.units.get(ride.aimedUnitId);
  // They may never have got the request, because they couldn't come.
  const obstacle = obstacleForPromised(world, unit, ride);
  if (obstacle) return obstacle;
  return unit && isBusyAtStop(world, unit) ? 'AT_STOP' : 'SILENT';
}

/**
 * Called when the only unit that was asked isn't coming. The search then ends, so that the
 * passenger doesn't wait in vain. If it is a reserved ride whose passenger also accepts other
 * drivers, the search goes on with them.
 */
export function giveUpAim(world: World, ride: Ride, why: Absence = 'REFUSED'): void {
  const reservation = substituteFor(world, ride);
  if (!reservation) {
    world.rides.update(ride, { endReason: NOT_FETCHED });
    return endSearch(world, ride);
  }
  world.rides.update(ride, { aimedUnitId: null });
  return openToOthers(world, reservation, why);
}

/**
 * Lets other drivers take a reserved ride. The driver who had accepted it is told only once,
 * however often the passenger starts again.
 */
function openToOthers(world: World, reservation: Reservation, why: Absence): void {
  const { driverId, warnedDriverId } = reservation;
  const isNews = driverId !== warnedDriverId;
  world.reservations.update(reservation, {
    fallbackOpenedAt: world.clock.now(),
    warnedDriverId: driverId,
  });
  world.raise({ type: 'reservation-opened', reservation, why, driverId: isNews ? driverId : null });
}

/**
 * Handles a driver's refusal. If the ride's reservation is theirs, they may lose it. If only they
 * were asked, `giveUpAim` decides how the search goes on.
 */
export function refuseRide(world: World, ride: Ride, unit: Unit): void {
  for (const reservation of world.reservationsOfRide(ride.id)) {
    if (reservation.driverId === unit.driverId) {
      world.reservations.update(reservation, afterRefusal(reservation));
    }
  }
  if (ride.aimedUnitId !== unit.id) return;
  // The passenger didn't choose this vehicle, so the others are asked at once.
  if (ride.isAutomatic) world.rides.update(ride, { aimedUnitId: null });
  else giveUpAim(world, ride);
}

/**
 * If the driver of a reserved ride hasn't accepted the request in time, others are asked, too,
 * unless the passenger accepts nobody else.
 */
export function awaitChosen(world: World, ride: Ride, leastMs = 0): void {
  const wait = Math.max(leastMs, othersFrom(world, ride) + OFFER_MS - world.clock.now());
  world.clock.after(wait, () => {
    const isWaiting = world.rides.get(ride.id) === ride && ride.status === 'SEARCHING';
    if (!isWaiting || !ride.aimedUnitId || !substituteFor(world, ride)) return;
    giveUpAim(world, ride, whyUnanswered(world, ride));
  });
}
