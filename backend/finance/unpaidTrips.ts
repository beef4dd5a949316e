import { isFinished } from '@/domain/messages';
import type { RidePayment, RidePaymentIncident } from '@/domain/payments';

import { iso } from '../clock';
import { rideOfDriver } from '../drivers/career';
import { usd } from '../ledger/money';
import { orderOfRide } from '../orders/orders';
import { notFound, notNow } from '../refusal';
import { publicPlaces } from '../rides/publicPlaces';
import { dueSurcharge, isUnpaidTrip } from '../rides/ride';
import type { Ride } from '../rides/ride';
import { cashDue, mustCost } from '../rides/rideMoney';
import { paymentRecord } from '../rides/rideRecord';
import { receiveCash } from '../rides/rides';
import type { Ticket } from '../support/ticket';
import { openTicket, writeMessage } from '../support/tickets';
import type { World } from '../world';

const NOT_THERE = 'No encontramos ese viaje entre los que faltan por pagar.';

/** Trips that haven't been paid for, newest first. */
export const unpaidTrips = (world: World, driverId: string): Ride[] =>
  world
    .unitsOfDriver(driverId)
    .flatMap(({ id }) => world.unpaidTripsOfUnit(id))
    .sort((a, b) => (b.endedAt ?? 0) - (a.endedAt ?? 0));

const reportOf = (world: World, driverId: string, ride: Ride): Ticket | undefined =>
  world
    .ticketsOfAccount(driverId)
    .find(({ rideId, mode }) => mode === 'DRIVER' && rideId === ride.id);

export function unpaidTripRecord(world: World, driverId: string, ride: Ride): RidePaymentIncident {
  const report = reportOf(world, driverId, ride);
  return {
    ...paymentRecord(ride),
    ...(ride.paymentStatus === 'PAID' && surchargeAlone(ride)),
    id: ride.id,
    passengerName: world.accounts.get(ride.passengerId)?.name ?? 'Usuario eliminado',
    completedAt: iso(ride.endedAt ?? 0),
    orderStatus: orderOfRide(world, ride)?.status ?? null,
    ...(report && { report: { id: report.id } }),
  };
}

/**
 * The payment of a trip whose fare is paid, while the surcharge for a new drop-off is still
 * missing.
 */
function surchargeAlone(ride: Ride): Partial<RidePayment> {
  const { cents = 0, amountVes = 0 } = dueSurcharge(ride) ?? {};
  return {
    paymentStatus: 'DUE',
    paymentConfirmedAt: null,
    fareUsd: usd(cents),
    fareUsdCents: cents,
    directExtraUsdCents: 0,
    paymentAmountVes: amountVes,
  };
}

/** Records that the driver has received the cash after all. A repeated call changes nothing. */
export function confirmUnpaidTrip(
  world: World,
  driverId: string,
  rideId: string,
  expectedTotalCents: number,
): void {
  const ride = rideOfDriver(world, driverId, rideId);
  if (ride?.status !== 'COMPLETED') throw notFound(NOT_THERE);
  if (!isUnpaidTrip(ride)) return;
  const due = cashDue(ride);
  if (due === 0) throw notNow('Este pago no se cobra en efectivo.');
  mustCost(ride, expectedTotalCents, due);
  receiveCash(world, ride);
  const report = reportOf(world, driverId, ride);
  // Support mustn't ask the passenger for money that they have paid.
  if (report && !isFinished(report)) writeMessage(world, report, 'Ya recibí este pago.');
}

/**
 * Opens a support ticket for an unpaid trip. There is one for each ride, so a second report returns
 * the first ticket.
 */
export function reportUnpaidTrip(
  world: World,
  driverId: string,
  rideId: string,
  note = '',
): Ticket {
  const ride = rideOfDriver(world, driverId, rideId);
  const known = ride && reportOf(world, driverId, ride);
  if (known) return known;
  if (!ride || !isUnpaidTrip(ride)) {
    throw notFound(NOT_THERE);
  }
  const missing = ride.paymentStatus === 'PAID' ? 'Recargo' : 'Viaje';
  return openTicket(world, {
    accountId: driverId,
    mode: 'DRIVER',
    category: 'PAYMENTS',
    subject: [...`${missing} sin pagar · ${publicPlaces(ride).dropoff.label}`]
      .slice(0, 120)
      .join(''),
    message: note || `El pasajero no pagó el ${missing.toLowerCase()}.`,
    rideId: ride.id,
  });
}
