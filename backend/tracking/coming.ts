import type { Point } from '@/domain/geometry';
import type { Comfort } from '@/domain/values';

import { isCreditBlocked } from '../finance/credit';
import { hasSetOut, isNearStart, journeyOf } from '../journeys/journeys';
import { obstacleFor } from '../journeys/obstacle';
import { metersUntil, placeOnLine } from '../town/onLine';
import { townPace } from '../town/townLife';
import { opposite } from '../town/trayectos';
import type { TownDirection } from '../town/trayectos';
import type { World } from '../world';
import { metersAhead, secondsTo } from './sight';
import type { Sighting } from './sight';

/** A passenger who waits for a vehicle, and where it picks them up. */
export interface Waiting {
  direction: TownDirection;
  point: Point;
  partySize: number;
  exclusive: boolean;
  comfort: Comfort | 'ANY';
}

const SOON_SECONDS = 120;

/** Seconds until a vehicle reaches the passenger. Null if it doesn't come, or can't take them. */
export function secondsOnItsWay(world: World, sighting: Sighting, waiting: Waiting): number | null {
  if (sighting.direction.id !== waiting.direction.id || !sighting.isQuick) return null;
  const seconds = secondsUntil(world, sighting, waiting);
  return seconds !== null && suits(world, sighting, waiting) ? seconds : null;
}

/**
 * The same for a vehicle that still drives in the other direction. This is how every vehicle
 * reaches the place where a direction begins: it arrives from the other side, and turns there.
 */
function secondsAfterTurn(world: World, sighting: Sighting, waiting: Waiting): number | null {
  const seconds = secondsByItsEnd(world, sighting, waiting);
  const { unit, isQuick } = sighting;
  // A simulated vehicle also counts while it rests at the end, although it takes no rides then.
  const mayTake = isQuick || world.vehicles.has(unit.id);
  return seconds !== null && mayTake && suitsAtItsEnd(world, sighting, waiting) ? seconds : null;
}

/** Seconds until a vehicle that can take the passenger turns into their direction, or null. */
export function secondsToTurn(world: World, sighting: Sighting, waiting: Waiting): number | null {
  const meters = metersToTurn(world, sighting, waiting.direction);
  return meters !== null && suitsAtItsEnd(world, sighting, waiting) ? meters / sighting.pace : null;
}

/**
 * Seconds until a vehicle passes the passenger after it has turned. One that has already passed them
 * turns twice. Its free seats don't matter, since it empties where it turns.
 */
export function secondsByTurning(world: World, sighting: Sighting, waiting: Waiting) {
  const { unit, direction: now, fix, capacity, pace } = sighting;
  const { direction, point, partySize } = waiting;
  const suitsLater =
    hasComfort(sighting, waiting) &&
    capacity >= partySize &&
    !isCreditBlocked(world, unit.driverId) &&
    turnsByItself(world, sighting);
  if (!suitsLater) return null;
  const metersToEnd = now.lengthMeters - placeOnLine(now.line, fix).alongMeters;
  const metersBack = now.id === direction.id ? direction.lengthMeters : 0;
  return (metersToEnd + metersBack + metersUntil(direction.line, 0, point)) / pace;
}

/**
 * If the passenger could get on where the vehicle turns, there is a seat for them after it, too.
 */
function suitsAtItsEnd(world: World, sighting: Sighting, waiting: Waiting): boolean {
  const { direction } = sighting;
  const point = direction.line.at(-1);
  return point !== undefined && suits(world, sighting, { ...waiting, direction, point });
}

/** Seconds until a vehicle comes by, whether or not it can take anybody. */
export const secondsUntil = (
  world: World,
  sighting: Sighting,
  { direction, point }: Pick<Waiting, 'direction' | 'point'>,
  /** How many metres too far away a vehicle may be and still count. */
  slackMeters = 0,
): number | null =>
  sighting.direction.id === direction.id
    ? (secondsTo(world, sighting, point) ?? secondsBack(world, sighting, point, slackMeters))
    : secondsByItsEnd(world, sighting, { direction, point }, slackMeters);

/**
 * Seconds until a vehicle that has just turned reaches the place. A driver's journey turns shortly
 * before the end of the line, so the vehicle hasn't passed the passengers who wait at the very end.
 */
function secondsBack(
  world: World,
  sighting: Sighting,
  point: Point,
  slackMeters: number,
): number | null {
  const { unit, fix, direction } = sighting;
  const journey = journeyOf(world, unit);
  const hasJustTurned =
    !!journey && isNearStart(direction, fix, slackMeters) && !hasSetOut(world, journey);
  return hasJustTurned ? Math.abs(metersAhead(sighting, point)) / sighting.pace : null;
}

/**
 * Seconds until a vehicle that still has to turn reaches the place. Null if it doesn't turn
 * automatically at the end of its line, or is more than about two minutes away from the place.
 */
function secondsByItsEnd(
  world: World,
  sighting: Sighting,
  { direction, point }: Pick<Waiting, 'direction' | 'point'>,
  slackMeters = 0,
): number | null {
  const toEnd = metersToTurn(world, sighting, direction);
  if (toEnd === null) return null;
  const meters = toEnd + metersUntil(direction.line, 0, point);
  const isSoon = meters - slackMeters <= SOON_SECONDS * townPace(world.life);
  return isSoon ? meters / sighting.pace : null;
}

/** Metres to the end of the line, if the vehicle turns into `direction` there automatically. */
function metersToTurn(world: World, sighting: Sighting, direction: TownDirection): number | null {
  const { direction: now, fix } = sighting;
  if (opposite(now)?.id !== direction.id || !turnsByItself(world, sighting)) return null;
  return now.lengthMeters - placeOnLine(now.line, fix).alongMeters;
}

function turnsByItself(world: World, { unit }: Sighting): boolean {
  const vehicle = world.vehicles.get(unit.id);
  return vehicle ? vehicle.detour === null : journeyOf(world, unit)?.turnsByItself === true;
}

/** Whether the vehicle has what the passenger wants, and hasn't passed them yet. */
function suits(world: World, sighting: Sighting, waiting: Waiting): boolean {
  const { direction, point, ...wishes } = waiting;
  const { unit } = sighting;
  if (world.vehicles.has(unit.id)) {
    return hasComfort(sighting, wishes) && hasSeats(sighting, wishes);
  }
  const { trayecto, direction: sense } = direction;
  const asked = { ...wishes, routeId: trayecto.id, direction: sense, meetingPoint: point };
  return obstacleFor(world, unit, asked) === null;
}

const hasComfort = ({ hasAir }: Sighting, { comfort }: Pick<Waiting, 'comfort'>): boolean =>
  comfort === 'ANY' || (comfort === 'AIR') === hasAir;

export const hasSeats = (
  { seatsAvailable, capacity }: Sighting,
  { partySize, exclusive }: { partySize: number; exclusive?: boolean },
): boolean => seatsAvailable >= (exclusive ? Math.max(capacity, partySize) : partySize);

export interface Coming {
  sighting: Sighting;
  seconds: number;
}

/**
 * The first vehicle to come that can take the passenger. One that still has to turn only counts if
 * no other is coming.
 */
export const nextFor = (
  world: World,
  sightings: readonly Sighting[],
  waiting: Waiting,
): Coming | undefined =>
  firstOf(sightings, (sighting) => secondsOnItsWay(world, sighting, waiting)) ??
  firstOf(sightings, (sighting) => secondsAfterTurn(world, sighting, waiting));

/** The vehicle that arrives first. */
export const firstOf = (
  sightings: readonly Sighting[],
  secondsUntil: (sighting: Sighting) => number | null,
): Coming | undefined =>
  inOrder(
    sightings.flatMap((sighting) => {
      const seconds = secondsUntil(sighting);
      return seconds === null ? [] : [{ sighting, seconds }];
    }),
  )[0];

/**
 * Vehicles in the order in which they arrive. Those that queue where their direction begins leave in
 * the order in which they came there, whichever of them seems nearest. While the first one waits for
 * a passenger at the terminal, its driver can't be asked, so the next one takes its turn.
 */
export function inOrder<Each extends Coming>(coming: readonly Each[]): Each[] {
  const turns = coming
    .filter(({ sighting }) => sighting.queuesSince !== null)
    .toSorted(({ sighting: a }, { sighting: b }) => byTurn(a, b));
  // By direction, when the first vehicle of its queue could arrive.
  const queues = new Map<string, number>();
  for (const { sighting, seconds } of turns) {
    const { id } = sighting.direction;
    if (!queues.has(id)) queues.set(id, seconds + secondsFromStart(sighting));
  }
  const arrival = ({ sighting, seconds }: Coming) =>
    sighting.queuesSince === null ? seconds : (queues.get(sighting.direction.id) ?? seconds);
  return coming.toSorted((a, b) => arrival(a) - arrival(b) || byTurn(a.sighting, b.sighting));
}

const byTurn = (a: Sighting, b: Sighting): number =>
  Number(b.isQuick) - Number(a.isQuick) || Number(a.queuesSince) - Number(b.queuesSince);

/** A vehicle that has just turned still drives to the very beginning of its direction. */
const secondsFromStart = ({ direction, fix, pace }: Sighting): number =>
  placeOnLine(direction.line, fix).alongMeters / pace;
