import type { ScheduledRide } from '@/domain/reservations';
import { isClosedSchedule } from '@/domain/schedule';

import { journeyOf } from '../journeys/journeys';
import { hasRoom } from '../journeys/seats';
import { notNow } from '../refusal';
import { createRide } from '../rides/rides';
import { lastSeen } from '../units/lastSeen';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import type { Reservation } from './reservation';

/** When the hour comes: both sides confirm, and the passenger begins the live ride. */

const MINUTE_MS = 60_000;
export const CONFIRM_MS = 60 * MINUTE_MS;
export const ACTIVATE_MS = 15 * MINUTE_MS;
const ACTIVATING_MS = 2000;
/** Of those that are over, for each side. */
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

/** All that lie ahead or are under way, and the last ones that are over. */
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

/** The live ride, for the driver who took the reservation. */
export function activateReservation(world: World, reservation: Reservation): void {
  if (reservation.state === 'ACTIVATED') return;
  if (!canActivate(world, reservation)) {
    throw notNow('Podrás activar el viaje 15 minutos antes de la hora.');
  }
  const { wishes, passengerId, quoteId, unitId, fallbackAllowed } = reservation;
  const unit = world.units.get(unitId);
  const isAtWork = unit !== undefined && comesToLine(world, unit, wishes.routeId);
  const isThere = isAtWork && hasSeats(world, unit, wishes);
  if (!isThere && !fallbackAllowed) {
    throw notNow(
      isAtWork
        ? 'Tu conductor no tiene puestos libres ahora. Inténtalo en unos minutos.'
        : 'Tu conductor todavía no está conectado.',
    );
  }
  const ride = createRide(world, passengerId, {
    ...wishes,
    paymentMethod: 'KELTO_BALANCE',
    aimedUnitId: isThere ? unitId : null,
    quoteId: `${quoteId}-${reservation.occurrenceNumber}`,
  });
  const activatedAt = world.clock.now();
  world.reservations.update(reservation, {
    state: 'ACTIVATED',
    rideId: ride.id,
    activatedAt,
    ...(!isThere && { fallbackOpenedAt: activatedAt }),
  });
}

/** The town's own drivers come from anywhere; others must be at work on that trayecto. */
const comesToLine = (world: World, unit: Unit, routeId: string) =>
  world.vehicles.has(unit.id) ||
  (unit.workday?.paused === false &&
    unit.routeId === routeId &&
    lastSeen(world, unit)?.isLost === false);

function hasSeats(world: World, unit: Unit, wishes: Reservation['wishes']): boolean {
  const journey = journeyOf(world, unit);
  return !journey || hasRoom(world, journey, wishes);
}
