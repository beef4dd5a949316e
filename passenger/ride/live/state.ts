import { subscribeWithSelector } from 'zustand/middleware';
import { createStore } from 'zustand/vanilla';

import { serviceNow } from '@/core/api/serviceTime';
import type { Coordinates } from '@/domain/coordinates';
import type { DirectionsRoute } from '@/domain/directions';
import type { RidePaymentOrder, RideRequest } from '@/domain/rides';

import type { DriverEta } from '../walk/driverEta';
import type { WalkingGuidance } from '../walk/walkingGuidance';

/** Why a ride ended without a trip: the planner goes on from there. */
export interface RideEnd {
  rideId: string;
  reason: 'CANCELLED' | 'EXPIRED' | 'NO_SHOW' | 'GONE';
  /** What had been paid lies in the passenger's balance now. */
  isRefunded: boolean;
}

/** Where the passenger was while waiting for this ride. */
export interface PickupFix {
  rideId: string;
  point: Coordinates;
  /** Milliseconds since the epoch, the service's time. */
  at: number;
}

export interface EmergencyCase {
  supportTicketId?: string;
  emergencyPhone?: string;
}

/** Drawn by the screen in front, one above the other. */
export type RideDialog = 'cancel' | 'identity' | 'rating' | 'safety' | 'payment';

export interface LiveRideState {
  ride: RideRequest | null;
  /** When the service last told of the ride, by the service's clock. */
  toldAt: number;
  /** Rides that must never show again, with why: ended without a trip, or "" when the passenger closed them. */
  over: ReadonlyMap<string, string>;
  end: RideEnd | null;
  /** The quote of the last search that was given up after its request had gone out: its ride may still come. */
  givenUpQuoteId: string | null;
  /** One line for the passenger. */
  message: string;
  /** The service tells of changes by itself. */
  isLive: boolean;
  nowMs: number;
  /** A screen with the ride is in front. */
  isSeen: boolean;

  fix: PickupFix | null;
  autoBoardingRideId: string | null;

  order: RidePaymentOrder | null;
  orderIsLoading: boolean;
  orderError: string;
  paidNoticeIsWanted: boolean;

  /** The way on foot, and what the meeting point is called. */
  walk: WalkingGuidance;
  walkMapIsFree: boolean;
  /** When the vehicle should be at the meeting point. */
  eta: DriverEta | null;
  tripRoute: DirectionsRoute | null;

  dialogs: readonly RideDialog[];
  /** The driver waits, and the passenger hasn't put the news away. */
  arrivalIsTold: boolean;
  cancelReason: CancelReason | '';
  cancelling: boolean;
  rating: number;
  comment: string;
  ratingIsSent: boolean;
  sos: { rideId: string; answer: EmergencyCase | null; error: string } | null;
  sosIsSent: boolean;
  favoriteDriverIds: readonly string[];
  favoriteIsSent: boolean;
}

export type CancelReason =
  | 'DRIVER_PASSED'
  | 'DRIVER_NOT_ARRIVED'
  | 'VEHICLE_NOT_FOUND'
  | 'DELAY'
  | 'PERSONAL'
  | 'OTHER';

/** What a rating begins with. */
export const BEST_RATING = 5;

export const createLiveRideStore = () =>
  createStore<LiveRideState>()(subscribeWithSelector(() => atFirst()));

export type LiveRideStore = ReturnType<typeof createLiveRideStore>;

const atFirst = (): LiveRideState => ({
  ride: null,
  toldAt: 0,
  over: new Map(),
  end: null,
  givenUpQuoteId: null,
  message: '',
  isLive: false,
  nowMs: serviceNow(),
  isSeen: false,
  fix: null,
  autoBoardingRideId: null,
  order: null,
  orderIsLoading: false,
  orderError: '',
  paidNoticeIsWanted: false,
  walk: { meetingPointLabel: '' },
  walkMapIsFree: false,
  eta: null,
  tripRoute: null,
  dialogs: [],
  arrivalIsTold: false,
  cancelReason: '',
  cancelling: false,
  rating: BEST_RATING,
  comment: '',
  ratingIsSent: false,
  sos: null,
  sosIsSent: false,
  favoriteDriverIds: [],
  favoriteIsSent: false,
});
