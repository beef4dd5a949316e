import type { RidePaymentIncident } from '@/domain/payments';

import { iso } from '../clock';
import { rideOfDriver } from '../drivers/career';
import { orderOfRide } from '../orders/orders';
import { notFound } from '../refusal';
import { isUnpaidTrip } from '../rides/ride';
import type { Ride } from '../rides/ride';
import { paymentRecord } from '../rides/rideRecord';
import type { Ticket } from '../support/ticket';
import { openTicket } from '../support/tickets';
import type { World } from '../world';

/** Trips whose money hasn't come; newest first. */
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
    id: ride.id,
    passengerName: world.accounts.get(ride.passengerId)?.name ?? 'Usuario eliminado',
    completedAt: iso(ride.endedAt ?? 0),
    orderStatus: orderOfRide(world, ride)?.status ?? null,
    ...(report && { report: { id: report.id } }),
  };
}

/** One ticket for each ride: a second report is the first one. */
export function reportUnpaidTrip(
  world: World,
  driverId: string,
  rideId: string,
  note: string,
): Ticket {
  const ride = rideOfDriver(world, driverId, rideId);
  const known = ride && reportOf(world, driverId, ride);
  if (known) return known;
  if (!ride || !isUnpaidTrip(ride)) {
    throw notFound('No encontramos ese viaje entre los que faltan por pagar.');
  }
  return openTicket(world, {
    accountId: driverId,
    mode: 'DRIVER',
    category: 'PAYMENTS',
    subject: [...`Viaje sin pago a ${ride.destination.label}`].slice(0, 120).join(''),
    message: note || 'El pasajero no pagó este viaje.',
    rideId: ride.id,
  });
}
