import type { ApplicationStatus, DocumentKind, DriverApplication } from '@/domain/drivers';

/** The driver side of an account. It exists from the approval on. */
export interface Driver {
  documentId: string;
  city: string;
  address: string;
  emergencyPhone: string;
  /** A file of the picture store; passengers recognise their driver by it. */
  picture: string | null;
  requestedRouteId: string | null;
  /** Where Kelto sends what the driver earned; none before the driver names it. */
  payout?: PayoutAccount;
  /** When the profile's data last changed: an open form takes over the data of a newer record. */
  updatedAt: number;
}

/** What the driver side of an account begins with. */
export const NEW_DRIVER: Omit<
  Driver,
  'documentId' | 'city' | 'address' | 'emergencyPhone' | 'updatedAt'
> = { picture: null, requestedRouteId: null };

/** As the driver typed it. */
export interface PayoutAccount {
  bankCode: string;
  phone: string;
  documentId: string;
  holderName: string;
}

export interface Vehicle {
  make: string;
  model: string;
  year: number;
  color: string;
  plate: string;
  capacity: number;
  hasAirConditioning: boolean;
}

export type SentStatus = Exclude<ApplicationStatus, 'NOT_STARTED'>;

type Sent = NonNullable<DriverApplication['application']>;

/** What a person sent in order to become a driver. */
export interface Application {
  status: SentStatus;
  personal: Sent['personalData'];
  license: Sent['licenseData'];
  vehicle: Vehicle;
  payout: PayoutAccount;
  /** Files of the picture store that belong to the application alone. */
  documents: Partial<Record<DocumentKind, string>>;
  reviewComment: string;
  changesRequested: string[];
  /** When its review goes on by itself; null once somebody has decided. */
  nextStepAt: number | null;
}

/** The fields that applications of earlier editions may lack. */
export const BARE_APPLICATION = {
  license: { number: '', type: '3ra', expiresAt: '' },
  payout: { bankCode: '', phone: '', documentId: '', holderName: '' },
  documents: {},
  nextStepAt: null,
} as const satisfies Partial<Application>;
