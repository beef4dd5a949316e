import type { DriverReservation, PassengerReservation, ScheduledRide } from '@/domain/reservations';

import type { Account } from '../accounts/account';
import { iso, isoOrNull } from '../clock';
import { standingOf } from '../drivers/standing';
import { dropoffLabel } from '../journeys/stops';
import { percentOf, usd } from '../ledger/money';
import { hasFreeRide } from '../referrals/referrals';
import { detourTo } from '../rides/detour';
import { publicPlaces } from '../rides/publicPlaces';
import { directionOfRide, dropoffPoint, paidCents, totalCents } from '../rides/ride';
import { placeOnLine } from '../town/onLine';
import { wholeMinutes } from '../town/roads';
import { townPace } from '../town/townLife';
import type { World } from '../world';
import { canActivate, canConfirm, liveRideFor, statusOf } from './attendance';
import { seesAddresses } from './commitment';
import { walkText } from './hours';
import { isOpen } from './reservation';
import type { Reservation } from './reservation';

/** The statuses in which a driver is still being looked for. */
const SOUGHT = new Set<ScheduledRide['status']>(['PENDING', 'ACTIVATED', 'SEARCHING']);

function common(
  world: World,
  reservation: Reservation,
  side: 'passenger' | 'driver',
): ScheduledRide {
  const { wishes } = reservation;
  const unit = world.units.get(reservation.unitId);
  const status = statusOf(world, reservation);
  return {
    id: reservation.id,
    status,
    scheduledAt: iso(reservation.scheduledAt),
    partySize: wishes.partySize,
    originLabel: wishes.origin.label,
    destinationLabel: wishes.destination.label,
    fare: { totalUsd: usd(totalCents(wishes)) },
    seriesId: reservation.seriesId,
    frequency: reservation.frequency,
    occurrenceNumber: reservation.occurrenceNumber,
    occurrenceCount: reservation.occurrenceCount,
    fallbackOpenedAt: SOUGHT.has(status) ? isoOrNull(reservation.fallbackOpenedAt) : null,
    pickupMode: wishes.pickupMode,
    paymentMethod: 'KELTO_BALANCE',
    autoActivate: false,
    passengerConfirmedAt: isoOrNull(reservation.passengerConfirmedAt),
    driverConfirmedAt: isoOrNull(reservation.driverConfirmedAt),
    canConfirm: canConfirm(world, reservation, side),
    ...(unit && { unit: { plate: unit.plate } }),
  };
}

/**
 * Shows no driver after a refusal, until one takes the ride. The passenger may still begin it
 * again.
 */
const withoutRefuser = (reservation: Reservation): Reservation =>
  reservation.state === 'ACCEPTED' && reservation.refusedBy
    ? { ...reservation, state: 'PENDING', driverId: null, unitId: null, driverConfirmedAt: null }
    : reservation;

export function passengerReservation(world: World, reservation: Reservation): PassengerReservation {
  const { wishes, passengerId, isFree } = reservation;
  const { origin, destination } = wishes;
  const isReady = canActivate(world, reservation);
  const ride = liveRideFor(world, reservation);
  // Whether Kelto pays. A ride that wasn't booked as free only becomes so when it can begin, since
  // the passenger may still use the free ride for another one.
  const isGift = ride
    ? ride.isFree
    : (isFree || isReady) && hasFreeRide(world, passengerId, isFree);
  const shown = withoutRefuser(reservation);
  const driver = world.accounts.get(shown.driverId);
  return {
    ...common(world, shown, 'passenger'),
    ...(isGift && { fare: { totalUsd: 0 } }),
    quoteId: reservation.quoteId,
    arrivalMode: wishes.arrivalMode,
    canActivate: isReady,
    walk: isOpen(reservation) ? walkText(world, reservation) : '',
    ...(isReady && isGift && { freeRide: true }),
    ...(driver && { driver: { name: driver.name } }),
    route: {
      originLat: origin.lat,
      originLng: origin.lng,
      destinationLat: destination.lat ?? origin.lat,
      destinationLng: destination.lng ?? origin.lng,
    },
  };
}

/**
 * Drivers see where the vehicle stops. Exact places, such as a passenger's home, are shown only to
 * the driver who has accepted to come there.
 */
export function driverReservation(
  world: World,
  reservation: Reservation,
  driver: Account,
): DriverReservation {
  const isMine = reservation.driverId === driver.id;
  const { wishes } = reservation;
  const seesPlaces = isMine && seesAddresses(world, driver, reservation);
  const { pickup, dropoff } = publicPlaces(wishes);
  return {
    ...common(world, reservation, 'driver'),
    originLabel: seesPlaces ? wishes.meetingPoint.label : pickup.label,
    destinationLabel: seesPlaces ? dropoffLabel(wishes) : dropoff.label,
    mine: isMine,
    city: 'Maturín',
    trayecto: lineOf(reservation),
    durationMinutes: minutesOf(world, reservation),
    ...(isMine && { finance: financeOf(world, reservation, driver) }),
  };
}

export function lineOf({ wishes }: Reservation): string {
  const way = directionOfRide(wishes);
  return way ? `${way.from} → ${way.toward}` : '';
}

function minutesOf({ life }: World, { wishes }: Reservation): number {
  const { line = [], lengthMeters } = directionOfRide(wishes) ?? {};
  const from = placeOnLine(line, wishes.meetingPoint).alongMeters;
  const end = dropoffPoint(wishes);
  const to = end ? placeOnLine(line, end).alongMeters : lengthMeters;
  const onLine = ((to ?? from) - from) / townPace(life);
  // From the pickup to the line and from the line to the drop-off, which is half of each detour.
  const detours = [wishes.meetingPoint, ...(end ? [end] : [])].map((place) =>
    detourTo(life, line, place),
  );
  const offLine = detours.reduce((sum, { seconds }) => sum + seconds / 2, 0);
  return Math.max(1, wholeMinutes(onLine + offLine));
}

function financeOf(
  world: World,
  reservation: Reservation,
  driver: Account,
): DriverReservation['finance'] {
  const status = statusOf(world, reservation);
  if (status === 'CANCELLED' || status === 'EXPIRED') return { state: 'NONE' };
  const ride = liveRideFor(world, reservation);
  // The trip may have changed on the way, and its fare with it.
  const cents = ride ? paidCents(ride) : totalCents(reservation.wishes);
  const percent = ride?.commissionPercent ?? standingOf(world, driver.id).level.percent;
  const net = cents - percentOf(cents, percent);
  if (status !== 'COMPLETED') return { state: 'PROJECTED', projectedNetUsdCents: net };
  if (ride?.paymentStatus !== 'PAID') return { state: 'REVIEW' };
  return { state: 'SETTLED', netUsdCents: net, collectionChannel: 'PLATFORM' };
}
