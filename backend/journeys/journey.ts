import type { Ride } from '../rides/ride';
import type { Fix } from '../units/unit';

/**
 * The shared ride that a unit drives: its direction, its seats and whom it takes. Once it has ended nobody
 * asks for it any more, and its record is removed.
 */
export interface Journey {
  readonly id: string;
  readonly unitId: string;
  /** It lives as long as this workday, unless it ends before. */
  readonly workdayId: string;
  /** Where it is headed. */
  readonly zoneId: string;
  readonly seatCapacity: number;
  readonly hasAir: boolean;
  /** The driver wants nobody more. */
  readonly manualFull: boolean;
  readonly turnsByItself: boolean;
  /** Ways from one end of the trayecto to the other. */
  readonly legs: number;
  /**
   * The vehicle is in the zone that it is headed for, or has left it before its journey could turn. Kept, so that
   * each arrival there counts once.
   */
  readonly isAtEnd: boolean;
  /** The stop off the line whose turning the vehicle has reached, until it is back on the line without it. */
  readonly branchStopId: string | null;
  /** Requests that this driver doesn't want to see again. */
  readonly rejected: readonly string[];
  /** Requests that still search, and of which the driver's phone was sent a notice. */
  readonly noticed: readonly string[];
  readonly startedAt: number;
}

/** How every journey begins. */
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

/** A ride that this unit could take now. */
export interface Offer {
  rideId: string;
  expiresAt: number;
}

/** The advice to serve the other direction. */
export interface Guidance {
  batchId: string;
  status: 'OFFERED' | 'REPOSITIONING';
  /** How long it is offered. Once accepted it holds until the driver is there, or takes a passenger. */
  expiresAt: number;
}

/** Offers that fit into the unit together, nearest first. */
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

/** What the service knows of a journey for the moment; it begins anew with the service. */
export interface JourneyMoment {
  offers: readonly Offer[];
  /** When a request may be offered again that the driver let pass. */
  restsUntil: Map<string, number>;
  /**
   * How the driver heard of each request: the app was told that it is there, has shown it, or has shown it in a
   * group. The latter counts only while the offers stay the same.
   */
  heard: Map<string, 'TOLD' | 'SHOWN' | 'GROUPED'>;
  /** The group that was proposed last. */
  bundle: Bundle | null;
  /** The group that was accepted last, and what became of it. */
  acceptedBundle: { batchId: string; outcome: BundleOutcome } | null;
  rejectedBatchId: string | null;
  guidance: Guidance | null;
  noGuidanceUntil: number;
  /** Since when the journey has had neither passenger nor offer. */
  idleSince: number | null;
  /** What the vehicle has driven of its line in the journey's direction, in metres along it, as one phone told it. */
  stretch: { sessionId: string | null; from: number; furthest: number; fix: Fix } | null;
}
