import type { Badge, Day, Iso, Url } from './values';

/** The app merges this into the SessionUser, so it must never have an id, a role or a status. */
export interface ClientProfile {
  name: string;
  email: string;
  phone: string;
  documentId: string;
  birthDate: Day | '';
  city: string;
  address: string;
  emergencyPhone: string;
  avatarUrl: Url | null;
}

export interface ClientReputation {
  score: number;
  label: string;
  isNew: boolean;
  reliabilityPct: number;
  completedTrips: number;
  cancellations: number;
  ratingAverage: number;
  ratingCount: number; // 0 without ratings
  badges: Badge[];
  explanation: string;
}

export interface SavedPlace {
  id: string;
  label: string;
  address: string;
  kind: 'HOME' | 'WORK' | 'CUSTOM';
  placeId?: string;
  lat?: number;
  lng?: number;
}

export interface FavoriteDriver {
  id: string;
  name: string;
  approved: true;
  city: string;
  unit?: { plate: string; code: string };
}

export interface CompletedTrip {
  id: string;
  originLabel: string;
  destinationLabel: string;
  createdAt: Iso;
  completedAt: Iso;
  partySize: number;
  fareUsd: number;
  driver: { id: string; name: string; isFavorite: boolean };
  unit: { plate: string; code: string };
}

export interface Referrals {
  code: string; // A-Z, 0-9; each account has its own
  availableFreeRides: number;
  earnedFreeRides: number;
  redeemedFreeRides: number;
  invites: {
    id: string;
    name: string;
    status: 'PENDING' | 'QUALIFIED';
    registeredAt: Iso;
    qualifiedAt?: Iso;
  }[];
}

/** Which notifications a passenger wants, and how. */
export interface PassengerPreferences {
  nearby: boolean;
  /**
   * Whether push messages are sent. Without them, the notification centre still lists everything.
   */
  alerts: boolean;
  quiet: boolean;
}

export const NEW_PREFERENCES: PassengerPreferences = { nearby: true, alerts: true, quiet: false };
