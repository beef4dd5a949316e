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

/** The account's consent to the driver's terms, or null if it hasn't accepted them. */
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

/** Accepts the driver's terms. Rejects unless the service confirms the consent afterwards. */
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

/** Stores the photo as the account's own. Resolves to its address. */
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

/** The application in the form that the service expects. */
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

/** Long enough to send seven photos over a slow connection. */
const APPLICATION_MS = 5 * 60_000;

/**
 * Sends the application. If the response is lost, the application counts as sent if the service
 * says that it's under review or approved.
 */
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

/**
 * Recognises two refusals by their status and text: the driver's terms must be accepted first
 * ("terms"), or the account may already drive ("driver").
 */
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
