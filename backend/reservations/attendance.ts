import { distanceMeters } from '@/domain/geometry';
import type { ScheduledRide } from '@/domain/reservations';
import { isClosedSchedule } from '@/domain/schedule';

import { obstacleForPromised, passesLater } from '../journeys/obstacle';
import { notNow } from '../refusal';
import { dropoffPoint } from '../rides/ride';
import type { Ride } from '../rides/ride';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import type { Obstacle } from './absences';
import { takesOthers } from './reservation';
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
 * Why the passenger can't begin the ride now, because they accept only this driver. Null if they
 * can: the search waits for a driver who comes later, but not for long after the agreed time.
 */
export function obstacleToBegin(world: World, reservation: Reservation): Obstacle | null {
  if (takesOthers(reservation)) return null;
  const { wishes, refusedBy, scheduledAt } = reservation;
  const unit = unitFor(world, reservation);
  const obstacle = obstacleForPromised(world, unit, wishes);
  const mayWait = !refusedBy && world.clock.now() < scheduledAt + LONGEST_WAIT_MS;
  return obstacle && mayWait && passesLater(world, unit, wishes, obstacle) ? null : obstacle;
}

/**
 * Whether another ride keeps the passenger from beginning this one. They can end a trial ride at any
 * time.
 */
export const isRiding = (world: World, { passengerId }: Reservation): boolean =>
  world.liveRidesOfPassenger(passengerId).length > 0;

/** Whether the passenger can begin the ride now, and still needs it. */
export const mayBegin = (world: World, reservation: Reservation): boolean =>
  canActivate(world, reservation) &&
  !isRiding(world, reservation) &&
  !rideInstead(world, reservation) &&
  !obstacleToBegin(world, reservation);

/**
 * The ride that the passenger has requested from their home instead of this one, once it has a
 * vehicle. A ride that ended earlier was another trip. So is one that they have reserved, too, and
 * any that came before they began this one.
 */
export function rideInstead(world: World, reservation: Reservation): Ride | undefined {
  const since = reservation.scheduledAt - ACTIVATE_MS;
  if (world.clock.now() < since) return undefined;
  return world
    .ridesOfPassenger(reservation.passengerId)
    .find(
      (ride) =>
        ride.unitId !== null &&
        ride.createdAt > (reservation.activatedAt ?? 0) &&
        (ride.endedAt === null || (ride.boardedAt !== null && ride.endedAt >= since)) &&
        world.reservationsOfRide(ride.id).length === 0 &&
        leadsToSamePlace(ride, reservation),
    );
}

/**
 * Whether the ride takes the passenger to where the reserved one would, on any trayecto, and not
 * just to its meeting point.
 */
function leadsToSamePlace(ride: Ride, { wishes }: Reservation): boolean {
  const [end, goal] = [dropoffPoint(ride), dropoffPoint(wishes)];
  if (end && goal) return distanceMeters(end, goal) < distanceMeters(end, wishes.meetingPoint);
  return ride.routeId === wishes.routeId && ride.direction === wishes.direction;
}

/**
 * Whether the reservation's driver is on the way to the passenger anyway, for a ride requested from
 * the home. They would take the passenger for gone if told that nobody needs the reservation.
 */
export function isFetched(world: World, reservation: Reservation): boolean {
  const { passengerId, driverId, scheduledAt } = reservation;
  if (world.clock.now() < scheduledAt - ACTIVATE_MS) return false;
  return world
    .liveRidesOfPassenger(passengerId)
    .some(
      ({ unitId, boardedAt }) =>
        boardedAt === null && world.units.get(unitId)?.driverId === driverId,
    );
}
