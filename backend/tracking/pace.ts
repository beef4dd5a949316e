import type { Point } from '@/domain/geometry';

import type { Journey } from '../journeys/journey';
import { directionOf, isNearStart, journeyOf, ridesOf } from '../journeys/journeys';
import { FASTEST_DRIVE } from '../rides/approach';
import { detourTo } from '../rides/detour';
import { isOffLine, placeOnLine } from '../town/onLine';
import { secondsAroundBlocks } from '../town/roads';
import { townPace } from '../town/townLife';
import type { TownDirection } from '../town/trayectos';
import type { Fix, Unit } from '../units/unit';
import type { World } from '../world';

/**
 * Estimates how long real vehicles take along their lines. The service learns how fast each
 * direction is driven, including its traffic lights, its traffic and the passengers who get off.
 * The passengers who still have to be picked up are known, so their time is added separately.
 */

/** The pace is measured in stretches, because a phone that stands still seems to move a little. */
const STRETCH_METERS = 100;
/**
 * A stretch that takes longer contains a break. Some phones keep sending their position in it,
 * others don't.
 */
const LONGEST_SECONDS = 5 * 60;
/** The time in which a measurement loses almost two thirds of its weight. */
const FADES_MS = 15 * 60_000;
/** The first guess counts as much as a drive that takes this long. */
const GUESSED_SECONDS = 5 * 60;
/** How long it takes to pick up a waiting passenger, from braking to driving on. */
const BOARDING_SECONDS = 40;
/** How much longer it takes for each further passenger who gets on at the same place. */
const NEXT_SECONDS = 10;
/** A pickup this close to a place counts as being there. */
const SAME_PLACE_METERS = 30;
/** A unit this close to its line drives on along it. It may be in the next street. */
const BESIDE_METERS = 200;

/** Measures how fast a unit has driven, whenever it has completed a stretch. */
export function learnPace(world: World, unit: Unit, fix: Fix): void {
  const journey = world.vehicles.has(unit.id) ? undefined : journeyOf(world, unit);
  if (!journey) return;
  const direction = directionOf(journey);
  const { id: directionId, line } = direction;
  const here = { directionId, along: placeOnLine(line, fix).alongMeters, at: fix.at };
  const start = world.stretchStarts.get(unit.id);
  if (start?.directionId !== directionId) {
    world.stretchStarts.set(unit.id, here);
    return;
  }
  const meters = here.along - start.along;
  const seconds = (here.at - start.at) / 1000;
  // The stretch goes on until the vehicle has moved far enough. So a break belongs to the stretch
  // that it interrupts.
  if (Math.abs(meters) < STRETCH_METERS) return;
  world.stretchStarts.set(unit.id, here);
  const isDriven =
    seconds <= LONGEST_SECONDS &&
    meters > 0 &&
    meters <= FASTEST_DRIVE * seconds &&
    // Drivers rest where their direction begins.
    !isNearStart(direction, fix) &&
    !hasWaited(world, journey, start.at);
  if (!isDriven) return;

  const before = drivenBy(world, directionId, fix.at);
  world.driven.set(directionId, {
    meters: before.meters + meters,
    seconds: before.seconds + seconds,
    at: before.at,
  });
}

/** How much of all measurements still counts at that time. */
function drivenBy({ driven }: World, directionId: string, time: number) {
  const { meters, seconds, at } = driven.get(directionId) ?? { meters: 0, seconds: 0, at: time };
  const left = Math.exp(Math.min(0, at - time) / FADES_MS);
  return { meters: meters * left, seconds: seconds * left, at: Math.max(at, time) };
}

/** Whether the vehicle has waited for a passenger since then, even for one who never came. */
const hasWaited = (world: World, journey: Journey, since: number): boolean =>
  ridesOf(world, journey).some(
    ({ arrivedAt, boardedAt, endedAt }) =>
      arrivedAt !== null && (boardedAt ?? endedAt ?? Infinity) > since,
  );

/**
 * Metres per second, without the stops where passengers get on. Simulated vehicles keep the town's
 * pace.
 */
export function paceOf(world: World, unit: Unit, { id }: TownDirection): number {
  const guess = townPace(world.life);
  if (world.vehicles.has(unit.id)) return guess;
  const { meters, seconds } = drivenBy(world, id, world.clock.now());
  return (meters + guess * GUESSED_SECONDS) / (seconds + GUESSED_SECONDS);
}

/** Where a real unit still has to pick up passengers, in metres along the direction, in order. */
export function pickupsOn(
  world: World,
  unit: Unit,
  { direction, line }: TownDirection,
): readonly number[] {
  const rides = world.vehicles.has(unit.id) ? [] : world.acceptedRides(unit.id);
  return rides
    .filter((ride) => ride.status === 'MATCHED' && ride.direction === direction && !ride.isMissed)
    .map(({ meetingPoint }) => placeOnLine(line, meetingPoint).alongMeters)
    .sort((a, b) => a - b);
}

/** How many seconds the pickups before a place take. */
export function boardingSeconds(pickups: readonly number[], alongMeters: number): number {
  let seconds = 0;
  let last = -Infinity;
  for (const pickup of pickups) {
    if (pickup >= alongMeters - SAME_PLACE_METERS) break;
    seconds += pickup - last > SAME_PLACE_METERS ? BOARDING_SECONDS : NEXT_SECONDS;
    last = pickup;
  }
  return seconds;
}

/**
 * How many seconds a unit takes for a part of its line. The time that it needs away from the line
 * is added at the town's pace.
 */
export type DriveTime = (
  /** Along the line. Negative for a place that the unit has passed. */
  metersAhead: number,
  detourSeconds?: number,
) => number;

export function driveTimeOf(world: World, unit: Unit, direction: TownDirection): DriveTime {
  const fix = world.fixes.get(unit.id);
  const along = fix ? placeOnLine(direction.line, fix).alongMeters : 0;
  const pace = paceOf(world, unit, direction);
  const pickups = pickupsOn(world, unit, direction);
  return (metersAhead, detourSeconds = 0) =>
    (Math.abs(metersAhead) + detourSeconds * townPace(world.life)) / pace +
    boardingSeconds(pickups, along + metersAhead);
}

/**
 * How many seconds a unit takes to a stop, which may be a door beside its line. The driver and the
 * passenger both see this time. This doesn't search the streets, because drivers' screens ask for
 * all their stops every few seconds.
 */
export function stopTimeOf(world: World, unit: Unit, direction: TownDirection) {
  const { life } = world;
  const driveTime = driveTimeOf(world, unit, direction);
  const fix = world.fixes.get(unit.id);
  const foot = fix && placeOnLine(direction.line, fix);
  return (stop: Point, metersAhead: number): number => {
    const toStop = detourTo(life, direction.line, stop).seconds / 2;
    if (!foot || !isOffLine(foot)) return driveTime(metersAhead, toStop);
    // Count only the part of the way back beyond that distance, so that the minutes don't jump there.
    const beyond = Math.max(0, 1 - BESIDE_METERS / foot.offMeters);
    const byLine = beyond * secondsAroundBlocks(life, fix, foot.point) + toStop;
    // The unit only returns to its line if that is quicker, for example not on its way to a door.
    const direct = secondsAroundBlocks(life, fix, stop) - Math.abs(metersAhead) / townPace(life);
    return driveTime(metersAhead, Math.min(byLine, Math.max(0, direct)));
  };
}
