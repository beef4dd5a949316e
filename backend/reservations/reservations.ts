import type { ScheduledConfig, ScheduledRide } from '@/domain/reservations';
import { seriesDates } from '@/domain/schedule';

import type { Account } from '../accounts/account';
import { iso } from '../clock';
import { newId } from '../ids';
import type { Quote } from '../quotes/quote';
import { notFound, notNow } from '../refusal';
import { createRide } from '../rides/rides';
import { lastSeen } from '../units/lastSeen';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import type { Reservation } from './reservation';

const MINUTE_MS = 60_000;
const CONFIRM_MS = 60 * MINUTE_MS;
const ACTIVATE_MS = 15 * MINUTE_MS;
/** A taken reservation waits so long for its passenger. */
const LATE_MS = 30 * MINUTE_MS;
const ACTIVATING_MS = 2000;
/** Nobody drives two reserved rides at once. */
const APART_MS = 30 * MINUTE_MS;
/** Of one passenger: two series, and no more than they will ride. */
const MOST_OPEN = 60;

export const SCHEDULED_CONFIG: ScheduledConfig = {
  enabled: true,
  balancePayment: true,
  daily: true,
  weekly: true,
  monthly: true,
  fallback: true,
  maxDays: 30,
  maxSeats: 4,
  minMinutes: 5,
  maxOccurrences: 30,
  maxHorizonDays: 180,
};

interface Booking {
  scheduledAt: number;
  preference: Reservation['preference'];
  driverId?: string;
  frequency: Reservation['frequency'];
  occurrenceCount: number;
  weekdays?: number[];
  fallbackAllowed: boolean;
}

export const liveRideFor = (world: World, { rideId }: Reservation) => world.rides.get(rideId);

export function statusOf(world: World, reservation: Reservation): ScheduledRide['status'] {
  const { state, activatedAt } = reservation;
  if (state !== 'ACTIVATED') return state;
  const ride = liveRideFor(world, reservation);
  if (!ride || world.clock.now() - (activatedAt ?? 0) < ACTIVATING_MS) return 'ACTIVATED';
  return ride.status === 'NO_SHOW' ? 'CANCELLED' : ride.status;
}

/** One reservation for each date of the series. No money moves before the ride itself. */
export function book(
  world: World,
  passenger: Account,
  quote: Pick<Quote, 'id' | 'wishes'>,
  booking: Booking,
): Reservation[] {
  const { clock, reservations } = world;
  const { frequency, occurrenceCount, weekdays, preference, driverId, fallbackAllowed } = booking;
  const now = clock.now();
  const { minMinutes, maxDays } = SCHEDULED_CONFIG;
  const wait = booking.scheduledAt - now;
  if (wait < minMinutes * MINUTE_MS || wait > maxDays * 24 * 60 * MINUTE_MS) {
    throw notNow(`Programa entre ${minMinutes} minutos y ${maxDays} días de anticipación.`);
  }
  if (preference === 'DRIVER' && !world.accounts.get(driverId)?.driver) {
    throw notFound('No encontramos a ese conductor.');
  }
  const first = iso(booking.scheduledAt);
  const dates = datesOf(first, frequency, occurrenceCount, weekdays, now);
  if (world.reservationsOf(passenger.id).filter(isOpen).length + dates.length > MOST_OPEN) {
    throw notNow(`Puedes tener hasta ${MOST_OPEN} viajes programados. Cancela alguno primero.`);
  }
  const seriesId = dates.length > 1 ? newId('serie') : null;
  return dates.map((date, index) => {
    const reservation = reservations.add({
      id: newId('reserva'),
      passengerId: passenger.id,
      wishes: quote.wishes,
      scheduledAt: Date.parse(date),
      createdAt: now,
      quoteId: quote.id,
      state: 'PENDING',
      rideId: null,
      activatedAt: null,
      seriesId,
      frequency,
      occurrenceNumber: index + 1,
      occurrenceCount: dates.length,
      preference,
      wantedDriverId: preference === 'DRIVER' ? (driverId ?? null) : null,
      fallbackAllowed,
      fallbackOpenedAt: null,
      driverId: null,
      unitId: null,
      releasedBy: null,
      passengerConfirmedAt: null,
      driverConfirmedAt: null,
    });
    watchReservation(world, reservation);
    return reservation;
  });
}

function datesOf(
  first: string,
  frequency: Reservation['frequency'],
  count: number,
  weekdays: number[] | undefined,
  now: number,
): string[] {
  try {
    return seriesDates(first, frequency, count, SCHEDULED_CONFIG, weekdays, now);
  } catch (error) {
    // The rule tells the user what is wrong.
    throw notNow((error as Error).message);
  }
}

/** Its hours come by themselves, also those that came while the service was away. */
function watchReservation(world: World, reservation: Reservation): void {
  const { scheduledAt } = reservation;
  const tell = (time: number, message: string) => {
    if (time <= world.clock.now()) return;
    whileIn(world, reservation, 'ACCEPTED', time, () => raiseNews(world, reservation, message));
  };
  tell(scheduledAt - CONFIRM_MS, 'Ya puedes confirmar tu viaje.');
  tell(scheduledAt - ACTIVATE_MS, 'Ya puedes activar tu viaje.');
  awaitEnd(world, reservation);
}

/** Also for one that is open anew: its time may have passed while it wasn't. */
function awaitEnd(world: World, reservation: Reservation): void {
  const expire = () => {
    world.reservations.update(reservation, { state: 'EXPIRED' });
    raiseNews(world, reservation, 'Tu reserva venció.');
  };
  const { scheduledAt } = reservation;
  whileIn(world, reservation, 'PENDING', scheduledAt, expire);
  whileIn(world, reservation, 'ACCEPTED', scheduledAt + LATE_MS, expire);
}

/** At that time or at once, if the reservation is in that state then. */
function whileIn(
  { clock, reservations }: World,
  reservation: Reservation,
  state: Reservation['state'],
  time: number,
  task: () => void,
): void {
  clock.after(Math.max(0, time - clock.now()), () => {
    const isThere = reservations.get(reservation.id) === reservation;
    if (isThere && reservation.state === state) task();
  });
}

const raiseNews = (world: World, reservation: Reservation, message: string) =>
  world.raise({ type: 'reservation-news', reservation, message });

/** A search that ran out lets the passenger try once more; one that didn't may have found another driver. */
export function watchReservations(world: World): void {
  world.onEvent((event) => {
    if (event.type === 'ride-matched') passOn(world, event.ride.id, event.unit);
    if (event.type !== 'ride-expired') return;
    for (const reservation of world.reservationsOf(event.ride.passengerId)) {
      if (reservation.rideId !== event.ride.id) continue;
      world.reservations.update(reservation, { state: 'ACCEPTED', rideId: null });
      awaitEnd(world, reservation);
    }
  });
  for (const reservation of world.reservations.all()) {
    if (isOpen(reservation)) watchReservation(world, reservation);
  }
}

/** Whoever takes the ride has the reservation, and what it earns. */
function passOn(world: World, rideId: string, { id: unitId, driverId }: Unit): void {
  for (const reservation of world.reservationsOfRide(rideId)) {
    const isOther = reservation.driverId !== driverId;
    world.reservations.update(reservation, {
      driverId,
      unitId,
      ...(isOther && { driverConfirmedAt: null }),
    });
  }
}

export const isOpen = ({ state }: Reservation) => state === 'PENDING' || state === 'ACCEPTED';

/** Whether this driver is asked at all. */
export function isOfferedTo(world: World, reservation: Reservation, driver: Account): boolean {
  const { state, passengerId, preference, fallbackOpenedAt, wantedDriverId, wishes } = reservation;
  if (state !== 'PENDING' || passengerId === driver.id) return false;
  const hasUnit = world.unitsOfDriver(driver.id).some((unit) => fitsIn(unit, wishes.partySize));
  if (!hasUnit) return false;
  if (preference === 'ANY' || fallbackOpenedAt) return true;
  if (preference === 'DRIVER') return wantedDriverId === driver.id;
  return world.accounts.get(passengerId)?.favoriteDrivers.includes(driver.id) ?? false;
}

const fitsIn = ({ capacity, barred }: Unit, seats: number) => !barred && capacity >= seats;

export function acceptReservation(
  world: World,
  reservation: Reservation,
  driver: Account,
  unit: Unit,
): void {
  if (reservation.driverId === driver.id && reservation.state === 'ACCEPTED') return;
  if (!isOfferedTo(world, reservation, driver)) throw notNow('Esta reserva ya fue tomada.');
  if (!fitsIn(unit, reservation.wishes.partySize)) {
    throw notNow('Tu unidad no tiene puestos suficientes.');
  }
  const isBusy = world
    .openReservations()
    .some(
      (other) =>
        other.driverId === driver.id &&
        Math.abs(other.scheduledAt - reservation.scheduledAt) < APART_MS,
    );
  if (isBusy) throw notNow('Ya tienes otro viaje programado a esa hora.');
  const changes = { state: 'ACCEPTED', driverId: driver.id, unitId: unit.id } as const;
  world.reservations.update(reservation, { ...changes, releasedBy: null });
  raiseNews(world, reservation, `${driver.name} aceptó tu viaje.`);
}

export function releaseReservation(world: World, reservation: Reservation): void {
  if (reservation.state !== 'ACCEPTED') throw notNow('Esta reserva ya no se puede liberar.');
  world.reservations.update(reservation, {
    state: 'PENDING',
    driverId: null,
    unitId: null,
    releasedBy: reservation.driverId,
    passengerConfirmedAt: null,
    driverConfirmedAt: null,
    fallbackOpenedAt: reservation.fallbackAllowed ? world.clock.now() : null,
  });
  raiseNews(world, reservation, 'Tu conductor no podrá llevarte. Buscamos otro.');
  awaitEnd(world, reservation);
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
  const isThere = isAtWork(world, world.units.get(unitId));
  if (!isThere && !fallbackAllowed) throw notNow('Tu conductor todavía no está conectado.');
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

const isAtWork = (world: World, unit: Unit | undefined) =>
  unit !== undefined &&
  (world.vehicles.has(unit.id) ||
    (unit.workday?.paused === false && lastSeen(world, unit)?.isLost === false));

export function cancelReservation(world: World, reservation: Reservation): void {
  if (reservation.state === 'CANCELLED') return;
  if (!isOpen(reservation)) throw notNow('Esta reserva ya no se puede cancelar.');
  world.reservations.update(reservation, { state: 'CANCELLED' });
}

/** What still lies ahead of a series. */
export function cancelSeries(world: World, passenger: Account, seriesId: string): void {
  const series = world.reservationsOf(passenger.id).filter((each) => each.seriesId === seriesId);
  if (series.length === 0) throw notFound('No encontramos esa serie.');
  for (const reservation of series) {
    const isAhead = reservation.scheduledAt > world.clock.now();
    if (isOpen(reservation) && isAhead) cancelReservation(world, reservation);
  }
}
