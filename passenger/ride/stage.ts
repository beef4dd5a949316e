import { serviceNow } from '@/core/api/serviceTime';
import type { RideRequest } from '@/domain/rides';
import { codeOf } from '@/domain/tripPayment';

/** The stages of a passenger's trip, from planning it to rating it. */
export type PlannerStage =
  /** There is no usable route yet. */
  | 'PLANNING'
  /** There is a route or a free drop-off, so the passenger can go on to request the ride. */
  | 'READY'
  | 'SEARCHING'
  | 'MATCHED'
  | 'DRIVER_NEAR'
  | 'DRIVER_ARRIVED'
  | 'IN_PROGRESS'
  | 'NEAR_DESTINATION'
  | 'COMPLETED';

/** Whether a vehicle is on its way to the meeting point, or waits there. */
export const isPickupStage = (stage: PlannerStage) =>
  stage === 'MATCHED' || stage === 'DRIVER_NEAR' || stage === 'DRIVER_ARRIVED';
export const isAboardStage = (stage: PlannerStage) =>
  stage === 'IN_PROGRESS' || stage === 'NEAR_DESTINATION';

/** A ride as the different calls return it. Old ones lack fields or have other statuses. */
export type LooseRide = Partial<Omit<RideRequest, 'status' | 'ridePhase'>> & {
  status?: string;
  ridePhase?: string;
};

const ENDED = ['COMPLETED', 'CANCELLED', 'EXPIRED', 'NO_SHOW'];
const LIVE_STATUSES = [
  'SEARCHING',
  'MATCHED',
  'PICKED_UP',
  'DRIVER_EN_ROUTE',
  'DRIVER_ARRIVED',
  'BOARDED',
  'IN_PROGRESS',
];
const LIVE_PHASES = [
  'SEARCHING',
  'MATCHED',
  'DRIVER_NEAR',
  'DRIVER_ARRIVED',
  'BOARDING_SUGGESTED',
  'IN_PROGRESS',
  'NEAR_DESTINATION',
];

/**
 * Whether the ride is still on. A search that has expired isn't, even if its status hasn't changed
 * yet.
 */
export function isLiveRideRequest(ride: LooseRide | null | undefined, now = serviceNow()): boolean {
  if (!ride?.id) return false;
  const phase = codeOf(ride.ridePhase);
  if (ENDED.includes(codeOf(ride.status)) || ENDED.includes(phase)) return false;
  if (ride.status === 'SEARCHING' && Date.parse(ride.expiresAt ?? '') <= now) return false;
  return LIVE_STATUSES.includes(ride.status ?? '') || LIVE_PHASES.includes(phase);
}

export const isCompletedRide = (ride: LooseRide | null | undefined): boolean =>
  Boolean(ride?.id) && (ride?.status === 'COMPLETED' || codeOf(ride?.ridePhase) === 'COMPLETED');

const BY_PHASE: Record<string, PlannerStage> = {
  DRIVER_NEAR: 'DRIVER_NEAR',
  DRIVER_ARRIVED: 'DRIVER_ARRIVED',
  BOARDING_SUGGESTED: 'DRIVER_ARRIVED',
  NEAR_DESTINATION: 'NEAR_DESTINATION',
  IN_PROGRESS: 'IN_PROGRESS',
  COMPLETED: 'COMPLETED',
};
const BY_STATUS: Record<string, PlannerStage> = {
  MATCHED: 'MATCHED',
  PICKED_UP: 'IN_PROGRESS',
  COMPLETED: 'COMPLETED',
  SEARCHING: 'SEARCHING',
};

/** The phase is more precise than the status, so it takes precedence. */
export const stageForRide = (ride: LooseRide): PlannerStage =>
  (isCompletedRide(ride) && 'COMPLETED') ||
  BY_PHASE[codeOf(ride.ridePhase)] ||
  BY_STATUS[ride.status ?? ''] ||
  'READY';
