/*
 * Holds the form's data as plain text, fills it from what is known and decides whether a step may
 * be left. Filling takes the first usable value from the earlier application, the prefill and the
 * account, in that order where all three apply. Values stay as typed: readers trim, limit or
 * convert them when needed, so a field may hold blanks or an invalid number meanwhile. The
 * validation is a table of rules per step, and its order must match the list of steps.
 */
import { bankOf, LICENSE_GRADES } from '@/domain/driverApplication';
import type { SessionUser } from '@/domain/session';
import { inferVenezuelanState, isCityInState, VENEZUELA_STATES } from '@/domain/venezuelanPlaces';

import type { KnownApplication } from '../knownApplication';
import { ADULT_YEARS } from './calendar';
import { isoToday, toIsoDate, validIsoDate } from './dates';
import type { Photos } from './documents';

/** The applicant's data, as the form's fields show it. */
export interface DriverApplicationForm {
  /** Name, e-mail and phone are the account's own, and only shown. */
  name: string;
  email: string;
  phone: string;
  documentId: string;
  birthDate: string;
  /**
   * Has to be one of VENEZUELA_STATES to pass the first step, whereas the city may be any text of
   * two or more characters.
   */
  state: string;
  city: string;
  address: string;
  emergencyPhone: string;
  /** No field asks for it. A number from an earlier application is sent back unchanged. */
  licenseNumber: string;
  /**
   * The value of one of LICENSE_GRADES. Without an earlier licence it starts as "3ra".
   */
  licenseType: string;
  licenseExpiresAt: string;
  make: string;
  model: string;
  /**
   * Text, because it is typed. `isYear` checks it as a number.
   */
  year: string;
  color: string;
  plate: string;
  /**
   * May hold a number outside the allowed range, so read it through `seatsOf`.
   */
  capacity: string;
  /**
   * Empty until the question is answered. "NO" is a full answer, so the vehicle step only refuses
   * "".
   */
  airConditioning: '' | 'YES' | 'NO';
  bankCode: string;
  /**
   * This and the next two may be left blank: `holderOf` then puts in the applicant's own data.
   */
  payoutPhone: string;
  payoutDocumentId: string;
  payoutHolderName: string;
}

/**
 * A step's index here is also its index in RULES, so both must be reordered together.
 */
export const APPLICATION_STEPS = [
  'Datos personales',
  'Licencia',
  'Vehículo',
  'Cobro',
  'Revisión',
] as const;
/**
 * The last step. RULES has no entry for it, so `stepProblem` finds nothing to object to there.
 */
export const REVIEW_STEP = APPLICATION_STEPS.length - 1;

type Account = Pick<SessionUser, 'name' | 'email' | 'phone'>;

/**
 * The first truthy value as text, or "" if there is none. Thus 2015 becomes "2015", while 0,
 * false, null and "" are passed over.
 */
const firstOf = (...values: unknown[]): string => String(values.find(Boolean) ?? '');

/**
 * Fills the form with what the service knows: from an earlier application first, then from the
 * account.
 */
export function filledForm(
  { prefill = {} as never, application }: KnownApplication,
  user: Account,
): DriverApplicationForm {
  // A first application has no earlier data. The empty object lets each part be undefined, and the
  // optional chaining below copes with that.
  const { personalData, licenseData, vehicleData, payoutData } = application ?? {};
  // Kept apart from `firstOf`, which would skip `false` and so lose the answer that the car has no
  // air conditioning.
  const hasAir = vehicleData?.hasAirConditioning;
  const personal = (name: 'documentId' | 'birthDate' | 'city' | 'address' | 'emergencyPhone') =>
    firstOf(personalData?.[name], prefill?.[name]);
  // Read before the rest because the state may have to be inferred from it, just as the payout
  // document below falls back to `documentId`.
  const city = personal('city');
  const documentId = personal('documentId');
  return {
    name: firstOf(prefill?.name, user.name),
    email: firstOf(prefill?.email, user.email),
    phone: firstOf(prefill?.phone, user.phone),
    documentId,
    birthDate: personal('birthDate'),
    state: firstOf(personalData?.state, prefill?.state, inferVenezuelanState(city)),
    city,
    address: personal('address'),
    emergencyPhone: personal('emergencyPhone'),
    licenseNumber: firstOf(licenseData?.number),
    licenseType: firstOf(licenseData?.type, '3ra'),
    licenseExpiresAt: firstOf(licenseData?.expiresAt),
    make: firstOf(vehicleData?.make),
    model: firstOf(vehicleData?.model),
    year: firstOf(vehicleData?.year),
    color: firstOf(vehicleData?.color),
    plate: firstOf(vehicleData?.plate),
    capacity: firstOf(vehicleData?.capacity, 4),
    airConditioning: hasAir === true ? 'YES' : hasAir === false ? 'NO' : '',
    bankCode: firstOf(payoutData?.bankCode),
    payoutPhone: firstOf(payoutData?.phone, prefill?.phone, user.phone),
    payoutDocumentId: firstOf(payoutData?.documentId, documentId),
    payoutHolderName: firstOf(payoutData?.holderName, prefill?.name, user.name),
  };
}

/**
 * The details of the person who receives the payouts. The applicant's own data fill any gaps, since
 * a payout needs all three.
 */
export const holderOf = (form: DriverApplicationForm) => ({
  payoutPhone: form.payoutPhone.trim() || form.phone,
  payoutDocumentId: form.payoutDocumentId.trim() || form.documentId.trim(),
  payoutHolderName: form.payoutHolderName.trim() || form.name,
});

/**
 * Whether the payouts go to somebody else, that is, to an identity document that neither is nor was
 * the applicant's own.
 */
export const hasOtherHolder = (
  { payoutDocumentId, documentId }: DriverApplicationForm,
  application: KnownApplication,
): boolean => {
  // The account has no identity document, so an empty one is enough here.
  const known = filledForm(application, {}).documentId;
  // A blank counts as the applicant's own, in line with `holderOf`. If the service knows "V-1" and
  // the applicant corrects it to "V-12345", a payout document that still says "V-1" isn't taken
  // for somebody else's.
  return !['', documentId, known].map((each) => each.trim()).includes(payoutDocumentId.trim());
};

/** Whether the applicant typed the city, because the list for their state doesn't have it. */
export const isCityTyped = ({ state, city }: DriverApplicationForm) =>
  !!state && !!city && !isCityInState(state, city);

/**
 * Between 1 and 8. "12" gives 8 and "-2" gives 1, while "", "0" and text that isn't a number give
 * 4.
 */
export const seatsOf = ({ capacity }: Pick<DriverApplicationForm, 'capacity'>): number =>
  Math.min(8, Math.max(1, Number(capacity || 4) || 4));

const lengthOf = (text: string) => text.trim().length;

/**
 * Compares local midnight of the birth date with this moment 18 years ago, so the birthday itself
 * is enough. An unreadable date gives an invalid Date, for which the comparison is false.
 */
function isOfAge(birthDate: string, now: Date): boolean {
  const birth = new Date(`${toIsoDate(birthDate)}T00:00:00`);
  const latest = new Date(now);
  latest.setFullYear(now.getFullYear() - ADULT_YEARS);
  return birth <= latest;
}

type Rule = [isBroken: boolean, text: string];

/** The first problem that keeps the applicant from the next step, or "" if there is none. */
export function stepProblem(
  step: number,
  form: DriverApplicationForm,
  { photos, hasAccountPhoto, now = new Date() }: Context,
): string {
  // The conditions of a step are all computed before the first broken one is picked. A rule
  // therefore can't rely on an earlier one having passed, and must not throw on empty or malformed
  // input.
  const broken = RULES[step]?.(form, photos, hasAccountPhoto, now).find(([isBroken]) => isBroken);
  return broken?.[1] ?? '';
}

interface Context {
  photos: Photos;
  hasAccountPhoto: boolean;
  now?: Date;
}

type StepRules = (
  form: DriverApplicationForm,
  photos: Photos,
  hasAccountPhoto: boolean,
  now: Date,
) => Rule[];

/**
 * One entry per step, in the order of APPLICATION_STEPS. Within a step, the order decides which
 * message comes first, so it follows the order of the fields. The expiry rule compares ISO dates
 * as text, which sorts them by time: "2026-12-16" is below "2026-12-17" and refused on that day.
 */
const RULES: readonly StepRules[] = [
  (form, photos, hasAccountPhoto, now) => [
    [lengthOf(form.documentId) < 5, 'Ingresa tu documento de identidad.'],
    [!validIsoDate(form.birthDate), 'Elige tu fecha de nacimiento en el calendario.'],
    [!isOfAge(form.birthDate, now), 'Debes tener al menos 18 años para postularte como conductor.'],
    [!VENEZUELA_STATES.includes(form.state), 'Selecciona un estado de la lista.'],
    [lengthOf(form.city) < 2, 'Selecciona o escribe tu ciudad.'],
    [lengthOf(form.address) < 6, 'Indica tu dirección de residencia (sector, calle y referencia).'],
    [
      !hasAccountPhoto && !photos.PROFILE_PHOTO,
      'Agrega una foto de perfil para verificar tu identidad.',
    ],
  ],
  (form, photos, _hasAccountPhoto, now) => [
    [
      !LICENSE_GRADES.some(({ value }) => value === form.licenseType.trim()),
      'Selecciona el grado de licencia.',
    ],
    [!validIsoDate(form.licenseExpiresAt), 'Elige el vencimiento de tu licencia en el calendario.'],
    [toIsoDate(form.licenseExpiresAt) < isoToday(now), 'La licencia debe estar vigente.'],
    [!photos.LICENSE_FRONT || !photos.LICENSE_BACK, 'Adjunta ambas caras de tu licencia.'],
  ],
  (form, photos) => [
    [
      [form.make, form.model, form.color].some((text) => !text.trim()),
      'Completa marca, modelo y color.',
    ],
    [!isYear(form.year), 'Indica un año válido.'],
    [lengthOf(form.plate) < 2, 'Ingresa la placa.'],
    [!form.airConditioning, 'Indica si tu vehículo tiene aire acondicionado.'],
    [
      !photos.VEHICLE_FRONT ||
        !photos.VEHICLE_SIDE ||
        !photos.VEHICLE_BACK ||
        !photos.VEHICLE_PLATE,
      'Completa las fotos frontal, lateral, posterior y de la placa.',
    ],
  ],
  (form) => [[!bankOf(form.bankCode), 'Selecciona un banco válido para recibir tus ganancias.']],
];

/**
 * An empty text becomes 0 and other words become NaN, so both fail without a check of their own.
 */
function isYear(text: string): boolean {
  const year = Number(text);
  return Number.isInteger(year) && year >= 1980 && year <= 2100;
}
