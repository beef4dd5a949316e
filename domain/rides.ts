import type { PublishedRoute, TrackedUnit } from './corridors';
import type { Place, Point } from './geometry';
import type { RidePayment, TransferOrder } from './payments';
import type { Comfort, Direction, Iso, Polyline, Ms, Url } from './values';

export const ARRIVAL_MODES = ['CORRIDOR', 'DIRECT_DESTINATION'] as const;
export type ArrivalMode = (typeof ARRIVAL_MODES)[number];
export const PICKUP_MODES = ['WALK_TO_PICKUP', 'AUTO_DETOUR'] as const;
export type PickupMode = (typeof PICKUP_MODES)[number];
/** In the order in which passengers see them. */
export const CANCEL_REASONS = [
  'DRIVER_PASSED',
  'DRIVER_NOT_ARRIVED',
  'VEHICLE_NOT_FOUND',
  'DELAY',
  'PERSONAL',
  'OTHER',
] as const;
export type CancelReason = (typeof CANCEL_REASONS)[number];

/**
 * Everything that a passenger chooses about a ride besides where it goes. If the app doesn't pass
 * one of these on, it is lost without an error.
 */
export interface PassengerWishes {
  partySize: number; // 1 to 4
  exclusiveRide: boolean;
  comfortPreference: Comfort | 'ANY';
  pickupMode: PickupMode;
  arrivalMode: ArrivalMode;
}

/** What the app sends to ask for the price of a ride that starts now. */
export interface QuoteQuestion extends PassengerWishes {
  city: string;
  originLat: number;
  originLng: number;
  originLabel: string;
  destinationLat?: number; // missing with a free drop-off
  destinationLng?: number;
  destinationLabel?: string;
  flexibleDropoff?: boolean;
  quickUnitId?: string; // these three: a vehicle that the passenger chose
  quickJourneyId?: string;
  quickTargetZoneId?: string;
  automaticRouteId?: string; // these three: the next vehicle of a trayecto
  automaticTargetZoneId?: string;
  automaticExcludeUnitId?: string;
  demoRunId?: string;
}

export interface RideRequest extends RidePayment, PassengerWishes {
  id: string; // in a trial run it begins with 'demo-request-'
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
  /**
   * The quote that became this ride. If the response to a request is lost, the app finds the ride
   * by it.
   */
  quoteId?: string;
  createdAt: Iso;
  completedAt?: Iso;
  expiresAt: Iso; // end of the search
  demo: boolean;
  presentation?: boolean; // only in trial runs, like `demoUnits`
  demoUnits?: TrackedUnit[];
  originLat: number;
  originLng: number;
  originLabel: string;
  destinationLat?: number; // missing with a free drop-off
  destinationLng?: number;
  destinationLabel: string;
  pickupMeetingLat: number; // a place on the line, or with AUTO_DETOUR the origin itself
  pickupMeetingLng: number;
  pickupSnapDistanceMeters: number; // from the origin to the meeting point
  corridorDropoffLat?: number; // only with CORRIDOR and a fixed destination
  corridorDropoffLng?: number;
  pickupExperience: { mode: RideRequest['pickupMode']; meetingPoint: Place };
  riderCount: number; // equal to `partySize`
  passengerTripConfirmation: {
    // What the passenger says; it never marks a ride as paid.
    payment?: { answer: boolean; at: Ms; totalCents: number; method: RidePayment['paymentMethod'] };
    arrival?: { answer: true; at: Ms };
  };
  /** Two minutes after the vehicle's arrival, or after the reserved hour when that is later. */
  pickupWaitExpiresAt?: Iso;
  pickupPossiblyMissed: boolean;
  boardingConfirmedAt?: Iso;
  freeRide?: true; // Kelto pays the fare
  driverRating?: number; // 1 to 5; while it is missing on a completed ride, the app asks for it
  endReason?: string; // why somebody other than the passenger ended the ride without a trip
  quickTarget: QuickTarget;
  matchedJourney?: MatchedJourney; // from the moment a driver takes the ride; it stays when the ride is over
}

export interface QuickTarget {
  /** The unit that is asked alone or first. Once a driver has taken the ride, that driver's. */
  unitId?: string;
  journeyId?: string; // from the moment a driver takes the ride
  routeId: string;
  targetZoneId: string;
  flexibleDropoff: boolean;
  automaticSelection: boolean;
  automaticComfort?: Comfort | 'ANY'; // only on rides that the automatic search asked for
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
  stops: { type: 'PICKUP' | 'DROPOFF'; label: string }[]; // the two of this passenger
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
  id: string; // the `noticeId` that the app sent
  status: 'REQUESTED' | 'ACKNOWLEDGED' | 'CANCELLED' | 'CONTINUES'; // it counts in the first two
  mode: 'NEXT' | 'POINT';
  point?: Point & { along: number }; // only with POINT; `along`: metres from the direction's beginning
  requestedAt: Ms;
  /**
   * Whether the driver is asked again at the marked point, because they have already answered before
   * it, for example at a traffic light. False once they have been asked there.
   */
  isAskedAgain?: boolean;
  /** Whether they answered before the marked point that the passenger was still aboard. */
  isStillAboard?: boolean;
}

export interface StopChangeProposal {
  id: string;
  status: 'QUOTED' | 'REQUESTED' | 'ACCEPTED' | 'REJECTED' | 'CANCELLED';
  dest: Place;
  extraCents: number;
  oldTotalCents: number;
  newTotalCents: number;
  seconds: number; // how long the detour takes, there and back
  expiresAt: Ms;
  /** How the surcharge would be paid, if the ride itself is already paid. */
  paymentPlan?: {
    kind: 'WALLET_EXTRA' | 'CASH_EXTRA';
    method: RidePayment['paymentMethod'];
    exchangeRate: number;
  };
  /** The surcharge of a ride that was paid before, once the driver has accepted the new stop. */
  surcharge?: {
    status: 'DUE' | 'PAID';
    method: RidePayment['paymentMethod'];
    cents: number;
    amountVes: number;
  };
  itinerary: { plannedBranches: number; remainingBranchSeconds: number; affectedStops: number };
  otherPassengers: number;
  isUnaffordable?: true; // REJECTED though the driver accepted: the passenger's balance was too low
  isUnanswered?: true; // REQUESTED, but the time is over, and the passenger has been told so
}

export type RideQuote =
  | {
      available: false;
      code: 'NO_COMPATIBLE_UNIT' | 'NO_CORRIDOR' | 'DETOUR_LIMIT' | 'WALK_TIMING';
      /** Only with NO_COMPATIBLE_UNIT. Missing if a chosen vehicle can't come, since others may. */
      availabilityStatus?: 'NO_LIVE_UNITS' | 'WAITING_COMPATIBLE_UNIT';
      coverageAvailable: boolean; // false only with NO_CORRIDOR
      message: string;
      fare?: RideFare; // with NO_COMPATIBLE_UNIT and WALK_TIMING; the app shows it as the base fare
      // Only with WALK_TIMING:
      pickupOptions?: [QuoteOption, QuoteOption];
      destinationOptions?: [QuoteOption, QuoteOption];
      dropoffAccessMeters?: number;
    }
  | {
      available: true;
      coverageAvailable: true;
      availabilityStatus?: 'WAITING_COMPATIBLE_UNIT'; // no suitable vehicle is coming yet
      quoteId: string;
      demo: boolean; // true in a trial run, whose `quoteId` begins with 'demo-quote-'
      fare: RideFare;
      quote: { fare: RideFare; expiresAt: Iso; pricingVersion: string }; // always 'KELTO_FLAT_V25_1'
      quickTarget: {
        unitId?: string;
        journeyId?: string;
        targetZoneId?: string;
        flexibleDropoff: boolean;
      }; // as the request named it
      automaticSelection?: { unitId: string; journeyId: string }; // the vehicle that an automatic search found
      pickupChoiceRequired: boolean; // the origin is over 25 m off the line, and a vehicle may come to it
      pickupOptions: [QuoteOption, QuoteOption];
      destinationOptions: [QuoteOption, QuoteOption]; // CORRIDOR first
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
      }; // when the passenger or the automatic search chose a vehicle
    };

export interface RideFare {
  totalUsd: number; // `corridorUsd` and `directExtraUsd` together
  totalVes: number;
  exchangeRate: number;
  corridorUsd: number; // with the surcharge for night or holiday
  baseFarePerSeatUsd: number;
  pickupExtraUsd: number;
  dropoffExtraUsd: number;
  directExtraUsd: number; // the extras for pickup and drop-off together
  timeSurchargePercent: number; // 0 without a surcharge
  timeSurchargeKind: 'NIGHT' | 'HOLIDAY' | null;
}

export interface QuoteOption {
  mode: PickupMode | ArrivalMode;
  available: boolean;
  reason?: 'EXCLUSIVE_PICKUP_REQUIRED' | 'DETOUR_LIMIT' | 'WALK_TIMING'; // why it isn't available
  walkDistanceMeters: number;
  walkDurationMinutes: number;
  detourMeters: number;
  detourMinutes: number;
  extraUsd: number; // the price of the detour; 0 without one
  vehicleEtaMinutes?: number; // only on pickups for which a vehicle was found
  meetingPoint: Place;
}

export type RidePaymentOrder =
  | { status: 'NOT_AVAILABLE' | 'NOT_REQUIRED' }
  | (TransferOrder & { requestId: string; paidAt: Iso | null });

export interface NextInterest {
  routeId: string;
  targetZoneId: string;
  lat: number; // where the passenger waits
  lng: number;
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
  route: PublishedRoute; // its `targetZoneId`s are 'demo:published:' with the direction's id
  direction: Direction | 'BOTH';
  startedAt?: Ms; // when it is missing, the run begins when the app first sees it
  expiresAt: Ms;
  fleet?: (TrackedUnit & { demoEtaSpeed: number })[]; // when it is missing, the app moves vehicles of its own
  speed: number; // km/h
  seats: number;
  comfort: Comfort;
}
