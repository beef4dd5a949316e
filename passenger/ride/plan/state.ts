import { subscribeWithSelector } from 'zustand/middleware';
import { createStore } from 'zustand/vanilla';

import { serviceNow } from '@/core/api/serviceTime';
import type { Coordinates } from '@/domain/coordinates';
import type { DirectionsRoute } from '@/domain/directions';
import type { SavedPlace } from '@/domain/passengers';
import type { DemoSession, PickupMode } from '@/domain/rides';
import type { PaymentMethod } from '@/domain/tripPayment';
import type { Comfort } from '@/domain/values';
import type { RecentPlace } from '@/passenger/trayectos/places/ridePlaces';

import { DEFAULT_POINT } from '../places';
import { type PlannerParams, readPlannerParams } from './params';
import type { Quote } from './quote';

export interface PlannerPlace extends Coordinates {
  /** Shown to the passenger. */
  label: string;
  /** Sent to the service. */
  address: string;
  placeId?: string;
}

export interface PlaceSuggestion {
  placeId: string;
  description: string;
  mainText: string;
  secondaryText?: string;
}

export type Step = 1 | 2 | 3 | 4;

export interface PlanState {
  /** Whether the plan belongs to the screen that requests a vehicle chosen on the map. */
  isDirect: boolean;
  userId: string;
  params: PlannerParams;
  /** The trial run that this screen belongs to. */
  demo: DemoSession | null;
  savedPlaces: readonly SavedPlace[];
  recent: readonly RecentPlace[];
  /** Null until it is known. */
  balanceUsd: number | null;
  /** Whether Kelto pays for the next ride if the passenger chooses to pay with their balance. */
  hasFreeRide: boolean;
  exchangeRate: number | null;
  nowMs: number;

  origin: Coordinates;
  originLabel: string;
  /** The pickup was chosen on the map, so the phone's position doesn't replace it. */
  originIsPinned: boolean;
  originIsKnown: boolean;
  isLocating: boolean;

  query: string;
  suggestions: readonly PlaceSuggestion[];
  isSuggesting: boolean;
  /** Why there are no suggestions, although the passenger has typed something. */
  searchProblem: string;
  destination: PlannerPlace | null;
  route: DirectionsRoute | null;
  isRouting: boolean;

  /** What the screen shows while there is no ride. */
  stage: 'PLANNING' | 'READY' | 'SEARCHING';
  step: Step;
  rideType: 'SHARED' | 'PRIVATE';
  partySize: number;
  comfort: Comfort | 'ANY';
  arrivalMode: 'CORRIDOR' | 'DIRECT';
  pickupChoice: PickupMode | null;
  paymentMethod: PaymentMethod | null;
  /**
   * Whether the passenger has chosen how to pay. If so, the method of their last ride isn't filled
   * in.
   */
  paymentIsChosen: boolean;

  quote: Quote | null;
  isQuoting: boolean;
  quotedKey: string;
  /** Why the last request for a price failed. */
  quoteFailure: string;
  meetingMapIsOpen: boolean;
  pickupQuestionIsOpen: boolean;

  isRequesting: boolean;
  /** A request was sent, and it isn't known yet whether it has become a ride. */
  isUnconfirmed: boolean;
  /**
   * The quote of that request, if the passenger has given up the search. Its ride is cancelled as
   * soon as it is known.
   */
  givenUpQuoteId: string | null;
  termsAreAsked: boolean;
  /** A message for the passenger, or "". */
  message: string;

  saveFormIsOpen: boolean;
  saveName: string;
  isSaving: boolean;
}

export const NO_DESTINATION = {
  destination: null,
  route: null,
  quote: null,
  quotedKey: '',
  quoteFailure: '',
  isQuoting: false,
  pickupChoice: null,
  pickupQuestionIsOpen: false,
  stage: 'PLANNING',
  step: 1,
  saveFormIsOpen: false,
  saveName: '',
} as const satisfies Partial<PlanState>;

/** The choices for a single ride, with the values that every new plan starts with. */
export const NO_CHOICES = {
  paymentMethod: null,
  paymentIsChosen: false,
  partySize: 1,
  rideType: 'SHARED',
  comfort: 'ANY',
  arrivalMode: 'CORRIDOR',
} as const satisfies Partial<PlanState>;

export const createPlanStore = (isDirect: boolean, userId: string) =>
  createStore<PlanState>()(subscribeWithSelector(() => atFirst(isDirect, userId)));

export type PlanStore = ReturnType<typeof createPlanStore>;

const atFirst = (isDirect: boolean, userId: string): PlanState => ({
  isDirect,
  userId,
  params: readPlannerParams({}),
  demo: null,
  savedPlaces: [],
  recent: [],
  balanceUsd: null,
  hasFreeRide: false,
  exchangeRate: null,
  nowMs: serviceNow(),
  origin: DEFAULT_POINT,
  originLabel: 'Tu ubicación',
  originIsPinned: false,
  originIsKnown: false,
  isLocating: true,
  query: '',
  suggestions: [],
  searchProblem: '',
  isSuggesting: false,
  isRouting: false,
  ...NO_DESTINATION,
  ...NO_CHOICES,
  meetingMapIsOpen: false,
  isRequesting: false,
  isUnconfirmed: false,
  givenUpQuoteId: null,
  termsAreAsked: false,
  message: '',
  isSaving: false,
});
