import type { Point } from '@/domain/geometry';

import { isInZone } from '../journeys/journeys';
import { directionOfRide } from '../rides/ride';
import type { RideWishes } from '../rides/ride';
import { PICKUP_WAIT_MS } from '../rides/rides';
import { walkingWay } from '../town/roads';
import type { TownDirection } from '../town/trayectos';
import type { World } from '../world';
import { secondsUntil } from './coming';
import type { Coming } from './coming';
import type { Sighting } from './sight';

/**
 * Which vehicles a passenger can reach: those whose driver is still at the meeting point when the
 * passenger has walked there.
 */

/** A passenger on their way to the meeting point. */
export interface Walker {
  direction: TownDirection;
  meetingPoint: Point;
  walkSeconds: number;
  /** The agreed time of a reserved ride. The driver's waiting time doesn't begin before it. */
  agreedAt?: number;
}

/** A vehicle that waits longer is asked last, since it may have passengers aboard. */
export const SHORT_WAIT_SECONDS = 60;

/**
 * How long the passenger walks to the meeting point. This is 0 if the vehicle comes to them, and in
 * a trial run, whose passengers needn't go anywhere.
 */
export function walkSecondsOf(
  { trial }: World,
  { pickupMode, origin, meetingPoint }: Pick<RideWishes, 'pickupMode' | 'origin' | 'meetingPoint'>,
): number {
  if (trial || pickupMode === 'AUTO_DETOUR') return 0;
  return walkingWay(origin, meetingPoint).seconds;
}

/** The passenger of a ride. Pass `walkSeconds` if it is already known, since it takes a while. */
export function walkerOf(
  world: World,
  wishes: Parameters<typeof walkSecondsOf>[1] &
    Pick<RideWishes, 'routeId' | 'direction' | 'agreedAt'>,
  walkSeconds = walkSecondsOf(world, wishes),
): Walker | undefined {
  const direction = directionOfRide(wishes);
  const { meetingPoint, agreedAt } = wishes;
  return direction && { direction, meetingPoint, walkSeconds, agreedAt };
}

/** How long a driver who arrives in `arrivalSeconds` has to wait for the passenger. */
export function waitAfter(
  { clock }: World,
  { walkSeconds, agreedAt = 0 }: Pick<Walker, 'walkSeconds' | 'agreedAt'>,
  arrivalSeconds: number,
): number {
  const waitsFrom = Math.max(arrivalSeconds, (agreedAt - clock.now()) / 1000);
  return Math.max(0, walkSeconds - waitsFrom);
}

/** How long the vehicle would have to wait for the passenger. Infinity if it has passed already. */
export function waitFor(world: World, sighting: Sighting, walker: Walker): number {
  const { direction, meetingPoint: point } = walker;
  // Drivers rest where their direction begins, so they can leave later.
  const isAtStart =
    sighting.direction.id !== direction.id || isInZone(direction.line[0], sighting.fix);
  if (isAtStart) return 0;
  const seconds = secondsUntil(world, sighting, { direction, point });
  return seconds === null ? Infinity : waitAfter(world, walker, seconds);
}

export const isInReach = (waitSeconds: number): boolean => waitSeconds * 1000 <= PICKUP_WAIT_MS;

/**
 * The first vehicle that the passenger can reach, of those that `find` looks for. If they can't
 * reach any, the first one at all. One that would have to wait for long only counts if there is no
 * other.
 */
export function firstInReach(
  world: World,
  sightings: readonly Sighting[],
  walker: Walker,
  find: (sightings: readonly Sighting[]) => Coming | undefined,
): (Coming & { isInReach: boolean }) | undefined {
  const waits = sightings.map((sighting) => ({
    sighting,
    seconds: waitFor(world, sighting, walker),
  }));
  const findWith = (isGood: (waitSeconds: number) => boolean) =>
    find(waits.flatMap(({ sighting, seconds }) => (isGood(seconds) ? [sighting] : [])));
  const reached = findWith((seconds) => seconds <= SHORT_WAIT_SECONDS) ?? findWith(isInReach);
  const coming = reached ?? find(sightings);
  return coming && { ...coming, isInReach: reached !== undefined };
}
