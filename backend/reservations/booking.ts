import type { ScheduledConfig } from '@/domain/reservations';
import { seriesDates } from '@/domain/schedule';

import type { Account } from '../accounts/account';
import { iso } from '../clock';
import { newId } from '../ids';
import { withoutSurcharge } from '../quotes/price';
import type { Quote } from '../quotes/quote';
import { freeRidesToBook } from '../referrals/referrals';
import { notFound, notNow } from '../refusal';
import type { World } from '../world';
import { isFetched } from './attendance';
import { isOfferedTo } from './commitment';
import { watchReservation } from './hours';
import { isOpen, newReservation } from './reservation';
import type { Reservation } from './reservation';

/** How passengers book reservations, and cancel them. */

const MINUTE_MS = 60_000;
/** How many reservations a passenger may have open: enough for two series. */
const MOST_OPEN = 60;
/**
 * The same, including cancelled ones. These stay in memory until long after their day, and somebody
 * could book and cancel whole series all day.
 */
const MOST_AHEAD = 600;
/**
 * How many favourite drivers are notified of a booking. Otherwise, a passenger who marks every
 * driver as a favourite could notify the whole town, again and again.
 */
const MOST_ASKED = 30;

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
  const isThere = driverId !== passenger.id && !!world.accounts.get(driverId)?.driver;
  if (preference === 'DRIVER' && !isThere) {
    throw notFound('No encontramos a ese conductor.');
  }
  const first = iso(booking.scheduledAt);
  const dates = datesOf(first, frequency, occurrenceCount, weekdays, now);
  const known = world.reservationsOf(passenger.id);
  if (known.filter(isOpen).length + dates.length > MOST_OPEN) {
    throw notNow(`Puedes tener hasta ${MOST_OPEN} viajes programados. Cancela alguno primero.`);
  }
  const ahead = known.filter(({ scheduledAt }) => scheduledAt > now);
  if (ahead.length + dates.length > MOST_AHEAD) {
    throw notNow('Cancelaste muchos viajes programados. Inténtalo nuevamente en unos días.');
  }
  const freeRides = freeRidesToBook(world, passenger);
  const seriesId = dates.length > 1 ? newId('serie') : null;
  const booked = dates.map((date, index) => {
    const reservation = reservations.add(
      newReservation({
        id: newId('reserva'),
        passengerId: passenger.id,
        // The quote's surcharge is only for today, and only the first ride of a series can be
        // today.
        wishes: index === 0 ? quote.wishes : withoutSurcharge(quote.wishes),
        scheduledAt: Date.parse(date),
        createdAt: now,
        quoteId: quote.id,
        seriesId,
        frequency,
        occurrenceNumber: index + 1,
        occurrenceCount: dates.length,
        preference,
        wantedDriverId: preference === 'DRIVER' ? (driverId ?? null) : null,
        fallbackAllowed,
        isFree: index < freeRides,
      }),
    );
    watchReservation(world, reservation);
    return reservation;
  });
  askChosen(world, passenger, booked);
  return booked;
}

/**
 * Notifies the driver whom the passenger has chosen, or each of their favourites, and only once for
 * a whole series.
 */
function askChosen(world: World, passenger: Account, booked: readonly Reservation[]): void {
  const [first] = booked;
  if (!first || first.preference === 'ANY') return;
  const { wantedDriverId } = first;
  const chosen = wantedDriverId ? [wantedDriverId] : passenger.favoriteDrivers.slice(-MOST_ASKED);
  for (const driverId of chosen) {
    const driver = world.accounts.get(driverId);
    // They may already have another ride at the time of the first one.
    const reservation = driver && booked.find((each) => isOfferedTo(world, each, driver));
    if (reservation) world.raise({ type: 'promise-wanted', reservation, driverId });
  }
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
    // The error's message tells the user what is wrong.
    throw notNow((error as Error).message);
  }
}

export function cancelReservation(world: World, reservation: Reservation): void {
  if (reservation.state === 'CANCELLED') return;
  if (!isOpen(reservation)) throw notNow('Esta reserva ya no se puede cancelar.');
  cancelOpen(world, [reservation]);
}

/** Cancels the rides of a series that are still ahead. */
export function cancelSeries(world: World, passenger: Account, seriesId: string): void {
  const series = world.reservationsOf(passenger.id).filter((each) => each.seriesId === seriesId);
  if (series.length === 0) throw notFound('No encontramos esa serie.');
  cancelOpen(
    world,
    series.filter(({ scheduledAt }) => scheduledAt > world.clock.now()),
  );
}

/**
 * Cancels the reservations that are neither activated nor over. Each driver who had accepted any of
 * them is told once.
 */
export function cancelOpen(world: World, reservations: readonly Reservation[]): void {
  const promised = new Map<string, Reservation[]>();
  for (const reservation of reservations.filter(isOpen)) {
    const { driverId } = reservation;
    world.reservations.update(reservation, { state: 'CANCELLED' });
    // A driver who is fetching the passenger anyway would take them for gone.
    if (!driverId || isFetched(world, reservation)) continue;
    promised.set(driverId, [...(promised.get(driverId) ?? []), reservation]);
  }
  for (const [driverId, cancelled] of promised) {
    world.raise({ type: 'reservations-cancelled', driverId, reservations: cancelled });
  }
}
