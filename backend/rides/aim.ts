import type { Absence } from '../reservations/absences';
import type { Reservation } from '../reservations/reservation';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import type { Ride } from './ride';
import { endSearch, NOT_FETCHED } from './rides';

const FIRST_CHOICE_MS = 20_000;
/** How long a driver may think about a request. */
export const OFFER_MS = 75_000;

/** The unit that alone is asked now. The automatic request turns to the others after a while. */
export function aimOf({ clock }: World, ride: Ride): string | null {
  const isOpen = ride.isAutomatic && clock.now() - ride.createdAt >= FIRST_CHOICE_MS;
  return isOpen ? null : ride.aimedUnitId;
}

/** The reservation from which this ride comes, if its passenger takes other drivers, too. */
const substituteFor = (world: World, { id }: Ride): Reservation | undefined =>
  world.reservationsOfRide(id).find(({ fallbackAllowed }) => fallbackAllowed);

/**
 * Whether the unit's driver took the reservation from which this ride comes. If they have refused its passenger,
 * they are asked like anybody else, unless the passenger takes no other driver.
 */
export const isPromisedBy = (world: World, { id }: Ride, { driverId }: Unit): boolean =>
  world
    .reservationsOfRide(id)
    .some(
      (reservation) =>
        reservation.driverId === driverId &&
        !(reservation.fallbackAllowed && reservation.refusedBy === driverId),
    );

/**
 * The one unit that was asked doesn't want to come, or can't any more: nobody waits for it in vain. A
 * reserved ride whose passenger takes other drivers, too, goes on searching.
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
 * Lets other drivers take a reserved ride. The one who had promised it hears of that once, however often the
 * passenger begins anew.
 */
export function openToOthers(world: World, reservation: Reservation, why: Absence): void {
  const { driverId, refusedBy, warnedDriverId } = reservation;
  const isNews = driverId !== refusedBy && driverId !== warnedDriverId;
  world.reservations.update(reservation, {
    fallbackOpenedAt: world.clock.now(),
    warnedDriverId: driverId,
  });
  world.raise({ type: 'reservation-opened', reservation, why, driverId: isNews ? driverId : null });
}

/** A driver's no to the ride that they had promised: they aren't asked for it again. */
export function refuseRide(world: World, ride: Ride, unit: Unit): void {
  for (const reservation of world.reservationsOfRide(ride.id)) {
    if (reservation.driverId === unit.driverId) {
      world.reservations.update(reservation, { refusedBy: unit.driverId });
    }
  }
  if (ride.aimedUnitId === unit.id && !ride.isAutomatic) giveUpAim(world, ride);
}

/** The chosen driver is asked alone while an offer lasts, then everybody with them. */
export function awaitChosen(world: World, ride: Ride): void {
  const wait = Math.max(0, ride.createdAt + OFFER_MS - world.clock.now());
  world.clock.after(wait, () => {
    const isWaiting = world.rides.get(ride.id) === ride && ride.status === 'SEARCHING';
    if (isWaiting && ride.aimedUnitId && substituteFor(world, ride)) {
      giveUpAim(world, ride, 'SILENT');
    }
  });
}
