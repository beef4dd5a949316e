import { Type } from '@sinclair/typebox';

import { CANCEL_REASONS } from '@/domain/rides';
import { OFFERED_PAYMENT_METHODS } from '@/domain/tripPayment';

import { mustBePassenger } from '../accounts/passenger';
import { refuseFlood } from '../floods';
import { Id, Latitude, Longitude, OneOf, OptionalNumber, Word } from '../http/schemas';
import { NOTHING } from '../http/server';
import type { Api } from '../http/server';
import type { LegalDocuments } from '../legal/documents';
import { unpaidTransfers } from '../orders/orders';
import { townOfRide } from '../past/ownPast';
import type { Quotes } from '../quotes/quotes';
import { mustStayFree } from '../referrals/referrals';
import { notNow, Refusal } from '../refusal';
import type { World } from '../world';
import { knownRide, liveRideOf, ownRide, rideOfQuote } from './ownRides';
import { followPassenger } from './passengerPosition';
import { rideRecord } from './rideRecord';
import { cancelByPassenger, createRide, isKeltosTreat, isLive, refuseSecondRide } from './rides';

const OneRide = Type.Object({ id: Id });
/** Accepts any reason, since an unknown one must not keep a passenger from cancelling. */
const Cancellation = Type.Object({ reason: Type.Optional(Type.Unknown()) });
const PassengerPosition = Type.Object({
  lat: Latitude,
  lng: Longitude,
  speed: OptionalNumber,
  accuracy: OptionalNumber,
  capturedAt: Type.Optional(Word),
  autoBoardingDetection: Type.Optional(Type.Boolean()),
  dropoffDetection: Type.Optional(Type.Boolean()),
  autoDropoffDetection: Type.Optional(Type.Boolean()),
});

const NewRide = Type.Object({
  quoteId: Id,
  paymentMethod: OneOf(...OFFERED_PAYMENT_METHODS),
  /** Whether the app has shown the ride as free. */
  freeRide: Type.Optional(Type.Boolean()),
});

/**
 * A passenger who still owes the transfers for this many trips has to pay the next one in another
 * way.
 */
const MOST_UNPAID = 2;

interface Parts {
  world: World;
  legal: LegalDocuments;
  quotes: Quotes;
}

export function rideCalls(api: Api, { world, legal, quotes }: Parts): void {
  const request = { schema: { body: NewRide } };
  api.post('/client/ride-requests', request, async ({ account, body, origin }) => {
    const { quoteId, paymentMethod, freeRide } = body;
    // The first answer may have been lost, and the quote may have expired since.
    const known = rideOfQuote(world, account.id, quoteId);
    if (known) return rideRecord(known.town, known.ride, origin);
    mustBePassenger(legal, account);
    const quote = quotes.find(quoteId, account);
    const town = quote && quotes.townOf(quote);
    if (!town) throw new Refusal(410, 'La cotización venció. Vuelve a calcularla.');
    refuseSecondRide(world, account.id);
    quotes.mustHaveItsVehicle(town, quote);
    if (paymentMethod === 'PAGO_MOVIL' && unpaidTransfers(town, account.id) >= MOST_UNPAID) {
      throw notNow('Tienes viajes por pagar en Actividad. Págalos, o elige otra forma de pago.');
    }
    const wishes = { ...quotes.wishesNow(town, quote, account), quoteId, paymentMethod };
    const isFree = isKeltosTreat(town, account.id, wishes);
    mustStayFree(isFree, freeRide);
    // Limit the requests, since cancelled rides stay in memory for a month.
    refuseFlood(world, account.id, 'ride');
    const ride = createRide(town, account.id, wishes, isFree);
    return rideRecord(town, ride, origin);
  });

  api.get('/client/ride-requests/active', async ({ account, origin }) => {
    const live = liveRideOf(world, account.id);
    return live ? rideRecord(live.town, live.ride, origin) : NOTHING;
  });

  const byId = { schema: { params: OneRide } };
  api.get('/client/ride-requests/:id', byId, async ({ account, params, origin }) => {
    const { id } = params;
    const around = await townOfRide(world, account.id, id);
    const { town, ride } = knownRide(around, account.id, id);
    return rideRecord(town, ride, origin);
  });

  const cancel = { schema: { params: OneRide, querystring: Cancellation } };
  api.delete('/client/ride-requests/:id', cancel, async ({ account, params, query, origin }) => {
    const { town, ride } = ownRide(world, account.id, params.id);
    const why = CANCEL_REASONS.find((reason) => reason === query.reason);
    cancelByPassenger(town, ride, why);
    return rideRecord(town, ride, origin);
  });

  const post = { schema: { params: OneRide, body: PassengerPosition } };
  api.post(
    '/client/ride-requests/:id/location',
    post,
    async ({ account, sessionId, params, body, origin }) => {
      const { town, ride } = ownRide(world, account.id, params.id);
      // Once the passenger is aboard, only a screen that shows the ride needs to send positions.
      // The phone's background task stops when it gets a 409.
      const isWatched = body.autoBoardingDetection !== undefined || body.dropoffDetection;
      if (!isLive(ride) || (ride.status === 'PICKED_UP' && !isWatched)) {
        throw notNow('Este viaje ya no necesita tu ubicación.');
      }
      followPassenger(town, ride, { ...body, sessionId });
      return rideRecord(town, ride, origin);
    },
  );
}
