import { besideMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import { isCreditBlocked } from '../finance/credit';
import type { Obstacle } from '../reservations/absences';
import { NEAR_PICKUP_METERS } from '../rides/approach';
import { directionOfRide } from '../rides/ride';
import type { RideWishes } from '../rides/ride';
import { placeOnLine } from '../town/onLine';
import { lastSeen } from '../units/lastSeen';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { directionOf, isInZone, isOnWayBack, journeyOf } from './journeys';
import { hasRoom } from './seats';

interface Wishes extends Pick<
  RideWishes,
  'routeId' | 'direction' | 'partySize' | 'exclusive' | 'comfort'
> {
  readonly meetingPoint: Point;
}

/**
 * What keeps a unit from fetching somebody now; null when nothing does. For real drivers only: simulated
 * vehicles decide for themselves. With `mayBeBeyond` a unit that is a little beyond the meeting point hasn't
 * passed it yet: who reads a request drives on meanwhile, and who has promised a reserved ride waits somewhere
 * near it, since the exact place is shown only with the ride itself. With `mayComeBack` that counts also on the
 * way back from the end of the line, where any other driver has left everybody behind.
 */
export function obstacleFor(
  world: World,
  unit: Unit | undefined,
  wishes: Wishes,
  mayBeBeyond = false,
  mayComeBack = mayBeBeyond,
): Obstacle | null {
  if (!unit?.workday || (lastSeen(world, unit)?.isLost ?? true)) return 'OFFLINE';
  if (unit.workday.paused) return 'PAUSED';
  if (unit.routeId !== wishes.routeId) return 'OTHER_LINE';
  const journey = journeyOf(world, unit);
  if (!journey) return 'OFFLINE';
  if (directionOf(journey).id !== directionOfRide(wishes)?.id) return 'OTHER_WAY';
  const { comfort } = wishes;
  const isOther = comfort !== 'ANY' && (comfort === 'AIR') !== journey.hasAir;
  if (isOther || isCreditBlocked(world, unit.driverId)) return 'BLOCKED';
  if (!hasRoom(world, journey, wishes)) return 'FULL';
  // A vehicle near the beginning of its line has passed nobody there: it may have turned before it reached
  // the very end.
  const fix = world.fixes.get(unit.id);
  if (fix && isInZone(directionOf(journey).line[0], fix)) return null;
  if (fix && !mayComeBack && isOnWayBack(journey, fix)) return 'PAST';
  const beside = mayBeBeyond ? NEAR_PICKUP_METERS : besideMeters(fix?.speed);
  return metersAhead(world, unit, wishes) < -beside ? 'PAST' : null;
}

/** From the vehicle to the meeting point along the line; below zero behind it. */
export function metersAhead(world: World, unit: Unit, wishes: Wishes): number {
  const fix = world.fixes.get(unit.id);
  const line = directionOfRide(wishes)?.line ?? [];
  if (!fix) return -Infinity;
  return placeOnLine(line, wishes.meetingPoint).alongMeters - placeOnLine(line, fix).alongMeters;
}
