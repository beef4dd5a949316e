import { createHash } from 'node:crypto';

import type { TermsType } from '@/domain/legal';
import { NEW_PREFERENCES, type PassengerPreferences, type SavedPlace } from '@/domain/passengers';
import type { SessionUser } from '@/domain/session';

import { NEW_DRIVER } from '../drivers/driver';
import type { Application, Driver } from '../drivers/driver';
import { pictureUrl } from '../pictures/pictures';

/** A person. One account serves both modes of the app. */
export type Account = Readonly<AccountFields>;

interface AccountFields {
  id: string;
  role: 'CLIENT' | 'DRIVER';
  /** False for old accounts that only have the driver mode. */
  passenger: boolean;
  passwordHash: string;
  /**
   * True for simulated people and for deleted accounts. Nobody can sign in to these, and they get
   * no notifications.
   */
  isSimulated: boolean;
  createdAt: number;
  name: string;
  /** Lower case. */
  email: string;
  /**
   * The address before the last change or, after several changes in a row, before the first of
   * them. For some days, a forgotten password can only be reset through this one.
   */
  formerEmail: { email: string; until: number } | null;
  phone: string;
  documentId: string;
  /** "YYYY-MM-DD" or "". */
  birthDate: string;
  city: string;
  address: string;
  /**
   * Drivers have the same contact in `driver`. Some older accounts have two different ones. They
   * keep both until their owner changes one, since nobody knows which is newer.
   */
  emergencyPhone: string;
  /** The name of a file in the picture store. */
  picture: string | null;
  /** The version of each document that this person has accepted. */
  accepted: Partial<Record<TermsType, string>>;
  preferences: PassengerPreferences;
  favoriteUnits: readonly string[];
  favoriteRoutes: readonly string[];
  /** The ids of drivers' accounts. */
  favoriteDrivers: readonly string[];
  /** Newest first. */
  savedPlaces: readonly SavedPlace[];
  referredBy: string;
  /**
   * The time of the first trip that they paid for through Kelto. It makes their invitation count.
   */
  firstPaidTripAt: number | null;
  /** The driver of that trip. */
  firstPaidTripWith: string | null;
  /**
   * Whether a first paid trip didn't make the invitation count, because its driver had already had
   * too many such trips. A later trip counts instead.
   */
  isInvitationHeld: boolean;
  freeRidesUsed: number;
  /** Which alerts the linked chat gets, from `linkedAt` on. */
  whatsApp: { rideAlerts: boolean; driverAlerts: boolean; linkedAt: number } | null;
  application: Application | null;
  driver: Driver | null;
}

type Person = Pick<Account, 'id' | 'name' | 'email' | 'phone' | 'passwordHash' | 'createdAt'>;

export function newAccount(person: Person & Partial<Account>): Account {
  const { driver = null } = person;
  // Earlier versions kept a contact for each mode, and many people only gave one of them.
  const emergencyPhone = person.emergencyPhone || driver?.emergencyPhone || '';
  return {
    role: 'CLIENT',
    passenger: true,
    isSimulated: false,
    formerEmail: null,
    documentId: '',
    birthDate: '',
    city: 'Maturín',
    address: '',
    picture: null,
    accepted: {},
    favoriteUnits: [],
    favoriteRoutes: [],
    favoriteDrivers: [],
    savedPlaces: [],
    referredBy: '',
    firstPaidTripAt: null,
    firstPaidTripWith: null,
    isInvitationHeld: false,
    freeRidesUsed: 0,
    whatsApp: null,
    application: null,
    ...person,
    emergencyPhone,
    preferences: { ...NEW_PREFERENCES, ...person.preferences },
    driver: driver && {
      ...NEW_DRIVER,
      ...driver,
      emergencyPhone: driver.emergencyPhone || emergencyPhone,
    },
  };
}

export function sessionUser(account: Account, origin: string): SessionUser {
  const { id, role, name, email, phone, city, passenger, driver, application } = account;
  const avatarUrl = pictureUrl(origin, account.picture);
  const approved = driver !== null;
  return {
    id,
    role,
    status: 'ACTIVE',
    capabilities: { driver: approved, passenger },
    driverApplication: { approved, status: application?.status ?? 'NOT_STARTED' },
    name,
    email,
    phone,
    city,
    avatarUrl,
    clientProfile: { avatarUrl, city },
  };
}

const LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';

/**
 * The code with which somebody invites others. It is calculated from the account's id, so it never
 * changes.
 */
export function referralCode({ id }: Pick<Account, 'id'>): string {
  const bytes = createHash('sha256').update(`referral/${id}`).digest().subarray(0, 8);
  return [...bytes].map((byte) => LETTERS[byte % LETTERS.length]).join('');
}

/**
 * The code that this person was invited with, in a uniform spelling; null without an invitation.
 */
export const invitedWith = ({ referredBy }: Account): string | null =>
  referredBy.trim().toUpperCase() || null;
