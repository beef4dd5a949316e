import type { ActivityEntry } from '@/domain/money';

import { iso } from '../clock';
import { demoRunOf } from '../demo/demoRuns';
import { usd, ves } from '../ledger/money';
import { rechargesOf } from '../orders/recharges';
import { dueSurcharge, ownCents } from '../rides/ride';
import type { Ride } from '../rides/ride';
import { ticketRecord } from '../support/ticketRecord';
import { ticketsOf } from '../support/tickets';
import { isRefund, refundOf, tripTitle } from '../wallet/walletRecord';
import type { World } from '../world';
import { ownVes, tripKm, tripMinutes } from './tripFigures';

const TITLES: Partial<Record<Ride['status'], string>> = {
  CANCELLED: 'Viaje cancelado',
  EXPIRED: 'Solicitud sin conductor',
  NO_SHOW: 'Viaje no abordado',
};

/** Whether a ride's fare is held or was charged; missing while the passenger hasn't paid. */
const DIRECTIONS: Partial<Record<Ride['paymentStatus'], ActivityEntry['direction']>> = {
  HELD: 'HOLD',
  PAID: 'DEBIT',
  REFUNDED: 'DEBIT',
};

/** Somebody can request and cancel rides all day, and nobody reads that many. */
const MOST_WITHOUT_TRIP = 200;

/**
 * Everything that happened to a passenger since a time, newest first. Of the rides that came to
 * nothing, it only has the newest ones. The others are left out together with their refunds, so the
 * amounts still add up.
 */
export function historyOf(world: World, accountId: string, since: number): ActivityEntry[] {
  const trials = [
    ...world.pastDemoRidesOf(accountId),
    ...(demoRunOf(world, accountId)?.town.liveRidesOfPassenger(accountId) ?? []),
  ];
  const rides = [...world.ridesOfPassenger(accountId), ...trials].filter(
    ({ createdAt }) => createdAt >= since,
  );
  const withoutTrip = rides.filter(cameToNothing).map(({ createdAt }) => createdAt);
  const oldest = withoutTrip.sort((a, b) => b - a)[MOST_WITHOUT_TRIP - 1] ?? 0;
  const isListed = (ride: Ride) => ride.createdAt >= oldest || !cameToNothing(ride);
  return [
    ...rides.filter(isListed).map((ride) => tripEntry(world, ride)),
    ...recharges(world, accountId),
    ...refunds(world, accountId, isListed),
    ...tickets(world, accountId),
  ]
    .filter(({ createdAt }) => Date.parse(createdAt) >= since)
    .sort((a, b) => b.createdAt.localeCompare(a.createdAt));
}

/**
 * Whether a ride ended without a trip, and nobody paid for it: at most, a part of the balance was
 * held for it and released again.
 */
const cameToNothing = ({ endedAt, status, paymentStatus, paymentMethod }: Ride): boolean =>
  endedAt !== null &&
  status !== 'COMPLETED' &&
  (paymentStatus === 'CANCELLED' || paymentMethod === 'KELTO_BALANCE');

export function tripEntry(world: World, ride: Ride): ActivityEntry {
  const { id, status, paymentMethod, paymentStatus, endedAt, trial, isFree } = ride;
  const unit = world.units.get(ride.unitId);
  const isOver = endedAt !== null;
  const isTrip = status === 'COMPLETED' || !isOver;
  // A refunded ride shows its amount, since that was charged first. Other rides without a trip cost
  // nothing.
  const isCharged = isTrip || paymentStatus === 'REFUNDED';
  // If the fare is paid, but a surcharge isn't, the entry shows what the passenger still owes.
  const due = dueSurcharge(ride);
  const cents = due?.cents ?? (isCharged && !trial ? ownCents(ride) : 0);
  const direction = due ? undefined : DIRECTIONS[paymentStatus];
  return {
    kind: isTrip ? (paymentStatus === 'REVIEW' ? 'PAYMENT_REVIEW' : 'TRIP') : 'TRIP_EVENT',
    id,
    title: status === 'COMPLETED' ? tripTitle(ride) : (TITLES[status] ?? 'Viaje en curso'),
    description: `${ride.origin.label} → ${ride.destination.label}`,
    status,
    source: 'KELTO',
    createdAt: iso(ride.createdAt),
    ...(cents > 0 && direction && { direction }),
    amountUsd: usd(cents),
    amountVes: due?.amountVes ?? (cents > 0 ? ownVes(world, ride) : 0),
    ...(paymentMethod !== 'USDT' &&
      !trial && { paymentMethod: isFree && isTrip ? 'FREE_RIDE' : paymentMethod }),
    paymentStatus: trial ? 'DEMO_NO_CHARGE' : due ? 'DUE' : paymentStatus,
    reference: id.slice(-8).toUpperCase(),
    ...(unit && { unitCode: unit.code, plate: unit.plate }),
    ...(status === 'COMPLETED' && {
      distanceKm: tripKm(ride),
      durationMinutes: tripMinutes(ride),
    }),
    requestedSeats: ride.partySize,
    ...(ride.passengerRating && { rating: ride.passengerRating }),
    requestId: id,
  };
}

const recharges = (world: World, accountId: string): ActivityEntry[] =>
  rechargesOf(world, accountId).map((order) => ({
    kind: 'RECHARGE',
    id: order.id,
    title: 'Recarga de saldo',
    description: 'Pago Móvil',
    status: order.status,
    source: 'KELTO',
    createdAt: iso(order.createdAt),
    ...(order.status === 'PAID' && { direction: 'CREDIT' }),
    amountUsd: usd(order.cents),
    amountVes: order.amountVes,
    reference: order.report?.reference ?? order.code,
  }));

function refunds(
  world: World,
  accountId: string,
  isListed: (ride: Ride) => boolean,
): ActivityEntry[] {
  const isShown = (entryId: string) => {
    if (!isRefund(entryId)) return false;
    const ride = world.rides.get(entryId.replace('refund/', ''));
    return !ride || isListed(ride);
  };
  return world.ledger
    .entriesOf(`wallet/${accountId}`)
    .filter(({ id }) => isShown(id))
    .map(({ id, at, cents }) => {
      const { ride, rideId, order, title } = refundOf(world, id);
      return {
        kind: 'REFUND',
        id: id.replace('/', '-'),
        title,
        description: ride?.destination.label ?? '',
        status: 'CONFIRMED',
        source: 'KELTO',
        createdAt: iso(at),
        direction: 'CREDIT',
        amountUsd: usd(cents),
        amountVes: order?.amountVes ?? ves(cents, ride?.exchangeRate ?? world.exchangeRate),
        requestId: rideId,
      };
    });
}

const tickets = (world: World, accountId: string): ActivityEntry[] =>
  ticketsOf(world, { accountId, mode: 'PASSENGER' }).map((ticket) => {
    const { id, subject, categoryLabel, status, code, createdAt } = ticketRecord(world, ticket);
    return {
      kind: 'SUPPORT',
      id,
      title: subject,
      description: categoryLabel,
      status,
      source: 'KELTO',
      createdAt,
      amountUsd: 0,
      amountVes: 0,
      reference: code,
      ticketId: id,
    };
  });
