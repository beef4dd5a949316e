import type { DOCUMENT_KINDS, LicenseGrade } from './driverApplication';
import type { DriverUnit, MotionStats } from './units';
import type { Badge, Day, Iso, Url } from './values';

/** GET /driver/me. */
export interface DriverRecord {
  approved: true;
  user: {
    name: string;
    email: string;
    phone: string;
    avatarUrl: Url | null;
    profilePhotoUrl: Url | null;
    clientProfile: { avatarUrl: Url | null };
  };
  units: DriverUnit[]; // stable order, at most one at work
  city: string;
  address: string;
  documentId: string;
  emergencyPhone: string;
  requestedRouteId: string | null;
  avatarUrl: Url | null;
  profilePhotoUrl: Url | null; // the driver's own photo, five times the same
  updatedAt: Iso; // moves with these texts only: an open form takes over a newer record
}

export interface DriverReputation {
  ratingCount: number;
  ratingAverage: number;
  passengerRating: number; // the last two are equal
  completedTrips: number;
  completedJourneys: number;
  cancelledJourneys: number;
  isNew: boolean;
  reliabilityPct: number;
  memberDays: number;
  levelKey: string;
  levelName: string;
  commissionLabel: string; // the last two are equal
  commissionPercent: number; // `percent` of exactly one tier
  debtLimitUsd: number;
  pickupReports: number;
  pickupConfirmed: number;
  tiers: {
    key: string;
    label: string;
    percent: number;
    minTrips: number;
    minScore: number;
    minRatings: number;
    minReliability: number;
    minDays: number;
    debtLimitUsd: number;
  }[];
  nextTier: {
    key: string;
    label: string;
    commissionPercent: number;
    debtLimitUsd: number;
    minTrips: number;
    minScore: number;
    minRatings: number;
    minReliability: number;
    minDays: number;
    tripsRemaining: number;
    ratingsRemaining: number;
    scoreRemaining: number;
    reliabilityRemaining: number;
    daysRemaining: number;
  } | null; // remaining 0: met. null at the top
  badges: Badge[];
}

export type ApplicationStatus =
  | 'NOT_STARTED'
  | 'SUBMITTED'
  | 'UNDER_REVIEW'
  | 'CHANGES_REQUIRED'
  | 'APPROVED'
  | 'REJECTED';

export type DocumentKind = (typeof DOCUMENT_KINDS)[number];

export interface DriverApplication {
  status: ApplicationStatus;
  approved: boolean;
  driverProfile: { approved: boolean };
  canResubmit: boolean; // CHANGES_REQUIRED and REJECTED only
  prefill: {
    name: string;
    email: string;
    phone: string;
    documentId: string;
    birthDate: Day | '';
    state: string;
    city: string;
    address: string;
    emergencyPhone: string;
    avatarUrl: Url | null;
  };
  application?: {
    // from the first send on
    personalData: {
      documentId: string;
      birthDate: Day;
      state: string;
      city: string;
      address: string;
      emergencyPhone: string;
    };
    licenseData: { number: string; type: LicenseGrade['value']; expiresAt: Day };
    vehicleData: {
      make: string;
      model: string;
      year: number;
      color: string;
      plate: string;
      capacity: number;
      hasAirConditioning: boolean;
    };
    payoutData: { bankCode: string; phone: string; documentId: string; holderName: string };
    documents: Partial<Record<DocumentKind, Url>>;
    reviewComment: string;
    changesRequested: string[];
    allowResubmit: boolean; // equal to canResubmit, or the user runs in a circle
  };
}

export interface DriverActivity {
  periodDays: 30;
  sessions: number;
  activeMinutes: number;
  distanceKm: number;
  daysWorked: number;
  averageMinutes: number;
  weekly: { date: Day; label: string; minutes: number }[]; // seven days, oldest first; 'Lun'
  keltoMotion: MotionStats;
}
