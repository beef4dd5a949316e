import type { PublishedRoute, TrackedUnit } from './corridors';
import type { Place, Point } from './geometry';
import type { RidePayment, TransferOrder } from './payments';
import type { Comfort, Direction, Iso, Polyline, Ms, Url } from './values';

export const ARRIVAL_MODES = ['CORRIDOR', 'DIRECT_DESTINATION'] as const;
export type ArrivalMode = (typeof ARRIVAL_MODES)[number];
export const PICKUP_MODES = ['WALK_TO_PICKUP', 'AUTO_DETOUR'] as const;
export type PickupMode = (typeof PICKUP_MODES)[number];

export interface RideRequest extends RidePayment {
  id: string; // a demo run's begins 'demo-request-'
  status: 'SEARCHING' | 'MATCHED' | 'PICKED_UP' | 'COMPLETED' | 'CANCELLED' | 'EXPIRED' | 'NO_SHOW';
  ridePhase:
    | 'SEARCHING'
    | 'MATCHED'
    | 'DRIVER_NEAR'
    | 'DRIVER_ARRIVED'
    | 'IN_PROGRESS'
    | 'NEAR_DESTINATION'
    | 'COMPLETED'
    | 'CANCELLED'
    | 'EXPIRED'
    | 'NO_SHOW';
  quoteId?: string; // the quote that became this ride: a request without an answer is known by it
  createdAt: Iso;
  completedAt?: Iso;
  expiresAt: Iso; // end of the search
  demo: boolean;
  presentation?: boolean;
  demoUnits?: TrackedUnit[]; // these two: demo runs only
  originLat: number;
  originLng: number;
  originLabel: string;
  destinationLat?: number;
  destinationLng?: number; // neither with a free drop-off
  destinationLabel: string;
  pickupMeetingLat: number;
  pickupMeetingLng: number; // on the corridor; the origin itself with AUTO_DETOUR
  pickupSnapDistanceMeters: number; // from the origin to the corridor
  corridorDropoffLat?: number;
  corridorDropoffLng?: number; // with CORRIDOR and a fixed destination
  arrivalMode: ArrivalMode;
  pickupMode: PickupMode;
  pickupExperience: { mode: RideRequest['pickupMode']; meetingPoint: Place };
  exclusiveRide: boolean;
  comfortPreference: Comfort | 'ANY';
  partySize: number;
  riderCount: number; // equal, 1 to 4
  passengerTripConfirmation: {
    // what the passenger says; it never marks a ride paid
    payment?: { answer: boolean; at: Ms; totalCents: number; method: RidePayment['paymentMethod'] };
    arrival?: { answer: true; at: Ms };
  };
  pickupWaitExpiresAt?: Iso; // from the arrival on: + 120 s, on a reserved ride from its hour
  pickupPossiblyMissed: boolean;
  boardingConfirmedAt?: Iso;
  freeRide?: true; // Kelto pays the fare
  driverRating?: number; // 1 to 5; missing on a completed ride it opens the rating
  endReason?: string; // why others than its passenger ended it without a trip
  quickTarget: QuickTarget;
  matchedJourney?: MatchedJourney; // from the match on, also after the end
}

export interface QuickTarget {
  unitId?: string;
  /** While SEARCHING the unit and journey that the passenger chose; then those that took the ride. */
  journeyId?: string;
  routeId: string;
  targetZoneId: string;
  flexibleDropoff: boolean;
  automaticSelection: boolean;
  automaticComfort?: Comfort | 'ANY'; // rides of the automatic request
  stopRequest: StopNotice | null;
  stopChange: StopChangeProposal | null;
  dropoffVerification: { reportedAt: Iso | null; suggestedAt: Iso | null };
}

export interface MatchedJourney {
  id: string;
  seatsAvailable: number;
  targetZone: { id: string; name: string };
  officialRoutePolyline: Polyline; // in driving order
  officialRouteColor: string;
  stops: { type: 'PICKUP' | 'DROPOFF'; label: string }[]; // this passenger's two
  driver: { id: string; avatarUrl: Url | null; user: { name: string; phone: string } };
  unit: {
    id: string;
    code: string;
    plate: string;
    make: string;
    model: string;
    color: string;
    vehiclePhotoUrl: Url | null;
    lat: number;
    lng: number;
    heading: number;
    lastSeenAt: Iso;
  }; // as in TrackedUnit
}

export interface StopNotice {
  id: string; // the app's noticeId
  status: 'REQUESTED' | 'ACKNOWLEDGED' | 'CANCELLED' | 'CONTINUES'; // active: the first two
  mode: 'NEXT' | 'POINT';
  point?: Point & { along: number }; // POINT only; metres along the direction
  requestedAt: Ms;
}

export interface StopChangeProposal {
  id: string;
  status: 'QUOTED' | 'REQUESTED' | 'ACCEPTED' | 'REJECTED' | 'CANCELLED';
  dest: Place;
  extraCents: number;
  oldTotalCents: number;
  newTotalCents: number;
  seconds: number; // there and back
  expiresAt: Ms;
  paymentPlan?: {
    kind: 'WALLET_EXTRA' | 'CASH_EXTRA';
    method: RidePayment['paymentMethod'];
    exchangeRate: number;
  }; // a ride already paid
  surcharge?: {
    status: 'DUE' | 'PAID';
    method: RidePayment['paymentMethod'];
    cents: number;
    amountVes: number;
  }; // the same, once accepted
  itinerary: { plannedBranches: number; remainingBranchSeconds: number; affectedStops: number };
  otherPassengers: number;
  isUnaffordable?: true; // REJECTED by nobody: the balance fell below the surcharge
}

export type RideQuote =
  | {
      available: false;
      code: 'NO_COMPATIBLE_UNIT' | 'NO_CORRIDOR' | 'DETOUR_LIMIT';
      availabilityStatus?: 'NO_LIVE_UNITS' | 'WAITING_COMPATIBLE_UNIT'; // with NO_COMPATIBLE_UNIT
      coverageAvailable: boolean; // false with NO_CORRIDOR only
      message: string;
      fare?: RideFare; // with NO_COMPATIBLE_UNIT: shown as the base fare
    }
  | {
      available: true;
      coverageAvailable: true;
      quoteId: string;
      demo: boolean; // a demo run: 'demo-quote-…', true
      fare: RideFare;
      quote: { fare: RideFare; expiresAt: Iso; pricingVersion: string }; // one version for all: 'KELTO_FLAT_V25_1'
      quickTarget: {
        unitId?: string;
        journeyId?: string;
        targetZoneId?: string;
        flexibleDropoff: boolean;
      }; // echo of the request
      automaticSelection?: { unitId: string; journeyId: string }; // automatic request
      pickupChoiceRequired: boolean; // over 25 m off the line, and 4 seats or private
      pickupOptions: [QuoteOption, QuoteOption];
      destinationOptions: [QuoteOption, QuoteOption]; // the order of `mode` below
      pickupMeetingLat: number;
      pickupMeetingLng: number;
      pickupCorridorLat: number;
      pickupCorridorLng: number;
      pickupAccessMeters: number;
      pickupWalkMeters: number;
      pickupWalkMinutes: number;
      pickupDetourMeters: number;
      dropoffAccessMeters: number; // 0 with a free drop-off
      compatibleRoute: { id: string; code: string; name: string; polyline: Polyline };
      selectedVehicle?: {
        driverName: string;
        unit: { code: string; availableSeats: number };
        targetZone: { name: string };
        airConditioningEnabled: boolean;
      }; // aimed and automatic
    };

export interface RideFare {
  totalUsd: number; // corridor + direct
  totalVes: number;
  exchangeRate: number;
  corridorUsd: number; // a night or holiday surcharge is inside
  baseFarePerSeatUsd: number;
  pickupExtraUsd: number;
  dropoffExtraUsd: number;
  directExtraUsd: number; // pickup + drop-off
  timeSurchargePercent: number;
  timeSurchargeKind: 'NIGHT' | 'HOLIDAY' | null; // 0, null: none
}

export interface QuoteOption {
  mode: PickupMode | ArrivalMode;
  available: boolean;
  reason?: 'EXCLUSIVE_PICKUP_REQUIRED' | 'DETOUR_LIMIT'; // when not available
  walkDistanceMeters: number;
  walkDurationMinutes: number;
  detourMeters: number;
  detourMinutes: number;
  extraUsd: number; // 0, never missing
  vehicleEtaMinutes?: number; // pickups, when a vehicle comes
  meetingPoint: Place;
}

export type RidePaymentOrder =
  | { status: 'NOT_AVAILABLE' | 'NOT_REQUIRED' }
  | (TransferOrder & { requestId: string; paidAt: Iso | null });

export interface NextInterest {
  routeId: string;
  targetZoneId: string;
  seats: number;
  comfort: Comfort | 'ANY';
  expiresAt: Ms;
  unitId?: string; // once a vehicle was found
  notified: boolean;
}

export interface DemoSession {
  runId: string;
  scope: 'PUBLIC' | 'INDIVIDUAL';
  presentation: boolean;
  route: PublishedRoute; // its `targetZoneId`s: 'demo:published:' + the direction's id
  direction: Direction | 'BOTH';
  startedAt?: Ms; // without one, from when the app first saw the run
  expiresAt: Ms;
  fleet?: (TrackedUnit & { demoEtaSpeed: number })[]; // without a list the app moves vehicles itself
  speed: number; // km/h
  seats: number;
  comfort: Comfort;
}
