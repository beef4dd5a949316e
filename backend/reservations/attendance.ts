import type { ScheduledRide } from '@/domain/reservations';
import { isClosedSchedule } from '@/domain/schedule';

import { notNow } from '../refusal';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import type { Reservation } from './reservation';

/** The status of a reservation, and who can confirm or begin it when its time comes. */

const MINUTE_MS = 60_000;
export const CONFIRM_MS = 60 * MINUTE_MS;
export const ACTIVATE_MS = 15 * MINUTE_MS;
/** How long after the agreed time the search still waits for a driver who isn't there yet. */
export const LONGEST_WAIT_MS = 10 * MINUTE_MS;
const ACTIVATING_MS = 2000;
/** How many past reservations each side sees. */
const MOST_PAST = 60;

export const liveRideFor = (world: World, { rideId }: Reservation) => world.rides.get(rideId);

export function statusOf(world: World, reservation: Reservation): ScheduledRide['status'] {
  const { state, activatedAt } = reservation;
  if (state !== 'ACTIVATED') return state;
  const ride = liveRideFor(world, reservation);
  if (!ride || world.clock.now() - (activatedAt ?? 0) < ACTIVATING_MS) return 'ACTIVATED';
  return ride.status === 'NO_SHOW' ? 'CANCELLED' : ride.status;
}

export const isOver = (world: World, reservation: Reservation): boolean =>
  isClosedSchedule({ status: statusOf(world, reservation) });

/** All reservations that are ahead or under way, and the latest ones that are over. */
export function recent(world: World, reservations: readonly Reservation[]): Reservation[] {
  const past = reservations
    .filter((each) => isOver(world, each))
    .sort((a, b) => b.scheduledAt - a.scheduledAt);
  const old = new Set(past.slice(MOST_PAST));
  return reservations.filter((each) => !old.has(each));
}

type Side = 'passenger' | 'driver';
const confirmedBy = (reservation: Reservation, side: Side) =>
  side === 'driver' ? reservation.driverConfirmedAt : reservation.passengerConfirmedAt;

export const canConfirm = ({ clock }: World, reservation: Reservation, side: Side): boolean =>
  reservation.state === 'ACCEPTED' &&
  !confirmedBy(reservation, side) &&
  clock.now() >= reservation.scheduledAt - CONFIRM_MS;

export function confirmReservation(world: World, reservation: Reservation, side: Side): void {
  // A driver who has refused the ride, but now confirms it, is coming after all.
  if (side === 'driver' && reservation.refusedBy) {
    world.reservations.update(reservation, { refusedBy: null });
  }
  if (confirmedBy(reservation, side)) return;
  if (!canConfirm(world, reservation, side)) {
    throw notNow('Podrás confirmar una hora antes del viaje.');
  }
  const now = world.clock.now();
  const change = side === 'driver' ? { driverConfirmedAt: now } : { passengerConfirmedAt: now };
  world.reservations.update(reservation, change);
}

export const canActivate = ({ clock }: World, { state, scheduledAt }: Reservation): boolean =>
  state === 'ACCEPTED' && clock.now() >= scheduledAt - ACTIVATE_MS;

/**
 * The unit that should come: the one that the driver is at work with or, if there is none, the one
 * with which they accepted the reservation.
 */
export const unitFor = (world: World, { driverId, unitId }: Reservation): Unit | undefined =>
  world.unitsOfDriver(driverId ?? '').find(({ workday }) => workday) ?? world.units.get(unitId);

/**
 * Whether the passenger has requested this ride from their home instead, and has got it from the
 * driver of their reservation. A ride that ended earlier was another trip.
 */
export function ridesAnyway(world: World, reservation: Reservation): boolean {
  const { passengerId, driverId, wishes, scheduledAt } = reservation;
  const since = scheduledAt - ACTIVATE_MS;
  if (driverId === null || world.clock.now() < since) return false;
  return world
    .ridesOfPassenger(passengerId)
    .some(
      ({ unitId, routeId, direction, boardedAt, endedAt }) =>
        world.units.get(unitId)?.driverId === driverId &&
        routeId === wishes.routeId &&
        direction === wishes.direction &&
        (endedAt === null || (boardedAt !== null && endedAt >= since)),
    );
}
