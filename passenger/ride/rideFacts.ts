import type { Coordinates } from '@/domain/coordinates';
import type { RideRequest } from '@/domain/rides';
import { hasFreshPosition } from '@/passenger/maps/trackingSignal';

import { finiteLatLng } from './places';
import { isPickupStage, type PlannerStage } from './stage';

/**
 * What a ride's record says about its places and its vehicle. A missing or invalid place is null.
 */

type Ride = RideRequest | null | undefined;

export const meetingPointOf = (ride: Ride): Coordinates | null =>
  finiteLatLng(ride?.pickupMeetingLat, ride?.pickupMeetingLng);

export const vehiclePointOf = (ride: Ride): Coordinates | null => {
  const unit = ride?.matchedJourney?.unit;
  return finiteLatLng(unit?.lat, unit?.lng);
};

export const isVehicleFresh = (ride: Ride, now: number): boolean =>
  hasFreshPosition(ride?.matchedJourney?.unit, now);

const SILENT_MS = 90_000;

/** When the vehicle was last heard from, if the passenger is waiting for it and that was long ago. */
export function vehicleSilentSince(ride: Ride, now: number): string | null {
  const seenAt = ride?.status === 'MATCHED' && ride.matchedJourney?.unit.lastSeenAt;
  return seenAt && now - Date.parse(seenAt) > SILENT_MS ? seenAt : null;
}

/** Whether the vehicle has driven past the meeting point, or on from it, without the passenger. */
export const hasMissedPickup = (ride: Ride): boolean =>
  ride?.status === 'MATCHED' && ride.pickupPossiblyMissed && !ride.boardingConfirmedAt;

/** Whether the passenger meets the vehicle on foot. */
export function walksToPickup(ride: Ride, stage: PlannerStage): boolean {
  const mode = ride?.pickupMode || ride?.pickupExperience?.mode || 'WALK_TO_PICKUP';
  const isOnFoot = mode.toUpperCase() === 'WALK_TO_PICKUP';
  return isPickupStage(stage) && isOnFoot && meetingPointOf(ride) !== null;
}

/**
 * Whether the passenger is aboard and can get off anywhere on the way, so that they have to tell
 * the driver where.
 */
export const tellsStop = (ride: RideRequest | null): boolean =>
  ride?.status === 'PICKED_UP' &&
  !ride.demo &&
  ride.quickTarget?.flexibleDropoff &&
  !ride.quickTarget.dropoffVerification?.reportedAt;
