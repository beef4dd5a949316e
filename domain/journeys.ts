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
  seatsAvailable: number; // the same, 0 while marked full
  physicalSeatsFree: number; // capacity − occupied
  manualFull: boolean;
  capacityState: 'OPEN' | 'MANUAL_FULL' | 'FULL';
  passengers: JourneyPassenger[]; // closed ones stay, here and among the stops
  stops: JourneyStop[]; // in driving order
  officialRoutePolyline: Polyline; // the whole direction
  routePolyline: Polyline; // the planned way: direction and branches
  plannedSegments: { polyline: Polyline }[]; // the same way from the vehicle on; at least one
  navigationPlan: NavigationPlan | null;
  routeDistanceMeters: number;
  routeDurationSeconds: number;
  routeSource: 'KELTO';
  routeVersion: number; // grows with each new plan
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
  paymentPickupStop: JourneyStop; // stays after boarding: cash is confirmed against it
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

/** A PICKUP and a DROPOFF for every accepted ride. */
export interface JourneyStop {
  id: string;
  requestId: string;
  type: 'PICKUP' | 'DROPOFF';
  status: 'PENDING' | 'ARRIVED' | 'COMPLETED' | 'NO_SHOW' | 'CANCELLED';
  label: string;
  lat: number;
  lng: number; // a free drop-off: the direction's end
  sequence: number; // from 0, in driving order
  arrivedAt: Iso | null;
  waitEndsAt?: Iso; // of an arrived pickup: nobody is absent before
  flexibleDropoff: boolean; // true on the DROPOFF of every free drop-off, or the app refuses the other stops
  etaMinutes?: number;
  distanceMeters?: number; // these two: open stops only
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
  | { kind: 'WAIT'; reason: string }; // a Spanish sentence

/** An offer. */
export interface JourneyCandidate extends RidePayment {
  requestId: string;
  passengerName: string;
  partySize: number;
  riderCount: number;
  seatsToReserve: number; // partySize; a private ride: the unit's capacity
  exclusiveRide: boolean;
  directedRequest: boolean;
  flexibleDropoff: boolean;
  pickupMode: PickupMode;
  pickup: OfferPlace;
  dropoff: OfferPlace; // a free drop-off: the direction's end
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
      batchId: string; // the same for the same requests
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
      onboardProtected: true;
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
  session: { id: string } | null; // null: not at work
  gps: { healthy: boolean; weak: boolean; lastAt: Iso | null }; // of the last position
  keltoMotion: MotionStats; // of the running day
  keltoLive: {
    active: boolean;
    status: 'ACTIVE' | 'PAUSED' | 'OFFLINE'; // OFFLINE: no journey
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
