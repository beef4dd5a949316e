import { Type } from '@sinclair/typebox';

import { DRIVER_PREFERENCES } from '@/domain/reservations';
import type { ScheduledQuote } from '@/domain/reservations';
import { FREQUENCIES } from '@/domain/schedule';

import type { Account } from '../accounts/account';
import { mustBePassenger } from '../accounts/passenger';
import { refuseFlood } from '../floods';
import { Id, Latitude, Longitude, OneOf, Text, Word } from '../http/schemas';
import type { Api } from '../http/server';
import { usd } from '../ledger/money';
import type { LegalDocuments } from '../legal/documents';
import { withoutSurcharge } from '../quotes/price';
import { QuoteRequest } from '../quotes/quoteRequest';
import type { Quotes } from '../quotes/quotes';
import { badInput, notFound, notNow } from '../refusal';
import { totalCents } from '../rides/ride';
import type { World } from '../world';
import { activateReservation } from './activation';
import { confirmReservation, recent } from './attendance';
import { book, cancelReservation, cancelSeries, SCHEDULED_CONFIG } from './booking';
import type { Reservation } from './reservation';
import { passengerReservation } from './reservationRecord';

const { originLat, originLng, originLabel, partySize, pickupMode, arrivalMode } =
  QuoteRequest.properties;
/** For a later ride the passenger can neither choose a vehicle nor leave the drop-off open. */
const Preview = Type.Object({
  originLat,
  originLng,
  originLabel,
  destinationLat: Latitude,
  destinationLng: Longitude,
  destinationLabel: Text(1, 300),
  partySize,
  pickupMode,
  arrivalMode,
  scheduledAt: Word,
});
const NewReservation = Type.Object({
  quoteId: Id,
  scheduledAt: Word,
  preference: OneOf(...DRIVER_PREFERENCES),
  driverId: Type.Optional(Id),
  frequency: OneOf(...FREQUENCIES),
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

/** The passenger's calls for reserved rides. */
export function reservationCalls(api: Api, { world, legal, quotes }: Parts): void {
  const base = '/client/scheduled-rides';
  const own = (account: Account, id: string): Reservation => {
    const reservation = world.reservations.get(id);
    if (reservation?.passengerId === account.id) return reservation;
    throw notFound('No encontramos esa reserva.');
  };

  api.get('/client/scheduled-config', async () => SCHEDULED_CONFIG);

  api.get(base, async ({ account }) =>
    recent(world, world.reservationsOf(account.id)).map((each) =>
      passengerReservation(world, each),
    ),
  );

  const preview = { schema: { body: Preview } };
  api.post(`${base}/preview`, preview, async ({ account, body }): Promise<ScheduledQuote> => {
    mustBePassenger(legal, account);
    const { scheduledAt, ...request } = body;
    const time = instantIn(scheduledAt);
    const answer = quotes.make(account, request, time);
    if (!answer.available) return { available: false, message: answer.message };
    const { quoteId, fare, quote, pickupOptions, destinationOptions, pickupWalkMinutes } = answer;
    // The driver would leave without a passenger who can't be there in time.
    if (world.clock.now() + pickupWalkMinutes * 60_000 > time) {
      const message = `Caminas ${pickupWalkMinutes} min hasta el punto de encuentro. Elige una hora posterior.`;
      return { available: false, message };
    }
    const wishes = quotes.find(quoteId, account, time)?.wishes;
    return {
      available: true,
      quoteId,
      quote: { expiresAt: quote.expiresAt },
      fare: { ...fare, breakdownKnown: true },
      laterFareUsd: wishes ? usd(totalCents(withoutSurcharge(wishes))) : fare.totalUsd,
      pickupWalkMeters: answer.pickupWalkMeters,
      pickupWalkMinutes,
      compatibleRoute: { name: answer.compatibleRoute.name },
      // Leave out the pickups that need a whole vehicle, if the passenger books only a few seats.
      pickupOptions: pickupOptions.filter(({ reason }) => reason !== 'EXCLUSIVE_PICKUP_REQUIRED'),
      destinationOptions,
    };
  });

  api.post(base, { schema: { body: NewReservation } }, async ({ account, body }) => {
    const isBooked = world
      .reservationsOf(account.id)
      .some(({ quoteId }) => quoteId === body.quoteId);
    if (isBooked) return {};
    mustBePassenger(legal, account);
    const scheduledAt = instantIn(body.scheduledAt);
    const quote = quotes.find(body.quoteId, account, scheduledAt);
    if (!quote) throw notNow('La cotización venció. Vuelve a calcularla.');
    // Limit the bookings, since cancelled reservations stay in memory until long after their day.
    refuseFlood(world, account.id, 'booking');
    book(world, account, quote, { ...body, scheduledAt });
    return {};
  });

  api.post(`${base}/:id/confirm`, ById, async ({ account, params }) => {
    const reservation = own(account, params.id);
    legal.require(account.accepted, 'PASSENGER_TERMS');
    confirmReservation(world, reservation, 'passenger');
    return {};
  });

  /** Whether the app has shown the ride as free. */
  const freeRide = Type.Optional(Type.Boolean());
  const activation = { schema: { ...ById.schema, body: Type.Object({ freeRide }) } };
  api.post(`${base}/:id/activate`, activation, async ({ account, params, body }) => {
    const reservation = own(account, params.id);
    mustBePassenger(legal, account);
    activateReservation(world, reservation, body.freeRide);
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

function instantIn(text: string): number {
  const instant = Date.parse(text);
  if (Number.isNaN(instant)) throw badInput('Revisa la fecha y la hora.');
  return instant;
}
