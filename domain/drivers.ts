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
  units: DriverUnit[]; // always in the same order; at most one is at work
  city: string;
  address: string;
  documentId: string;
  emergencyPhone: string;
  requestedRouteId: string | null;
  avatarUrl: Url | null;
  profilePhotoUrl: Url | null; // equal to the other four photo fields of this record
  updatedAt: Iso; // when the personal data last changed; an open form is then filled again
}

export interface DriverReputation {
  ratingCount: number;
  ratingAverage: number;
  passengerRating: number; // equal to `ratingAverage`
  completedTrips: number;
  completedJourneys: number;
  cancelledJourneys: number;
  isNew: boolean;
  reliabilityPct: number;
  memberDays: number;
  levelKey: string;
  levelName: string;
  commissionLabel: string; // equal to `levelName`
  commissionPercent: number; // the `percent` of exactly one tier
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
  } | null; // null at the highest level; a condition whose `…Remaining` is 0 is met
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
  canResubmit: boolean; // true only with CHANGES_REQUIRED and REJECTED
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
    // What the driver has sent. Missing until they first apply.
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
    allowResubmit: boolean; // equal to `canResubmit`; otherwise two screens lead to each other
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
