import type { DocumentKind, DriverApplication } from '@/domain/drivers';

import type { Account } from '../accounts/account';
import { pictureUrl } from '../pictures/pictures';
import { canBeCorrected } from './applications';
import type { Application } from './driver';

/** An application, as its owner gets it, with the data that the form starts with. */
export function applicationRecord(account: Account, origin: string): DriverApplication {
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
    ...(application && { application: sentRecord(application, origin) }),
  };
}

function sentRecord(application: Application, origin: string): DriverApplication['application'] {
  const { personal, license, vehicle, payout, reviewComment, changesRequested } = application;
  const documents: Partial<Record<DocumentKind, string>> = {};
  for (const [kind, file] of Object.entries(application.documents)) {
    documents[kind as DocumentKind] = `${pictureUrl(origin, file)}`;
  }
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
