import type { WorkZone } from './corridors';
import type { Place, Point } from './geometry';
import type { RidePayment } from './payments';
import type { PickupMode, QuickTarget, RideRequest } from './rides';
import type { DriverUnit, MotionStats } from './units';
import type { Iso, Polyline, Url } from './values';

export interface KeltoJourney {
  id: string;
  unitId: string;
  status: 'ACTIVE' | 'PAUSED';
  targetZoneId: string;
  targetZone: WorkZone;
  corridorId: string;
  corridor: { id: string; name: string };
  seatCapacity: number;
  occupiedSeats: number; // of BOARDED passengers
  reservedSeats: number; // of ASSIGNED ones
  rawSeatsAvailable: number; // capacity − occupied − reserved
  seatsAvailable: number; // `rawSeatsAvailable`, or 0 while the driver has marked the unit full
  physicalSeatsFree: number; // capacity − occupied
  manualFull: boolean;
  capacityState: 'OPEN' | 'MANUAL_FULL' | 'FULL';
  passengers: JourneyPassenger[]; // including those whose ride is over; their stops stay, too
  stops: JourneyStop[]; // in driving order
  officialRoutePolyline: Polyline; // the whole direction
  routePolyline: Polyline; // the planned route from the vehicle on, with the detours to its stops
  plannedSegments: { polyline: Polyline }[]; // the planned route from the vehicle on; never empty
  navigationPlan: NavigationPlan | null;
  routeDistanceMeters: number;
  routeDurationSeconds: number;
  routeSource: 'KELTO';
  routeVersion: number; // changes with each new plan
  autoDirectionEnabled: boolean;
  completedLaps: number;
  completedLegs: number;
}

export interface JourneyPassenger {
  id: string;
  requestId: string;
  seats: number;
  passengerName: string;
  passengerPhone: string;
  status: 'ASSIGNED' | 'BOARDED' | 'DROPPED' | 'NO_SHOW' | 'CANCELLED';
  paymentPickupStop: JourneyStop; // stays after boarding, since the driver confirms cash with its id
  request: RidePayment &
    Pick<
      RideRequest,
      | 'id'
      | 'status'
      | 'partySize'
      | 'riderCount'
      | 'originLabel'
      | 'destinationLabel'
      | 'passengerTripConfirmation'
    > & {
      passenger: { name: string; phone: string; clientProfile: { avatarUrl: Url | null } };
      quickTarget: Pick<
        QuickTarget,
        'flexibleDropoff' | 'dropoffVerification' | 'stopRequest' | 'stopChange'
      >;
    };
}

/** Every accepted ride has two: a PICKUP and a DROPOFF. */
export interface JourneyStop {
  id: string;
  requestId: string;
  type: 'PICKUP' | 'DROPOFF';
  status: 'PENDING' | 'ARRIVED' | 'COMPLETED' | 'NO_SHOW' | 'CANCELLED';
  label: string;
  lat: number;
  lng: number; // with a free drop-off the place is the end of the direction
  sequence: number; // from 0, in driving order
  arrivedAt: Iso | null;
  waitEndsAt?: Iso; // once the unit is at a pickup: until then the passenger can't be marked absent
  agreedAt?: Iso; // the agreed time of a reserved pickup: the wait doesn't begin before it
  /**
   * True on the DROPOFF of a free drop-off. The app doesn't read it here, but in the passenger's
   * request.
   */
  flexibleDropoff: boolean;
  etaMinutes?: number; // missing on a stop that is done, like the distance
  distanceMeters?: number;
}

export type NavigationPlan =
  | {
      id: string;
      kind: 'CORRIDOR';
      position: Point;
      stopId?: string;
      label: string;
      expected: Point[];
    }
  | {
      id: string;
      kind: 'BRANCH' | 'REJOIN';
      position: Point;
      stopId?: string;
      label: string;
      anchor: Point;
      maxMeters: number;
    }
  | { kind: 'WAIT'; reason: string }; // the reason is a sentence for the driver

/** A ride that is offered to a driver. */
export interface JourneyCandidate extends RidePayment {
  requestId: string;
  reservationId?: string; // if the driver has accepted its reservation
  passengerName: string;
  partySize: number; // seats; for a private ride, all of the unit's
  riderCount: number; // people
  seatsToReserve: number; // the same as `partySize`
  exclusiveRide: boolean;
  directedRequest: boolean;
  flexibleDropoff: boolean;
  pickupMode: PickupMode;
  pickup: OfferPlace;
  dropoff: OfferPlace; // with a free drop-off the end of the direction
  pickupEtaMinutes: number;
  detourMinutes: number;
  pickupDetourMinutes: number;
  dropoffDetourMinutes: number;
  expiresAt: Iso;
}

export interface OfferPlace extends Place {
  noDetour: boolean;
  walkDistanceMeters: number;
}

export type JourneyBundle =
  | { batchId: null; passengerCount: 0; candidates: [] }
  | {
      batchId: string; // the same as long as the group has the same rides
      candidates: JourneyCandidate[];
      passengerCount: number;
      expiresAt: Iso;
      recommendedSeats: number;
      seatsAvailable: number;
      seatsAfterAccept: number;
      totalDetourMinutes: number;
      maxPickupEtaMinutes: number;
      maxExistingDelayMinutes: number;
      destinationName: string;
      combinedPlan: true;
      onboardProtected: boolean; // whether nobody aboard has to wait for the group
    };

export interface RepositionGuidance {
  batchId: string;
  status: 'OFFERED' | 'REPOSITIONING';
  expiresAt: Iso;
  originZone: { id: string; name: string };
  targetZone: { id: string; name: string };
  etaMinutes: number;
  distanceKm: number;
  waitingRequests: number;
  waitingSeats: number;
  vehiclesNeeded: number;
}

export interface UnitOperation {
  unit: DriverUnit;
  session: { id: string } | null; // null while the unit isn't at work
  gps: { healthy: boolean; weak: boolean; lastAt: Iso | null }; // how good the unit's last position is
  keltoMotion: MotionStats; // of the workday that is running
  receivingBlocked: boolean; // no passengers are left, and the driver's debt keeps new ones away
  keltoLive: {
    active: boolean;
    status: 'ACTIVE' | 'PAUSED' | 'OFFLINE'; // OFFLINE without a journey
    journeyId: string | null;
    routeId: string | null;
    routeCode: string | null;
    corridorId: string | null;
    compatibleRequests: number;
    compatibleSeats: number;
    reservedForThisJourney: number;
    seatsAvailable: number;
    seatCapacity: number;
    occupiedSeats: number;
    manualFull: boolean;
    updatedAt: Iso;
  };
  updatedAt: Iso;
}

export interface DaySummary {
  activeMinutes: number;
  keltoMotion: MotionStats;
  passengersBoarded: number;
  passengersExited: number;
  grossUsd: number;
}
