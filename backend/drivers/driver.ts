import type { ApplicationStatus } from '@/domain/drivers';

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
  /** Moves with profile data only: an open form takes over the data of a newer record. */
  updatedAt: number;
}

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

/** What a person sent in order to become a driver. */
export interface Application {
  status: SentStatus;
  personal: { documentId: string; city: string; address: string; emergencyPhone: string };
  vehicle: Vehicle;
  reviewComment: string;
  changesRequested: string[];
}
