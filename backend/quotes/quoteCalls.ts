import { Type } from '@sinclair/typebox';

import type { Account } from '../accounts/account';
import { needPassenger } from '../accounts/passenger';
import { Id, OneOf } from '../http/schemas';
import type { Api } from '../http/server';
import type { LegalDocuments } from '../legal/documents';
import { Refusal } from '../refusal';
import { rideOfQuote } from '../rides/ownRides';
import { rideRecord } from '../rides/rideRecord';
import { createRide, refuseSecondRide } from '../rides/rides';
import type { World } from '../world';
import { QuoteRequest } from './quoteRequest';
import type { Quotes } from './quotes';

const NewRide = Type.Object({
  quoteId: Id,
  paymentMethod: OneOf('KELTO_BALANCE', 'PAGO_MOVIL', 'CASH', 'USD_CASH'),
});

interface Parts {
  world: World;
  legal: LegalDocuments;
  quotes: Quotes;
}

/** From what a ride costs to the search for a vehicle. */
export function quoteCalls(api: Api, { world, legal, quotes }: Parts): void {
  const mustRide = (account: Account) => {
    needPassenger(account);
    legal.require(account.accepted, 'PASSENGER_TERMS');
  };

  const preview = { schema: { body: QuoteRequest } };
  api.post('/client/ride-requests/preview', preview, async ({ account, body }) => {
    mustRide(account);
    return quotes.make(account, body);
  });

  const request = { schema: { body: NewRide } };
  api.post('/client/ride-requests', request, async ({ account, body, origin }) => {
    const { quoteId, paymentMethod } = body;
    // The first answer may have been lost, and the quote may have run out since.
    const known = rideOfQuote(world, account.id, quoteId);
    if (known) return rideRecord(known.town, known.ride, origin);
    mustRide(account);
    const quote = quotes.find(quoteId, account);
    const town = quote && quotes.townOf(quote);
    if (!town) throw new Refusal(410, 'La cotización venció. Vuelve a calcularla.');
    refuseSecondRide(world, account.id);
    if (!quotes.hasItsVehicle(town, quote)) {
      throw new Refusal(410, 'Ese vehículo ya va en otro sentido. Elige otro.');
    }
    const ride = createRide(town, account.id, { ...quote.wishes, quoteId, paymentMethod });
    return rideRecord(town, ride, origin);
  });
}
