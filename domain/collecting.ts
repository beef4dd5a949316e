import { distanceMeters } from './geometry';
import type { Point } from './geometry';

/** This close to where they got on, passengers may still be paying. */
const AT_PICKUP_METERS = 300;

/**
 * Whether a driver is collecting fares from passengers who have just got on. New requests wait until
 * then. `pickups` are the meeting points of everybody aboard who still owes cash. If the vehicle has
 * left one of them behind, its driver collects the fares when people get off.
 */
export const isCollectingAtPickup = (vehicle: Point, pickups: readonly Point[]): boolean =>
  pickups.length > 0 &&
  pickups.every((pickup) => distanceMeters(vehicle, pickup) <= AT_PICKUP_METERS);
