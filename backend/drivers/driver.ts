import type { ApplicationStatus, DocumentKind, DriverApplication } from '@/domain/drivers';

/** The driver's part of an account. It exists once the application is approved. */
export interface Driver {
  documentId: string;
  city: string;
  address: string;
  emergencyPhone: string;
  /** The name of a file in the picture store. Passengers recognise their driver by this photo. */
  picture: string | null;
  requestedRouteId: string | null;
  /**
   * The bank account to which Kelto sends the driver's earnings. It is first taken from their
   * application, so only simulated drivers have none.
   */
  payout?: PayoutAccount;
  /** When the profile last changed. An open form takes over the data of a newer record. */
  updatedAt: number;
}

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

/** An application to become a driver. */
export interface Application {
  status: SentStatus;
  personal: Sent['personalData'];
  license: Sent['licenseData'];
  vehicle: Vehicle;
  payout: PayoutAccount;
  /**
   * The names of files in the picture store, which belong only to the application. Of these,
   * passengers see only the vehicle from the front (`vehiclePhotoOf`).
   */
  documents: Partial<Record<DocumentKind, string>>;
  reviewComment: string;
  changesRequested: string[];
  /** When the next step of the simulated review is due; null once somebody has decided. */
  nextStepAt: number | null;
}
