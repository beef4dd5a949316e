import { pointAlong } from '@/domain/geometry';

import type { Account } from '../accounts/account';
import { placeAt } from '../maps/places';
import { unlessRefused } from '../refusal';
import { activateReservation } from '../reservations/activation';
import { canActivate, canConfirm, confirmReservation } from '../reservations/attendance';
import { book } from '../reservations/booking';
import { acceptReservation, isOfferedTo } from '../reservations/commitment';
import { isOpen } from '../reservations/reservation';
import type { Reservation } from '../reservations/reservation';
import { plainRide } from '../rides/plainRide';
import { DIRECTIONS } from '../town/trayectos';
import type { World } from '../world';
import { inTurn } from './drivers';
import { freePassenger } from './passengers';
import type { Vehicle } from './vehicle';
import type { Waits } from './waits';

/** Reservations in the simulated town: its drivers accept them, and its passengers make some. */

const HOUR_MS = 60 * 60_000;
const TAKE_SECONDS = 20;
/** A reservation that a real driver could take is left to real drivers for this long. */
const REAL_DRIVER_SECONDS = 180;
const SIGNED_IN_MS = 15 * 60_000;
const ALWAYS_OPEN = 3;
const HOURS_AHEAD = [3, 9, 26, 44, 5];
const QUARTER_MS = 15 * 60_000;
const LEAVE_HOME_MS = 10 * 60_000;

export function keepAgenda(world: World, waits: Waits): void {
  const open = world.openReservations();
  const realDrivers = world.life.drivers ? driversAtHand(world) : [];
  const isOurs = ({ passengerId }: Reservation) => world.accounts.get(passengerId)?.isSimulated;
  for (const reservation of open) {
    if (isOurs(reservation)) unlessRefused(() => keepPromise(world, reservation));
    else if (world.life.drivers) unlessRefused(() => take(world, waits, reservation, realDrivers));
  }
  const waiting = open.filter((each) => each.state === 'PENDING' && isOurs(each));
  if (world.life.passengers && waiting.length < ALWAYS_OPEN) unlessRefused(() => reserve(world));
}

function keepPromise(world: World, reservation: Reservation): void {
  if (canConfirm(world, reservation, 'passenger')) {
    confirmReservation(world, reservation, 'passenger');
  }
  const isTime = world.clock.now() >= reservation.scheduledAt - LEAVE_HOME_MS;
  if (isTime && canActivate(world, reservation)) activateReservation(world, reservation);
}

function take(
  world: World,
  waits: Waits,
  reservation: Reservation,
  realDrivers: readonly Account[],
): void {
  const { id, state, fallbackOpenedAt, unitId } = reservation;
  const isOurs = world.vehicles.has(unitId ?? '');
  if (isOurs && canConfirm(world, reservation, 'driver')) {
    confirmReservation(world, reservation, 'driver');
  }
  const couldBeReal = realDrivers.some((driver) => isOfferedTo(world, reservation, driver));
  const seconds = couldBeReal ? REAL_DRIVER_SECONDS : TAKE_SECONDS;
  const wish = `${id} ${fallbackOpenedAt}`;
  if (!waits.isOver(wish, state === 'PENDING', seconds)) return;
  const vehicle = [...world.vehicles.values()].find((each) => suits(world, each, reservation));
  const driver = vehicle && world.accounts.get(vehicle.unit.driverId);
  if (driver) acceptReservation(world, reservation, driver, vehicle.unit);
  // No simulated driver is free. Wait again, since asking all of them every second would take too
  // long.
  else waits.isOver(wish, false, seconds);
}

const driversAtHand = ({ accounts, clock, presence }: World): Account[] =>
  accounts
    .all()
    .filter(
      ({ id, driver, isSimulated }) =>
        driver !== null && !isSimulated && clock.now() - (presence.heardAt(id) ?? 0) < SIGNED_IN_MS,
    );

function suits(world: World, { unit }: Vehicle, reservation: Reservation): boolean {
  const { routeId, comfort, partySize } = reservation.wishes;
  const driver = world.accounts.get(unit.driverId);
  if (unit.routeId !== routeId || unit.capacity < partySize) return false;
  if (comfort !== 'ANY' && (comfort === 'AIR') !== unit.hasAirConditioning) return false;
  const isPromised = world
    .reservationsOfDriver(unit.driverId)
    .some(
      (other) => isOpen(other) && Math.abs(other.scheduledAt - reservation.scheduledAt) < HOUR_MS,
    );
  return !isPromised && !!driver && isOfferedTo(world, reservation, driver);
}

/** Reserves a ride for a simulated passenger. */
function reserve(world: World): void {
  const number = world.reservations.size;
  const direction = inTurn(DIRECTIONS, number);
  const passenger = freePassenger(world);
  const [origin, destination] = [0.25, 0.8].map((share) =>
    placeAt(pointAlong(direction.line, share * direction.lengthMeters)),
  );
  if (!origin || !destination) return;
  const ahead = world.clock.now() + inTurn(HOURS_AHEAD, number) * HOUR_MS;
  const scheduledAt = Math.ceil(ahead / QUARTER_MS) * QUARTER_MS;
  const quote = {
    id: `pueblo-${passenger.id}-${world.clock.now()}`,
    wishes: plainRide(direction, origin, destination, {
      partySize: 1 + (number % 2),
      exchangeRate: world.exchangeRate,
    }),
  };
  book(world, passenger, quote, {
    scheduledAt,
    preference: 'ANY',
    frequency: 'ONCE',
    occurrenceCount: 1,
    fallbackAllowed: true,
  });
}
