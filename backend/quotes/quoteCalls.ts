import { mustBePassenger } from '../accounts/passenger';
import type { Api } from '../http/server';
import type { LegalDocuments } from '../legal/documents';
import { QuoteRequest } from './quoteRequest';
import type { Quotes } from './quotes';

interface Parts {
  legal: LegalDocuments;
  quotes: Quotes;
}

/** The call for the price of a ride, before the ride is requested. */
export function quoteCalls(api: Api, { legal, quotes }: Parts): void {
  const preview = { schema: { body: QuoteRequest } };
  api.post('/client/ride-requests/preview', preview, async ({ account, body }) => {
    mustBePassenger(legal, account);
    return quotes.make(account, body);
  });
}
