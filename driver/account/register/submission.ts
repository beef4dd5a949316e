import type { ApiError } from '@/core/api/errors';
import { read } from '@/core/api/read';
import { settled } from '@/core/api/settled';
import { tell } from '@/core/api/tell';
import { objectRows } from '@/core/tools/rows';
import type { LegalConsent } from '@/domain/legal';
import type { SessionUser } from '@/domain/session';

import { APPLICATION, isApproved, isWaiting, type KnownApplication } from '../knownApplication';
import { toIsoDate } from './dates';
import type { ApplicationDocument, Photos } from './documents';
import { type DriverApplicationForm, seatsOf } from './form';
import { newPhotos } from './photos';

interface LegalStatus {
  type?: string;
  accepted?: unknown;
  version?: unknown;
  sha256?: unknown;
}

/** The driver's terms as the account has accepted them; null when it hasn't. */
export async function getDriverTermsConsent(): Promise<LegalConsent | null> {
  const answer = await read<LegalStatus[] | null>('/legal/status');
  if (!Array.isArray(answer)) throw new Error('No pudimos comprobar los términos vigentes.');
  const terms = objectRows<LegalStatus>(answer).find(({ type }) => type === 'DRIVER_TERMS');
  if (!terms) throw new Error('No pudimos comprobar los términos del conductor.');
  if (terms.accepted !== true) return null;
  const { version, sha256 } = terms;
  const isWhole =
    typeof version === 'string' &&
    version.trim() !== '' &&
    typeof sha256 === 'string' &&
    /^[0-9a-f]{64}$/i.test(sha256);
  if (!isWhole) {
    throw new Error('No pudimos verificar los términos vigentes. Intenta nuevamente.');
  }
  return { type: 'DRIVER_TERMS', version, sha256, accepted: true };
}

export const checkDriverTerms = async () => (await getDriverTermsConsent()) !== null;

/** Rejects unless the service says afterwards that it has the consent. */
export async function acceptDriverTerms(consent: LegalConsent): Promise<void> {
  await settled<unknown>(tell('/legal/accept', consent), async () =>
    (await checkDriverTerms()) ? true : undefined,
  );
  if (!(await checkDriverTerms())) {
    throw new Error('No pudimos confirmar tu aceptación. Intenta nuevamente.');
  }
}

const PHOTO_MS = 30_000;

type PhotoAnswer = { avatarUrl?: string | null; profile?: { avatarUrl?: string | null } } | null;

/** Makes it the account's photo; resolves to its address. */
export async function storeAccountPhoto(
  { imageBase64, mimeType }: ApplicationDocument,
  former: string | null | undefined,
): Promise<string> {
  const sent = tell<PhotoAnswer>(
    '/client/profile/avatar',
    { imageBase64, mimeType },
    { timeout: PHOTO_MS },
  );
  const answer = await settled<PhotoAnswer>(sent, async () => {
    const { avatarUrl } = await read<SessionUser>('/auth/me');
    return avatarUrl && avatarUrl !== former ? { avatarUrl } : undefined;
  });
  const address = answer?.avatarUrl || answer?.profile?.avatarUrl;
  if (!address) {
    throw new Error('No pudimos guardar tu foto en tu cuenta Kelto. Inténtalo nuevamente.');
  }
  return address;
}

interface Enclosed {
  consent: LegalConsent;
  photos: Photos;
  isCorrection: boolean;
}

/** The application as the service takes it. */
export function submissionOf(
  form: DriverApplicationForm,
  { consent, photos, isCorrection }: Enclosed,
) {
  const written = (name: keyof DriverApplicationForm) => form[name].trim();
  const optional = <Name extends string>(name: Name, text: string) =>
    (text ? { [name]: text } : {}) as { [Key in Name]?: string };
  return {
    legalConsent: consent,
    personal: {
      documentId: written('documentId'),
      birthDate: toIsoDate(form.birthDate),
      state: written('state'),
      city: written('city'),
      address: written('address'),
      ...optional('emergencyPhone', written('emergencyPhone')),
    },
    license: {
      ...optional('number', written('licenseNumber')),
      type: written('licenseType'),
      expiresAt: toIsoDate(form.licenseExpiresAt),
    },
    vehicle: {
      make: written('make'),
      model: written('model'),
      year: Number(form.year),
      color: written('color'),
      plate: written('plate').toUpperCase(),
      capacity: seatsOf(form),
      hasAirConditioning: form.airConditioning === 'YES',
    },
    payout: {
      bankCode: form.bankCode,
      ...optional('phone', written('payoutPhone')),
      ...optional('documentId', written('payoutDocumentId')),
      ...optional('holderName', written('payoutHolderName')),
    },
    documents: newPhotos(photos, isCorrection),
  };
}

type DriverApplicationSubmission = ReturnType<typeof submissionOf>;

/** Seven photos take their time on a slow line. */
const APPLICATION_MS = 5 * 60_000;

/** After a lost answer the application has arrived if the service says that it is under review or approved. */
export const sendApplication = (body: DriverApplicationSubmission, isCorrection: boolean) =>
  settled<unknown>(
    tell(APPLICATION, body, {
      method: isCorrection ? 'PATCH' : 'POST',
      timeout: APPLICATION_MS,
    }),
    async () => {
      const now = await read<KnownApplication>(APPLICATION);
      return isWaiting(now) || isApproved(now) ? now : undefined;
    },
  );

/** The service's refusals that mean something of their own, told apart by status and words. */
export function refusalOf(failure: unknown): 'terms' | 'driver' | null {
  const { status, message = '' } = (failure ?? {}) as Partial<ApiError>;
  const text = message.toLowerCase();
  const isAboutTerms =
    text.includes('leer y aceptar la versión vigente de los términos') ||
    text.includes('aceptar los términos vigentes');
  if (status === 428 || (status === 409 && isAboutTerms)) return 'terms';
  if (status === 409 && text.includes('ya tiene habilitada la modalidad conductor'))
    return 'driver';
  return null;
}
