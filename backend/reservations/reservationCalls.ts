import { Type } from '@sinclair/typebox';

import type { ScheduledQuote } from '@/domain/reservations';

import type { Account } from '../accounts/account';
import { needPassenger } from '../accounts/passenger';
import { Id } from '../http/schemas';
import type { Api } from '../http/server';
import type { LegalDocuments } from '../legal/documents';
import type { Quotes } from '../quotes/quotes';
import { QuoteRequest } from '../quotes/quotes';
import { badInput, notFound, notNow } from '../refusal';
import { ownUnit } from '../units/units';
import type { World } from '../world';
import type { Reservation } from './reservation';
import { driverReservation, passengerReservation } from './reservationRecord';
import {
  acceptReservation,
  activateReservation,
  book,
  cancelReservation,
  cancelSeries,
  confirmReservation,
  isOfferedTo,
  releaseReservation,
  SCHEDULED_CONFIG,
} from './reservations';

const oneOf = <const T extends string>(...words: T[]) =>
  Type.Union(words.map((word) => Type.Literal(word)));

const Preview = Type.Object({ ...QuoteRequest.properties, scheduledAt: Type.String() });
const NewReservation = Type.Object({
  quoteId: Id,
  scheduledAt: Type.String(),
  preference: oneOf('ANY', 'FAVORITES', 'DRIVER'),
  driverId: Type.Optional(Id),
  frequency: oneOf('ONCE', 'DAILY', 'WEEKLY', 'MONTHLY', 'CUSTOM_WEEKLY'),
  occurrenceCount: Type.Integer({ minimum: 1, maximum: 30 }),
  weekdays: Type.Optional(Type.Array(Type.Integer({ minimum: 0, maximum: 6 }), { maxItems: 7 })),
  fallbackAllowed: Type.Boolean(),
  paymentMethod: Type.Literal('KELTO_BALANCE'),
});
const ById = { schema: { params: Type.Object({ id: Id }) } };

interface Parts {
  world: World;
  legal: LegalDocuments;
  quotes: Quotes;
}

/** Rides for later, as passengers book them. */
export function reservationCalls(api: Api, { world, legal, quotes }: Parts): void {
  const base = '/client/scheduled-rides';
  const mustRide = (account: Account) => {
    needPassenger(account);
    legal.require(account.accepted, 'PASSENGER_TERMS');
  };
  const own = (account: Account, id: string): Reservation => {
    const reservation = world.reservations.get(id);
    if (reservation?.passengerId === account.id) return reservation;
    throw notFound('No encontramos esa reserva.');
  };

  api.get('/client/scheduled-config', async () => SCHEDULED_CONFIG);

  api.get(base, async ({ account }) =>
    world.reservationsOf(account.id).map((each) => passengerReservation(world, each)),
  );

  const preview = { schema: { body: Preview } };
  api.post(`${base}/preview`, preview, async ({ account, body }): Promise<ScheduledQuote> => {
    mustRide(account);
    const { scheduledAt, ...request } = body;
    const answer = quotes.make(account, request, instantIn(scheduledAt));
    if (!answer.available) return { available: false, message: answer.message };
    const { quoteId, fare, quote, pickupOptions, destinationOptions } = answer;
    return {
      available: true,
      quoteId,
      quote: { expiresAt: quote.expiresAt },
      fare: { ...fare, breakdownKnown: true },
      pickupWalkMeters: answer.pickupWalkMeters,
      pickupWalkMinutes: answer.pickupWalkMinutes,
      compatibleRoute: { name: answer.compatibleRoute.name },
      pickupOptions,
      destinationOptions,
    };
  });

  api.post(base, { schema: { body: NewReservation } }, async ({ account, body }) => {
    const isBooked = world
      .reservationsOf(account.id)
      .some(({ quoteId }) => quoteId === body.quoteId);
    if (isBooked) return {};
    mustRide(account);
    const scheduledAt = instantIn(body.scheduledAt);
    const quote = quotes.find(body.quoteId, account, scheduledAt);
    if (!quote) throw notNow('La cotización venció. Vuelve a calcularla.');
    book(world, account, quote, { ...body, scheduledAt });
    return {};
  });

  api.post(`${base}/:id/confirm`, ById, async ({ account, params }) => {
    const reservation = own(account, params.id);
    legal.require(account.accepted, 'PASSENGER_TERMS');
    confirmReservation(world, reservation, 'passenger');
    return {};
  });

  api.post(`${base}/:id/activate`, ById, async ({ account, params }) => {
    const reservation = own(account, params.id);
    mustRide(account);
    activateReservation(world, reservation);
    return {};
  });

  api.delete(`${base}/:id`, ById, async ({ account, params }) => {
    cancelReservation(world, own(account, params.id));
    return {};
  });

  const bySeries = { schema: { params: Type.Object({ seriesId: Id }) } };
  api.delete(`${base}/series/:seriesId`, bySeries, async ({ account, params }) => {
    cancelSeries(world, account, params.seriesId);
    return {};
  });
}

/** A driver's agenda: what they took, and what they could take. */
export function agendaCalls(api: Api, { world, legal }: Omit<Parts, 'quotes'>): void {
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
    legal.require(driver.accepted, 'DRIVER_TERMS');
    return reservation;
  };

  api.get(base, async ({ account }) => ({
    items: world.reservations
      .all()
      .filter((each) => each.driverId === account.id || isOfferedTo(world, each, account))
      .map((each) => driverReservation(world, each, account)),
    units: world
      .unitsOfDriver(account.id)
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
    confirmReservation(world, taken(account, params.id), 'driver');
    return {};
  });

  api.delete(`${base}/:id`, ById, async ({ account, params }) => {
    if (world.reservations.get(params.id)?.releasedBy === account.id) return {};
    releaseReservation(world, taken(account, params.id));
    return {};
  });
}

function instantIn(text: string): number {
  const instant = Date.parse(text);
  if (Number.isNaN(instant)) throw badInput('Revisa la fecha y la hora.');
  return instant;
}
