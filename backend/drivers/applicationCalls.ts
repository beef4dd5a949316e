import type { Account } from '../accounts/account';
import { PHOTOS_LIMIT } from '../http/server';
import type { Api } from '../http/server';
import { notAccepted } from '../legal/documents';
import type { LegalDocuments } from '../legal/documents';
import type { Pictures } from '../pictures/pictures';
import { notNow } from '../refusal';
import type { World } from '../world';
import { ApplicationInput } from './applicationInput';
import { applicationRecord } from './applicationRecord';
import { canBeCorrected, isWaiting, refuseDriver, sendApplication } from './applications';
import type { DocumentAddresses } from './documentAddresses';

interface Parts {
  world: World;
  legal: LegalDocuments;
  pictures: Pictures;
  documentAddresses: DocumentAddresses;
}

/** The calls with which any account can apply to become a driver. */
export function applicationCalls(api: Api, parts: Parts): void {
  const { world, legal, pictures, documentAddresses } = parts;
  const path = '/driver/application';

  async function send(account: Account, input: ApplicationInput): Promise<void> {
    // Read the photo before the checks, so that nothing changes between them and the application.
    const photo = await pictures.get(account.picture ?? '');
    refuseDriver(account);
    // If the answer was lost, the app sends the application again. The first one is already under
    // review.
    if (isWaiting(account.application)) return;
    const { legalConsent } = input;
    if (!legalConsent || !legal.isCurrent('DRIVER_TERMS', legalConsent)) throw notAccepted();
    const accepted = { ...account.accepted, DRIVER_TERMS: legalConsent.version };
    sendApplication(parts, account, input, photo);
    world.accounts.update(account, { accepted });
  }

  api.get(path, async ({ account, origin }) =>
    applicationRecord(account, origin, documentAddresses),
  );

  const body = { schema: { body: ApplicationInput }, bodyLimit: PHOTOS_LIMIT };
  api.post(path, body, async ({ account, body: input }) => {
    await send(account, input);
    return {};
  });

  api.patch(path, body, async ({ account, body: input }) => {
    const { application, driver } = account;
    const isKnown = driver !== null || isWaiting(application) || canBeCorrected(application);
    if (!isKnown) throw notNow('Todavía no enviaste tu postulación.');
    await send(account, input);
    return {};
  });
}
