import { besideMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import { isCreditBlocked } from '../finance/credit';
import type { Obstacle } from '../reservations/absences';
import { NEAR_PICKUP_METERS } from '../rides/approach';
import { directionOfRide } from '../rides/ride';
import type { RideWishes } from '../rides/ride';
import { metersUntil, placeOnLine } from '../town/onLine';
import { lastSeen } from '../units/lastSeen';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { directionOf, hasSetOut, isNearStart, isOnWayBack, journeyOf } from './journeys';
import { hasRoom, seatsToReserve } from './seats';
import { isAtOnePlace, stopsOf } from './stops';

interface Wishes extends Pick<
  RideWishes,
  'routeId' | 'direction' | 'partySize' | 'exclusive' | 'comfort'
> {
  readonly meetingPoint: Point;
}

/**
 * Whether the driver knows of the passenger: not yet, from a request, or because they have accepted
 * the reserved ride.
 */
export type Awareness = 'UNAWARE' | 'ASKED' | 'PROMISED';

/**
 * Why a unit can't pick up a passenger now. Null if it can. This is only for real drivers, since
 * simulated vehicles decide for themselves.
 */
export function obstacleFor(
  world: World,
  unit: Unit | undefined,
  wishes: Wishes,
  driver: Awareness = 'UNAWARE',
): Obstacle | null {
  if (!unit?.workday || (lastSeen(world, unit)?.isLost ?? true)) return 'OFFLINE';
  // A driver who ends the journey during a break isn't coming back.
  if (unit.workday.paused) return journeyOf(world, unit) ? 'PAUSED' : 'OFFLINE';
  if (unit.routeId !== wishes.routeId) return 'OTHER_LINE';
  const journey = journeyOf(world, unit);
  if (!journey) return 'OFFLINE';
  if (directionOf(journey).id !== directionOfRide(wishes)?.id) return 'OTHER_WAY';
  const { comfort } = wishes;
  if (comfort !== 'ANY' && (comfort === 'AIR') !== journey.hasAir) return 'OTHER_AIR';
  if (isCreditBlocked(world, unit.driverId)) return 'IN_DEBT';
  if (!hasRoom(world, journey, wishes)) return 'FULL';
  // A vehicle near the beginning of its line hasn't passed anybody there until it drives forward.
  // Its journey may have turned before the vehicle reached the very end of the other direction.
  const fix = world.fixes.get(unit.id);
  const isAtStart = fix && isNearStart(directionOf(journey), fix);
  if (isAtStart && !hasSetOut(world, journey)) return null;
  // On the way back from the end of the line, the vehicle has left everybody behind, except for a
  // passenger whose reserved ride its driver has accepted.
  if (fix && driver !== 'PROMISED' && isOnWayBack(journey, fix)) return 'PAST';
  // A driver drives on while they read a request. One who has accepted a reserved ride waits
  // somewhere near the meeting point, because its exact place is only shown with the request.
  const beside = driver === 'UNAWARE' ? besideMeters(fix?.speed) : NEAR_PICKUP_METERS;
  return metersAhead(world, unit, wishes) < -beside ? 'PAST' : null;
}

/**
 * Why the driver who has accepted a reserved ride can't pick up its passenger now. Simulated
 * drivers can come from anywhere.
 */
export const obstacleForPromised = (
  world: World,
  unit: Unit | undefined,
  wishes: Wishes,
): Obstacle | null =>
  world.vehicles.has(unit?.id ?? '') ? null : obstacleFor(world, unit, wishes, 'PROMISED');

/**
 * Whether a driver who can't pick up a reserved passenger now passes by later with enough seats:
 * they go the other way, have passed the meeting point, or are full with passengers who get off
 * before it. A driver who has marked the vehicle as full may not have seats again before the end of
 * the line.
 */
export function passesLater(
  world: World,
  unit: Unit | undefined,
  wishes: Wishes,
  why: Obstacle,
): boolean {
  const journey = unit && journeyOf(world, unit);
  if (!journey || isCreditBlocked(world, unit.driverId)) return false;
  const { meetingPoint, partySize, exclusive } = wishes;
  if (partySize > journey.seatCapacity) return false;
  if (why !== 'FULL') return why === 'OTHER_WAY' || why === 'PAST';
  if (metersAhead(world, unit, wishes) < 0) return true;
  if (journey.manualFull) return false;
  const { alongMeters } = placeOnLine(directionOf(journey).line, meetingPoint);
  const staying = stopsOf(world.acceptedRides(unit.id)).filter(
    (stop) =>
      stop.type === 'DROPOFF' && stop.along > alongMeters && !isAtOnePlace(stop, meetingPoint),
  );
  if (exclusive) return staying.length === 0;
  const taken = staying.reduce((sum, { ride }) => sum + seatsToReserve(ride, journey), 0);
  return taken + partySize <= journey.seatCapacity;
}

/**
 * Whether the driver who has accepted a reserved ride still comes to its meeting point, and has
 * free seats there.
 */
export function comesBy(world: World, unit: Unit | undefined, wishes: Wishes): boolean {
  const obstacle = obstacleForPromised(world, unit, wishes);
  if (!unit || obstacle !== 'FULL') return obstacle === null;
  return metersAhead(world, unit, wishes) >= 0 && passesLater(world, unit, wishes, obstacle);
}

/**
 * Metres along the line from the vehicle to the meeting point. Negative if the vehicle is past it.
 */
export function metersAhead(world: World, unit: Unit, wishes: Wishes): number {
  const fix = world.fixes.get(unit.id);
  const line = directionOfRide(wishes)?.line ?? [];
  if (!fix) return -Infinity;
  return metersUntil(line, placeOnLine(line, fix).alongMeters, wishes.meetingPoint);
}
