import { subscribeWithSelector } from 'zustand/middleware';
import { createStore } from 'zustand/vanilla';

import { serviceNow } from '@/core/api/serviceTime';
import type { Coordinates } from '@/domain/coordinates';
import type { DirectionsRoute } from '@/domain/directions';
import type { SavedPlace } from '@/domain/passengers';
import type { DemoSession, PickupMode } from '@/domain/rides';
import type { PaymentMethod } from '@/domain/tripPayment';
import type { Comfort } from '@/domain/values';

import { DEFAULT_POINT } from '../places';
import { type PlannerParams, readPlannerParams } from './params';
import type { Quote } from './quote';

export interface PlannerPlace extends Coordinates {
  /** As the passenger reads it. */
  label: string;
  /** As the service is told it. */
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
  /** The screen of a request for a vehicle that was chosen on the map. */
  isDirect: boolean;
  userId: string;
  params: PlannerParams;
  /** The trial run that this screen belongs to. */
  demo: DemoSession | null;
  savedPlaces: readonly SavedPlace[];
  recent: readonly string[];
  /** Null until it is known. */
  balanceUsd: number | null;
  /** Whether Kelto pays the next ride, if the passenger chooses to pay by balance. */
  hasFreeRide: boolean;
  exchangeRate: number | null;
  nowMs: number;

  origin: Coordinates;
  originLabel: string;
  /** Chosen on the map: the phone's position doesn't replace it. */
  originIsPinned: boolean;
  originIsKnown: boolean;
  isLocating: boolean;

  query: string;
  suggestions: readonly PlaceSuggestion[];
  isSuggesting: boolean;
  /** Why there is nothing to choose from, although words were typed. */
  searchProblem: string;
  destination: PlannerPlace | null;
  route: DirectionsRoute | null;
  isRouting: boolean;

  /** What the screen shows while no ride is there. */
  stage: 'PLANNING' | 'READY' | 'SEARCHING';
  step: Step;
  rideType: 'SHARED' | 'PRIVATE';
  partySize: number;
  comfort: Comfort | 'ANY';
  arrivalMode: 'CORRIDOR' | 'DIRECT';
  pickupChoice: PickupMode | null;
  paymentMethod: PaymentMethod | null;
  /** The passenger has chosen the way to pay: that of last time no longer replaces it. */
  paymentIsChosen: boolean;

  quote: Quote | null;
  isQuoting: boolean;
  quotedKey: string;
  /** Why the last question for the price brought none. */
  quoteFailure: string;
  meetingMapIsOpen: boolean;
  pickupQuestionIsOpen: boolean;

  isRequesting: boolean;
  /** A request went out, and nobody knows yet whether it became a ride. */
  isUnconfirmed: boolean;
  /** The quote of that request, if its search was given up: the ride that came of it is cancelled once it is known. */
  givenUpQuoteId: string | null;
  termsAreAsked: boolean;
  /** One line for the passenger. */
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
} as const satisfies Partial<PlanState>;

/** What a passenger chooses for one ride: the next one begins with these again. */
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
  saveFormIsOpen: false,
  saveName: '',
  isSaving: false,
});
