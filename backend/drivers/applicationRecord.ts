import type { DriverApplication } from '@/domain/drivers';

import type { Account } from '../accounts/account';
import { pictureUrl } from '../pictures/pictures';
import { canBeCorrected } from './applications';
import type { DocumentAddresses } from './documentAddresses';
import type { Application } from './driver';

/** An application, as its owner gets it, with the data that the form starts with. */
export function applicationRecord(
  account: Account,
  origin: string,
  addresses: DocumentAddresses,
): DriverApplication {
  const { application, driver, name, email, phone } = account;
  const { documentId, birthDate, city, address, emergencyPhone } = account;
  const approved = driver !== null;
  return {
    status: approved ? 'APPROVED' : (application?.status ?? 'NOT_STARTED'),
    approved,
    driverProfile: { approved },
    canResubmit: canBeCorrected(application),
    prefill: {
      name,
      email,
      phone,
      documentId,
      birthDate,
      // Accounts have a city, but no state.
      state: '',
      city,
      address,
      emergencyPhone,
      avatarUrl: pictureUrl(origin, account.picture),
    },
    ...(application && { application: sentRecord(application, addresses.of(application, origin)) }),
  };
}

type Sent = NonNullable<DriverApplication['application']>;

function sentRecord(application: Application, documents: Sent['documents']): Sent {
  const { personal, license, vehicle, payout, reviewComment, changesRequested } = application;
  return {
    personalData: personal,
    licenseData: license,
    vehicleData: vehicle,
    payoutData: payout,
    documents,
    reviewComment,
    changesRequested,
    allowResubmit: canBeCorrected(application),
  };
}
