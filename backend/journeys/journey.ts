import type { NavigationPlan } from '@/domain/journeys';

import type { Ride } from '../rides/ride';
import type { Fix } from '../units/unit';

/**
 * A unit's run during a workday: its direction, its seats and the passengers it takes. Its record
 * is removed when it ends, because nobody asks for it any more.
 */
export interface Journey {
  readonly id: string;
  readonly unitId: string;
  /** The workday that the journey belongs to. The journey ends with it at the latest. */
  readonly workdayId: string;
  /** The zone at the end of its direction. */
  readonly zoneId: string;
  readonly seatCapacity: number;
  readonly hasAir: boolean;
  /** The driver has marked the unit as full. */
  readonly manualFull: boolean;
  readonly turnsByItself: boolean;
  /** How many times the vehicle has driven from one end of the trayecto to the other. */
  readonly legs: number;
  /**
   * The vehicle is in the zone at the end of its direction, or has left it before the journey could
   * turn. This is saved, so that each arrival counts only once.
   */
  readonly isAtEnd: boolean;
  /**
   * The stop off the line that the vehicle has turned off to. It stays set until the stop is done
   * and the vehicle is back on the line.
   */
  readonly branchStopId: string | null;
  /** Requests that the driver has rejected and doesn't want to see again. */
  readonly rejected: readonly string[];
  /**
   * Requests that the driver has already been notified of. Those that are no longer searching are
   * removed.
   */
  readonly noticed: readonly string[];
  readonly startedAt: number;
}

export const NEW_JOURNEY: Omit<
  Journey,
  'id' | 'unitId' | 'workdayId' | 'zoneId' | 'seatCapacity' | 'hasAir' | 'startedAt'
> = {
  manualFull: false,
  turnsByItself: true,
  legs: 0,
  isAtEnd: false,
  branchStopId: null,
  rejected: [],
  noticed: [],
};

/** A ride that is offered to the unit. */
export interface Offer {
  rideId: string;
  expiresAt: number;
}

/** The advice to serve the other direction. */
export interface Guidance {
  batchId: string;
  status: 'OFFERED' | 'REPOSITIONING';
  /**
   * Until when the advice is offered. Once accepted, it holds until the driver is there, accepts a
   * ride or takes a break.
   */
  expiresAt: number;
}

/** A single offer, or several that fit into the unit together, in the order of `updateOffers`. */
export interface Bundle {
  batchId: string;
  rides: readonly Ride[];
}

/** What became of a group of offers that the driver accepted. */
export interface BundleOutcome {
  acceptedCount: number;
  skippedCount: number;
  replanned: boolean;
}

/** Leads a driver who is off the line back to it. */
export type RejoinPlan = Extract<NavigationPlan, { kind: 'BRANCH' | 'REJOIN' }>;

interface Stretch {
  sessionId: string | null;
  /**
   * Whether the vehicle may first drive back: it began at the end of the direction, or its driver has
   * just chosen the direction and looks for a place to turn.
   */
  mustTurn: boolean;
  from: number;
  furthest: number;
  fix: Fix;
}

/** Data about a journey that isn't saved, and is lost on a restart. */
export interface JourneyMoment {
  offers: readonly Offer[];
  /** By request: until when it isn't offered again, after the driver has let an offer expire. */
  restsUntil: Map<string, number>;
  /**
   * By request: how the driver's app has learned of it. The app was only told that there is a new
   * one (TOLD), or it has shown the request (SHOWN). EARLY means that the driver was told at a
   * stop, where they can't see it yet.
   */
  heard: Map<string, 'EARLY' | 'TOLD' | 'SHOWN'>;
  /** The group that was proposed last. */
  bundle: Bundle | null;
  /** The group that was accepted last, and what became of it. */
  acceptedBundle: { batchId: string; outcome: BundleOutcome } | null;
  rejectedBatchId: string | null;
  guidance: Guidance | null;
  noGuidanceUntil: number;
  /** Since when the unit has had neither passengers nor offers. */
  idleSince: number | null;
  /** Since when the vehicle has been near an end of the trayecto. Null while it is elsewhere. */
  atTerminalSince: number | null;
  /**
   * The stretch of the line that the vehicle has driven in the journey's direction, in metres along
   * the line. All its positions come from one phone.
   */
  stretch: Stretch | null;
  /** How far the vehicle has come in the journey's direction, even if it has driven back a little. */
  reachedMeters: number;
  /** How far the vehicle had come when the unit was marked as full, or when the journey turned. */
  filledMeters: number;
  /** How the driver gets back to the line. Null while the vehicle is on it. */
  rejoin: RejoinPlan | null;
}
