import { distanceMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import { placeOnLine } from '../town/onLine';
import { isPrecise, tellsNearby } from '../units/accuracy';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { directionOfRide, dropoffPoint } from './ride';
import type { Ride } from './ride';

export const NEAR_PICKUP_METERS = 300;
const NEAR_DROPOFF_METERS = 500;
/** Further than a vehicle comes between two reports. */
const ELSEWHERE_METERS = 500;
/** Metres per second. */
export const FASTEST_DRIVE = 25;
/**
 * An older place isn't that of this moment: a vehicle that tells none seems to fall behind its own
 * passengers.
 */
export const FRESH_MS = 20_000;
/** Further than a vehicle comes before the phone of somebody aboard tells its place again. */
const LEFT_BEHIND_METERS = 500;

/** A vehicle that moves brings its rides closer to their meeting points and drop-offs. */
export function followVehicle(world: World, unit: Unit, place: Point): void {
  for (const ride of world.acceptedRides(unit.id)) {
    const dropoff = dropoffPoint(ride);
    followPastPickup(world, ride, place);
    if (ride.isArrivalFalse && distanceMeters(ride.meetingPoint, place) <= NEAR_PICKUP_METERS) {
      // Only now does the driver begin to wait.
      world.rides.update(ride, { isArrivalFalse: false, arrivedAt: world.clock.now() });
    }
    if (ride.phase === 'MATCHED') {
      if (distanceMeters(ride.meetingPoint, place) > NEAR_PICKUP_METERS) continue;
      world.rides.update(ride, { phase: 'DRIVER_NEAR' });
      world.raise({ type: 'vehicle-near', ride });
    } else if (ride.phase === 'IN_PROGRESS' && dropoff) {
      if (distanceMeters(dropoff, place) > NEAR_DROPOFF_METERS) continue;
      world.rides.update(ride, { phase: 'NEAR_DESTINATION' });
      world.raise({ type: 'dropoff-near', ride });
    }
  }
}

/**
 * Notes when the vehicle has passed its passenger, whom the driver may not have seen. If the meeting point lay ahead
 * when the driver accepted, any place beyond it counts as passed, even when the vehicle told none near it. Otherwise
 * it was beyond from the start and first has to turn back: it passes nobody before it has been near.
 */
function followPastPickup(world: World, ride: Ride, place: Point): void {
  const canMiss =
    ride.phase === 'DRIVER_NEAR' ||
    (ride.phase === 'MATCHED' && ride.wasAhead) ||
    ride.phase === 'DRIVER_ARRIVED';
  if (!canMiss) return;
  const hasLeft = metersPastPickup(ride, place) > NEAR_PICKUP_METERS;
  const isMissed = hasLeft && (ride.arrivedAt === null || staysBehind(world, ride, place));
  if (isMissed !== ride.isMissed) world.rides.update(ride, { isMissed });
}

/**
 * A driver who waited may drive on without a word, with their passenger or without. The phone of somebody
 * aboard comes along, and one that stands still tells its place no more.
 */
function staysBehind({ passengerFixes }: World, ride: Ride, vehicle: Point): boolean {
  const phones = [...(passengerFixes.get(ride.id)?.phones.values() ?? [])];
  if (ride.isForOther) return false;
  const known = phones.filter((phone) => phone.accuracy !== null && tellsNearby(phone));
  if (known.some((phone) => distanceMeters(phone, vehicle) <= LEFT_BEHIND_METERS)) return false;
  // A phone may lose its exact place, and after a restart nothing is known of one that stands still.
  const isUnsure = known.length === 0 || known.length < phones.length;
  return isUnsure ? ride.isMissed : true;
}

function metersPastPickup(ride: Ride, place: Point): number {
  const line = directionOfRide(ride)?.line ?? [];
  const along = (point: Point) => placeOnLine(line, point).alongMeters;
  return along(place) - along(ride.meetingPoint);
}

/**
 * Whether a vehicle on the ride's own line comes to the meeting point without turning back, or is only just beyond
 * it: its driver may have stopped there to take the ride.
 */
export function hasPickupAhead({ fixes }: World, ride: Ride, unit: Unit): boolean {
  const place = fixes.get(unit.id);
  return (
    !!place && unit.routeId === ride.routeId && metersPastPickup(ride, place) <= NEAR_PICKUP_METERS
  );
}

/**
 * Whether the ride's vehicle is surely too far from a place to have met somebody there. What was told longer ago
 * may have come closer since, but only as fast as a vehicle drives: a driver who is far away gains nothing by
 * silence, nor by a phone that no longer knows well where it is.
 */
export function isFarFrom(world: World, { unitId }: Ride, place: Point & { at: number }): boolean {
  const fix = world.fixes.get(unitId ?? '');
  const vehicle = fix && isPrecise(fix) ? fix : fix?.lastSure;
  if (!vehicle) return false;
  const secondsSince = ({ at }: { at: number }) =>
    Math.max(0, world.clock.now() - at - FRESH_MS) / 1000;
  const closer = FASTEST_DRIVE * (secondsSince(vehicle) + secondsSince(place));
  return distanceMeters(vehicle, place) > ELSEWHERE_METERS + closer;
}
