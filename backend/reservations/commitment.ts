import { DAY_MS } from '@/domain/venezuelaTime';

import type { Account } from '../accounts/account';
import { notNow } from '../refusal';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { CONFIRM_MS, isOver, liveRideFor, recent } from './attendance';
import { awaitEnd, raiseNews, releaseText, takeReminder, withWalk } from './hours';
import { apart, isForAll, NEW_PROMISE, rideTogether } from './reservation';
import type { Reservation } from './reservation';

/** Which drivers are offered a reservation, and how they accept and release it. */

/** A driver's reserved rides are at least this far apart, unless the passengers ride together. */
const APART_MS = 30 * 60_000;
/**
 * How many reservations a driver is offered at most. In a large town, there are more than anybody
 * would read.
 */
const MOST_OFFERED = 60;
/**
 * How many reservations a driver may release within a day before passengers' addresses are hidden
 * from them.
 */
const MOST_RELEASED = 3;

/** Whether the reservation is still open, and its passenger accepts this driver. */
function isMeantFor(world: World, reservation: Reservation, driver: Account): boolean {
  const { state, passengerId, preference, wantedDriverId } = reservation;
  if (state !== 'PENDING' || passengerId === driver.id) return false;
  if (isForAll(reservation)) return true;
  if (preference === 'DRIVER') return wantedDriverId === driver.id;
  return world.accounts.get(passengerId)?.favoriteDrivers.includes(driver.id) ?? false;
}

/** Whether the reservation is offered to this driver, who could accept it with one of their units. */
export const isOfferedTo = (world: World, reservation: Reservation, driver: Account): boolean =>
  offersTo(world, driver)(reservation);

/**
 * Like `isOfferedTo`, for all reservations of the town. Reads the driver's own ones only once, since
 * there are many of both.
 */
function offersTo(world: World, driver: Account): (reservation: Reservation) => boolean {
  const units = world.unitsOfDriver(driver.id);
  const own = acceptedBy(world, driver.id);
  return (reservation) =>
    isMeantFor(world, reservation, driver) &&
    units.some((unit) => refusalFor(reservation, unit, own) === null);
}

/** The driver's reservations that are ahead or under way. */
const acceptedBy = (world: World, driverId: string): Reservation[] =>
  world.reservationsOfDriver(driverId).filter((each) => !isOver(world, each));

/**
 * Why the unit's driver can't accept the reservation, considering their `own` ones. Null if they
 * can.
 */
function refusalFor(
  reservation: Reservation,
  unit: Unit,
  own: readonly Reservation[],
): string | null {
  const near = own.filter((other) => apart(other, reservation) < APART_MS);
  if (!near.every((other) => rideTogether(other, reservation))) {
    return 'Ya tienes otro viaje programado a esa hora.';
  }
  // Nobody drives two units at once.
  if (near.some(({ unitId }) => unitId !== unit.id)) {
    return 'Ya tienes otro viaje a esa hora con otra unidad. Elige esa unidad.';
  }
  const seats = [reservation, ...near].reduce((sum, { wishes }) => sum + wishes.partySize, 0);
  const fits = !unit.barred && unit.capacity >= seats;
  return fits ? null : 'Tu unidad no tiene puestos suficientes.';
}

/** The driver's other reserved passengers who ride together with this one. */
export const companionsOf = (world: World, reservation: Reservation, driverId: string) =>
  acceptedBy(world, driverId).filter(
    (other) => other !== reservation && rideTogether(other, reservation),
  );

/** Whether the driver still has to pick up one of those passengers. */
export const awaitsAnother = (world: World, reservation: Reservation, driverId: string): boolean =>
  companionsOf(world, reservation, driverId).some((other) => !liveRideFor(world, other)?.boardedAt);

/** The reservations that a driver has accepted, and the next ones that they could accept. */
export const agendaOf = (world: World, driver: Account): Reservation[] => [
  ...recent(world, world.reservationsOfDriver(driver.id)),
  ...nextOfAll(world.openReservations().filter(offersTo(world, driver))),
];

/**
 * The earliest reservations, but each passenger's first one comes before anybody's second.
 * Otherwise, a passenger who books a ride for every minute would hide those of the whole town.
 * Reservations that are offered to only a few drivers go first, since nobody else can take them.
 */
function nextOfAll(offered: readonly Reservation[]): Reservation[] {
  const byTime = (a: Reservation, b: Reservation) => a.scheduledAt - b.scheduledAt;
  const counts = new Map<string, number>();
  const byChoice = (a: Reservation, b: Reservation) => Number(isForAll(a)) - Number(isForAll(b));
  const sorted = offered.toSorted((a, b) => byChoice(a, b) || byTime(a, b));
  const inTurns = sorted.map((reservation) => {
    const turn = counts.get(reservation.passengerId) ?? 0;
    counts.set(reservation.passengerId, turn + 1);
    return { reservation, turn };
  });
  return inTurns
    .sort((a, b) => a.turn - b.turn)
    .slice(0, MOST_OFFERED)
    .map(({ reservation }) => reservation)
    .sort(byTime);
}

export function acceptReservation(
  world: World,
  reservation: Reservation,
  driver: Account,
  unit: Unit,
): void {
  if (reservation.driverId === driver.id && reservation.state === 'ACCEPTED') return;
  if (!isMeantFor(world, reservation, driver)) throw notNow('Esta reserva ya fue tomada.');
  const refusal = refusalFor(reservation, unit, acceptedBy(world, driver.id));
  if (refusal) throw notNow(refusal);
  const changes = { state: 'ACCEPTED', driverId: driver.id, unitId: unit.id } as const;
  world.reservations.update(reservation, { ...changes, ...NEW_PROMISE });
  const news = `${driver.name} aceptó tu viaje.`;
  const message = takeReminder(world, reservation, news) || withWalk(world, reservation, news);
  raiseNews(world, reservation, message);
}

/**
 * Whether a driver sees a passenger's exact places, such as a home, instead of the nearest public
 * ones. They need them only until the ride is over. Somebody could accept and release one ride after
 * another to collect addresses. Drivers who do that see them only when it is time to confirm.
 */
export const seesAddresses = (world: World, driver: Account, ride: Reservation) =>
  !isOver(world, ride) &&
  (world.counts.endOf(`release ${driver.id}`, MOST_RELEASED) === 0 ||
    world.clock.now() >= ride.scheduledAt - CONFIRM_MS);

export function releaseReservation(world: World, reservation: Reservation): void {
  if (reservation.state !== 'ACCEPTED') throw notNow('Esta reserva ya no se puede liberar.');
  world.counts.add(`release ${reservation.driverId}`, DAY_MS);
  world.reservations.update(reservation, {
    state: 'PENDING',
    driverId: null,
    unitId: null,
    releasedBy: reservation.driverId,
    passengerConfirmedAt: null,
    driverConfirmedAt: null,
    reminder: null,
    fallbackOpenedAt: reservation.fallbackAllowed ? world.clock.now() : null,
  });
  // After its time, the reservation expires at once, and no other driver is asked.
  if (world.clock.now() < reservation.scheduledAt) {
    raiseNews(world, reservation, releaseText(world, reservation));
  }
  awaitEnd(world, reservation);
}

/**
 * Called when a driver deletes their account. Tells the passengers who had chosen this driver and
 * were waiting for an answer, and asks other drivers if the passenger allows it. Passengers who
 * have already been told so aren't told again.
 */
export function replaceChosen(world: World, chosenId: string): void {
  const toldSeries = new Set<string | null>();
  for (const reservation of world.openReservations()) {
    const { wantedDriverId, releasedBy, fallbackAllowed, fallbackOpenedAt, seriesId } = reservation;
    if (wantedDriverId !== chosenId || releasedBy === chosenId || fallbackOpenedAt) continue;
    world.reservations.update(reservation, {
      releasedBy: chosenId,
      fallbackOpenedAt: fallbackAllowed ? world.clock.now() : null,
    });
    // A series may have thirty rides, and a phone doesn't show that many notifications.
    if (seriesId && toldSeries.has(seriesId)) continue;
    toldSeries.add(seriesId);
    const others = seriesId ? ' Lo mismo vale para el resto de la serie.' : '';
    raiseNews(world, reservation, releaseText(world, reservation) + others);
  }
}
