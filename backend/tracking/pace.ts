import type { Journey } from '../journeys/journey';
import { directionOf, isInZone, journeyOf, ridesOf } from '../journeys/journeys';
import { FASTEST_DRIVE } from '../rides/approach';
import { placeOnLine } from '../town/onLine';
import { townPace } from '../town/townLife';
import type { TownDirection } from '../town/trayectos';
import type { Fix, Unit } from '../units/unit';
import type { World } from '../world';

/**
 * How long real vehicles take along their lines. The service learns how quickly each direction is driven, with its
 * lights, its traffic and those who get off. Whoever is still to be fetched on the way is known, and counts apart.
 */

/** A vehicle is measured in stretches, since a phone that stands seems to move a little. */
const STRETCH_METERS = 100;
/** Who takes longer has a break: some phones go on telling their place in it, others tell nothing. */
const LONGEST_SECONDS = 5 * 60;
/** What was measured counts less and less. */
const FADES_MS = 15 * 60_000;
/** The first guess counts as much as a drive of so many seconds. */
const GUESSED_SECONDS = 5 * 60;
/** From braking until the vehicle drives on with somebody who waited at its stop. */
const BOARDING_SECONDS = 40;
/** Who gets on this close to a place, gets on there. */
const SAME_PLACE_METERS = 30;

/** Notes how far a unit has come. */
export function learnPace(world: World, unit: Unit, fix: Fix): void {
  const journey = world.vehicles.has(unit.id) ? undefined : journeyOf(world, unit);
  if (!journey) return;
  const { id: directionId, line } = directionOf(journey);
  const here = { directionId, along: placeOnLine(line, fix).alongMeters, at: fix.at };
  const start = world.stretchStarts.get(unit.id);
  if (start?.directionId !== directionId) {
    world.stretchStarts.set(unit.id, here);
    return;
  }
  const meters = here.along - start.along;
  const seconds = (here.at - start.at) / 1000;
  // A break goes on for as long as the vehicle stands there, and belongs to the stretch that it interrupts.
  if (Math.abs(meters) < STRETCH_METERS) return;
  world.stretchStarts.set(unit.id, here);
  const isDriven =
    seconds <= LONGEST_SECONDS &&
    meters > 0 &&
    meters <= FASTEST_DRIVE * seconds &&
    // Drivers rest where their direction begins.
    !isInZone(line[0], fix) &&
    !hasWaited(world, journey, start.at);
  if (!isDriven) return;

  const before = drivenBy(world, directionId, fix.at);
  world.driven.set(directionId, {
    meters: before.meters + meters,
    seconds: before.seconds + seconds,
    at: before.at,
  });
}

/** What still counts at that time of all that was measured. */
function drivenBy({ driven }: World, directionId: string, time: number) {
  const { meters, seconds, at } = driven.get(directionId) ?? { meters: 0, seconds: 0, at: time };
  const left = Math.exp(Math.min(0, at - time) / FADES_MS);
  return { meters: meters * left, seconds: seconds * left, at: Math.max(at, time) };
}

/** Whether it has stood for a passenger since then, also for one who never came. */
const hasWaited = (world: World, journey: Journey, since: number): boolean =>
  ridesOf(world, journey).some(
    ({ arrivedAt, boardedAt, endedAt }) =>
      arrivedAt !== null && (boardedAt ?? endedAt ?? Infinity) > since,
  );

/** Metres per second, without the stops at which somebody gets on. Simulated vehicles keep the town's pace. */
export function paceOf(world: World, unit: Unit, { id }: TownDirection): number {
  const guess = townPace(world.life);
  if (world.vehicles.has(unit.id)) return guess;
  const { meters, seconds } = drivenBy(world, id, world.clock.now());
  return (meters + guess * GUESSED_SECONDS) / (seconds + GUESSED_SECONDS);
}

/** Metres along the direction to everybody whom a real unit has still to fetch there. */
export function pickupsOn(
  world: World,
  unit: Unit,
  { direction, line }: TownDirection,
): readonly number[] {
  const rides = world.vehicles.has(unit.id) ? [] : world.acceptedRides(unit.id);
  return rides
    .filter((ride) => ride.status === 'MATCHED' && ride.direction === direction && !ride.isMissed)
    .map(({ meetingPoint }) => placeOnLine(line, meetingPoint).alongMeters);
}

/** Seconds for those who get on before a place of the direction. */
export function boardingSeconds(pickups: readonly number[], alongMeters: number): number {
  let seconds = 0;
  for (const pickup of pickups) {
    if (pickup < alongMeters - SAME_PLACE_METERS) seconds += BOARDING_SECONDS;
  }
  return seconds;
}
