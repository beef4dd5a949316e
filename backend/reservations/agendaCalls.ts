import { Type } from '@sinclair/typebox';

import type { Account } from '../accounts/account';
import { Id } from '../http/schemas';
import type { Api } from '../http/server';
import type { LegalDocuments } from '../legal/documents';
import { notFound, notNow } from '../refusal';
import { ownUnit } from '../units/units';
import type { World } from '../world';
import { confirmReservation } from './attendance';
import { acceptReservation, agendaOf, isOfferedTo, releaseReservation } from './commitment';
import type { Reservation } from './reservation';
import { driverReservation } from './reservationRecord';

const ById = { schema: { params: Type.Object({ id: Id }) } };

/**
 * The calls for a driver's agenda: the reservations that they have accepted, and those that they
 * could accept.
 */
export function agendaCalls(
  api: Api,
  { world, legal }: { world: World; legal: LegalDocuments },
): void {
  const base = '/driver/scheduled-rides';
  const reservationOf = (driver: Account, id: string): Reservation => {
    const reservation = world.reservations.get(id);
    const isKnown = reservation?.driverId === driver.id;
    if (reservation && (isKnown || isOfferedTo(world, reservation, driver))) return reservation;
    throw notFound('No encontramos esa reserva.');
  };
  const taken = (driver: Account, id: string): Reservation => {
    const reservation = reservationOf(driver, id);
    if (reservation.driverId !== driver.id) throw notNow('Primero acepta esta reserva.');
    return reservation;
  };

  api.get(base, async ({ account }) => ({
    items: agendaOf(world, account).map((each) => driverReservation(world, each, account)),
    // The app suggests the first unit, so start with the one that the driver is at work with.
    units: world
      .unitsOfDriver(account.id)
      .toSorted((a, b) => Number(b.workday !== null) - Number(a.workday !== null))
      .map(({ id, plate, code, capacity }) => ({ id, plate, code, capacity })),
  }));

  const accept = { schema: { ...ById.schema, body: Type.Object({ unitId: Id }) } };
  api.post(`${base}/:id/accept`, accept, async ({ account, params, body }) => {
    const reservation = world.reservations.get(params.id);
    const unit = ownUnit(world, account, body.unitId);
    if (!reservation) throw notFound('No encontramos esa reserva.');
    legal.require(account.accepted, 'DRIVER_TERMS');
    acceptReservation(world, reservation, account, unit);
    return {};
  });

  api.post(`${base}/:id/confirm`, ById, async ({ account, params }) => {
    const reservation = taken(account, params.id);
    legal.require(account.accepted, 'DRIVER_TERMS');
    confirmReservation(world, reservation, 'driver');
    return {};
  });

  api.delete(`${base}/:id`, ById, async ({ account, params }) => {
    if (world.reservations.get(params.id)?.releasedBy === account.id) return {};
    // Don't require the newest terms here, so that a driver who has stopped working can still
    // release a reservation.
    releaseReservation(world, taken(account, params.id));
    return {};
  });
}
