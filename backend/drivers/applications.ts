import type { DocumentKind } from '@/domain/drivers';

import type { Account } from '../accounts/account';
import { dayOf, documentNumber } from '../accounts/personalFields';
import { readUpload } from '../pictures/pictures';
import type { Picture, Pictures, Upload } from '../pictures/pictures';
import { notNow } from '../refusal';
import { waitMs } from '../town/townLife';
import { NEW_UNIT } from '../units/unit';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import type { ApplicationInput } from './applicationInput';
import { NEW_DRIVER } from './driver';
import type { Application, Driver, SentStatus, Vehicle } from './driver';

interface Parts {
  world: World;
  pictures: Pictures;
}

const STEP_SECONDS = 20;

export const isWaiting = (application: Application | null): boolean =>
  application?.status === 'SUBMITTED' || application?.status === 'UNDER_REVIEW';

export const canBeCorrected = (application: Application | null): boolean =>
  application?.status === 'CHANGES_REQUIRED' || application?.status === 'REJECTED';

export function refuseDriver({ driver }: Account): void {
  if (driver) throw notNow('Tu cuenta ya tiene habilitada la modalidad conductor.');
}

/** Refuses an applicant who owes Kelto money with another driver account. */
function refuseDebtor({ driversWithDocument, ledger }: World, documentId: string): void {
  const others = driversWithDocument(documentNumber(documentId));
  if (others.some(({ id }) => ledger.balance(`driver/${id}`) < 0)) {
    throw notNow(
      'Ese documento ya tiene una cuenta de conductor con una deuda. Entra con ella y págala en Ganancias.',
    );
  }
}

/**
 * Saves a first application or a corrected one. Photos that aren't sent again stay. `own` is the
 * account's photo.
 */
export function sendApplication(
  parts: Parts,
  account: Account,
  input: ApplicationInput,
  own?: Picture,
): void {
  const { world } = parts;
  const { personal, license, vehicle, payout } = input;
  refuseDebtor(world, personal.documentId);
  const birthDate = dayOf(personal.birthDate, 'Esa fecha de nacimiento no existe.');
  const expiresAt = dayOf(license.expiresAt, 'Esa fecha de vencimiento no existe.');
  const { emergencyPhone = '' } = personal;
  const application: Application = {
    status: 'SUBMITTED',
    // The contact belongs to the account, where it may change during the review. The form shows it,
    // so an empty field removes it.
    personal: { ...trimmed(personal), emergencyPhone: '', birthDate },
    license: { number: '', ...trimmed(license), expiresAt },
    vehicle: { ...trimmed(vehicle), plate: vehicle.plate.trim().toUpperCase() },
    payout: { phone: '', documentId: '', holderName: '', ...trimmed(payout) },
    documents: keepPhotos(parts, account, input.documents, own),
    reviewComment: '',
    changesRequested: [],
    nextStepAt: world.clock.now() + waitMs(world.life, STEP_SECONDS),
  };
  world.accounts.update(account, {
    application,
    emergencyPhone: emergencyPhone.trim(),
  });
  awaitReview(parts, account);
}

const trimmed = <T extends object>(fields: T): T =>
  Object.fromEntries(
    Object.entries(fields).map(([name, value]) => [
      name,
      typeof value === 'string' ? value.trim() : value,
    ]),
  ) as T;

/**
 * Stores the application's photos. The account's own photo is copied, since its owner may change
 * it.
 */
function keepPhotos(
  { pictures }: Parts,
  { application }: Account,
  sent: ApplicationInput['documents'],
  own?: Picture,
): Application['documents'] {
  const photos = new Map<DocumentKind, Picture>(own && [['PROFILE_PHOTO', own]]);
  // All photos must be readable before the first one replaces an older photo.
  for (const [kind, upload] of Object.entries(sent) as [DocumentKind, Upload][]) {
    photos.set(kind, readUpload(upload));
  }
  const documents = { ...application?.documents };
  for (const [kind, photo] of photos) {
    pictures.remove(documents[kind] ?? null);
    documents[kind] = pictures.add(photo);
  }
  return documents;
}

/** In a simulated town, the staff review an application and approve it. */
function awaitReview(parts: Parts, account: Account): void {
  const { world } = parts;
  const { clock, life, accounts } = world;
  const { application } = account;
  if (!application?.nextStepAt || !isWaiting(application)) return;
  clock.after(Math.max(0, application.nextStepAt - clock.now()), () => {
    const isSame = accounts.get(account.id)?.application === application;
    if (!isSame || !life.isOn) return;
    if (application.status === 'UNDER_REVIEW') {
      // The applicant's photo can't be read while the database is unavailable.
      const tryAgain = () => clock.after(STEP_SECONDS * 1000, () => awaitReview(parts, account));
      return decideApplication(parts, account, { status: 'APPROVED' }).catch(tryAgain);
    }
    const nextStepAt = clock.now() + waitMs(life, STEP_SECONDS);
    accounts.update(account, {
      application: { ...application, status: 'UNDER_REVIEW', nextStepAt },
    });
    awaitReview(parts, account);
  });
}

export function resumeReviews(parts: Parts): void {
  for (const account of parts.world.accounts.all()) awaitReview(parts, account);
}

export interface Decision {
  status: SentStatus;
  reviewComment?: string;
  changesRequested?: string[];
}

/**
 * Saves the staff's decision, which ends the simulated review. An approval makes the account a
 * driver's.
 */
export async function decideApplication(
  { world, pictures }: Parts,
  account: Account,
  { status, reviewComment = '', changesRequested = [] }: Decision,
): Promise<void> {
  const { accounts, clock } = world;
  const { application } = account;
  if (!application) throw notNow('Esta cuenta todavía no envió su postulación.');
  refuseDriver(account);

  const decision = { status, reviewComment, changesRequested, nextStepAt: null };
  const decided: Application = { ...application, ...decision };
  if (status !== 'APPROVED') {
    accounts.update(account, { application: decided });
    return;
  }

  // The driver's photo is a copy, so that it stays when the passenger's photo changes.
  const photo = await pictures.get(account.picture ?? application.documents.PROFILE_PHOTO ?? '');
  if (accounts.get(account.id)?.application !== application) {
    throw notNow('La postulación cambió. Inténtalo nuevamente.');
  }
  // Only applications of earlier versions have a contact of their own.
  const { documentId, city, address, emergencyPhone } = application.personal;
  const driver: Driver = {
    ...NEW_DRIVER,
    documentId,
    city,
    address,
    emergencyPhone: emergencyPhone || account.emergencyPhone,
    picture: photo ? pictures.add(photo) : null,
    payout: application.payout,
    updatedAt: clock.now(),
  };
  accounts.update(account, {
    application: decided,
    driver,
    emergencyPhone: account.emergencyPhone || emergencyPhone,
  });
  const { id } = account;
  // Passengers recognise the vehicle by this code. No unit is ever removed, so it is free.
  const code = `K-${201 + world.units.size}`;
  world.units.add(newUnit(unitIdOf(account), id, code, application.vehicle));
}

const unitIdOf = ({ id }: Account): string => `unidad-${id}`;

/**
 * The photo by which passengers recognise a vehicle: the one from the front, of the application
 * that created the unit. All others are only for the review.
 */
export const vehiclePhotoOf = (driver: Account, unit: Unit): string | null =>
  (unit.id === unitIdOf(driver) && driver.application?.documents.VEHICLE_FRONT) || null;

export const newUnit = (id: string, driverId: string, code: string, vehicle: Vehicle): Unit => ({
  ...NEW_UNIT,
  ...vehicle,
  id,
  code,
  driverId,
  type: vehicle.capacity <= 5 ? 'CARRO_PUESTO' : 'VAN',
});
