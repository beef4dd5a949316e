import { subscribeWithSelector } from 'zustand/middleware';
import { createStore } from 'zustand/vanilla';

import { serviceNow } from '@/core/api/serviceTime';
import type { Coordinates } from '@/domain/coordinates';
import type { DirectionsRoute } from '@/domain/directions';
import type { CancelReason, RidePaymentOrder, RideRequest } from '@/domain/rides';

import type { DriverEta } from '../walk/driverEta';
import type { WalkingGuidance } from '../walk/walkingGuidance';

/** How a ride ended without a trip. The planner continues from there. */
export interface RideEnd {
  rideId: string;
  reason: 'CANCELLED' | 'EXPIRED' | 'NO_SHOW' | 'GONE';
  /** Whether the money for the ride has been returned to the passenger's balance. */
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

/**
 * The dialogs of a ride. Several can be open, one above the other. The screen in front shows them.
 */
export type RideDialog = 'cancel' | 'identity' | 'rating' | 'safety' | 'payment';

export interface LiveRideState {
  ride: RideRequest | null;
  /** When the latest record of the ride arrived, in the service's time. */
  toldAt: number;
  /**
   * Rides that late answers must not bring back to the screen, by id. The value is the message
   * about how the ride ended without a trip, or "" for a finished trip that the passenger has
   * closed.
   */
  over: ReadonlyMap<string, string>;
  end: RideEnd | null;
  /**
   * The quote of the last search that the passenger left after its request had been sent. Its ride
   * may still appear.
   */
  givenUpQuoteId: string | null;
  /** A message for the passenger, or an empty text. */
  message: string;
  /** Whether live updates arrive. Without them, the ride is polled more often. */
  isLive: boolean;
  nowMs: number;
  /** Whether a screen with the ride is in front. */
  isSeen: boolean;

  fix: PickupFix | null;
  autoBoardingRideId: string | null;

  order: RidePaymentOrder | null;
  orderIsLoading: boolean;
  orderError: string;
  paidNoticeIsWanted: boolean;

  /** The walking route to the meeting point, and the name of that place. */
  walk: WalkingGuidance;
  walkMapIsFree: boolean;
  /** When the vehicle should reach the meeting point. */
  eta: DriverEta | null;
  tripRoute: DirectionsRoute | null;

  dialogs: readonly RideDialog[];
  /**
   * Whether to show that the driver is waiting. False again once the passenger has dismissed it.
   */
  arrivalIsShown: boolean;
  cancelReason: CancelReason | '';
  cancelling: boolean;
  rating: number;
  comment: string;
  isSendingRating: boolean;
  sos: { rideId: string; answer: EmergencyCase | null; error: string } | null;
  isSendingSos: boolean;
  favoriteDriverIds: readonly string[];
  isSendingFavorite: boolean;
}

/** The rating that is selected at first. */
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
  arrivalIsShown: false,
  cancelReason: '',
  cancelling: false,
  rating: BEST_RATING,
  comment: '',
  isSendingRating: false,
  sos: null,
  isSendingSos: false,
  favoriteDriverIds: [],
  isSendingFavorite: false,
});
