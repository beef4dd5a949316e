import { ZONE_METERS } from '../journeys/journeys';
import type { RideWishes } from '../rides/ride';
import { PICKUP_WAIT_MS } from '../rides/rides';
import { metersUntil } from '../town/onLine';
import { walkingWay } from '../town/roads';
import type { World } from '../world';
import { secondsUntil } from './coming';
import type { Coming, Waiting } from './coming';
import type { Sighting } from './sight';

/**
 * Which vehicles a passenger can reach: those whose driver is still at the meeting point when the
 * passenger has walked there.
 */

/** A passenger on their way to the meeting point. */
export interface Walker extends Pick<Waiting, 'direction' | 'point'> {
  walkSeconds: number;
}

/** Passengers set out once a driver has accepted. Meanwhile, the vehicle comes closer. */
const ANSWER_SECONDS = 20;

/** Drivers may leave after `PICKUP_WAIT_MS`, but they don't do so in the first second. */
const LONGEST_WAIT_SECONDS = PICKUP_WAIT_MS / 1000 + 30;

/** A vehicle that waits longer is asked last, since it may have passengers aboard. */
export const SHORT_WAIT_SECONDS = 60;

/**
 * How long the passenger walks to the meeting point. This is 0 if the vehicle comes to them, and in
 * a trial run, whose passengers needn't go anywhere. It is also 0 for a reserved ride, because its
 * passenger has to be there at the agreed time.
 */
export function walkSecondsOf(
  { trial }: World,
  wishes: Pick<RideWishes, 'pickupMode' | 'origin' | 'meetingPoint' | 'agreedAt'>,
): number {
  const { pickupMode, origin, meetingPoint, agreedAt } = wishes;
  if (trial || pickupMode === 'AUTO_DETOUR' || agreedAt !== undefined) return 0;
  return walkingWay(origin, meetingPoint).seconds;
}

/** How long the vehicle would have to wait for the passenger. */
export function waitFor(world: World, sighting: Sighting, walker: Walker): number {
  const isThatWay = sighting.direction.id === walker.direction.id;
  return isThatWay
    ? waitUntilThere(walker, secondsUntil(world, sighting, walker) ?? 0)
    : waitAfterTurn(sighting, walker);
}

/** The same for a vehicle that turns into the passenger's direction, however long that takes. */
export const waitAfterTurn = (sighting: Sighting, walker: Walker): number =>
  waitUntilThere(walker, secondsFromTurn(sighting, walker));

const waitUntilThere = ({ walkSeconds }: Walker, arrivalSeconds: number) =>
  Math.max(0, ANSWER_SECONDS + walkSeconds - arrivalSeconds);

/**
 * How long a vehicle that still has to turn needs after that. Its driver can't be asked before, so
 * the passenger doesn't set out earlier. The journey turns at the edge of the zone around the end.
 */
function secondsFromTurn({ pace }: Sighting, { direction, point }: Walker): number {
  return Math.abs(metersUntil(direction.line, 0, point) - ZONE_METERS) / pace;
}

export const isInReach = (waitSeconds: number): boolean => waitSeconds <= LONGEST_WAIT_SECONDS;

/** Whether the passenger can reach even a vehicle that is already at the meeting point. */
export const reachesAny = (walker: Walker): boolean => isInReach(waitUntilThere(walker, 0));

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
