import { distanceMeters, pointAlong } from '@/domain/geometry';

import { stopsBeforeOffers } from '../journeys/availability';
import type { RideWishes } from '../rides/ride';
import { townPace } from '../town/townLife';
import type { TownDirection } from '../town/trayectos';
import { isAway } from '../tracking/away';
import {
  firstOf,
  nextFor,
  secondsByTurning,
  secondsOnItsWay,
  secondsToTurn,
  secondsUntil,
} from '../tracking/coming';
import type { Waiting } from '../tracking/coming';
import {
  firstInReach,
  isInReach,
  reachesAny,
  SHORT_WAIT_SECONDS,
  waitAfterTurn,
  waitFor,
} from '../tracking/reach';
import type { Walker } from '../tracking/reach';
import type { Sighting } from '../tracking/sight';
import type { World } from '../world';

/** After turning, a driver still needs time to answer before the search ends. */
const TURN_SECONDS = 100;

interface Wanted {
  direction: TownDirection;
  wishes: Pick<
    RideWishes,
    'meetingPoint' | 'partySize' | 'exclusive' | 'comfort' | 'excludedUnitId' | 'isAutomatic'
  >;
  walkSeconds: number;
  /** The vehicle that the passenger chose. Only that one counts then. */
  chosenId?: string;
}

/**
 * The vehicle that is announced for a trip. One whose driver is away only counts if the passenger
 * chose it, or if an automatic request has no other.
 */
export function vehicleFor(world: World, running: readonly Sighting[], wanted: Wanted) {
  const coming = running.filter(
    ({ unit }) => unit.id === wanted.chosenId || !isAway(world, unit.id),
  );
  const found = firstVehicle(world, coming, wanted);
  if (found || !wanted.wishes.isAutomatic || coming.length === running.length) return found;
  const away = firstVehicle(world, running, wanted);
  return away?.isInReach ? away : undefined;
}

/**
 * The first suitable vehicle that the passenger can reach on foot. If they can't reach any, the
 * first suitable one. Vehicles that still have to turn into the passenger's direction only count if
 * no other can be reached. An automatic request needs one that comes soon, while any other only
 * needs one that turns early enough in the search.
 */
function firstVehicle(
  world: World,
  running: readonly Sighting[],
  { direction, wishes, walkSeconds, chosenId }: Wanted,
) {
  const { meetingPoint, partySize, exclusive, comfort, excludedUnitId, isAutomatic } = wishes;
  const waiting = { direction, point: meetingPoint, partySize, exclusive, comfort };
  const asked = running.filter(
    ({ unit }) => unit.id !== excludedUnitId && unit.id === (chosenId ?? unit.id),
  );
  const walker = { direction, point: meetingPoint, walkSeconds };
  // The home also announces vehicles that are busy at a stop. If the passenger asks for one, its
  // driver gets the request after that stop. An automatic request would be open to other drivers by
  // then, so it only finds such a vehicle if no other comes.
  const mayBeBusy = chosenId !== undefined || isAutomatic;
  const secondsTo = mayBeBusy ? secondsWithStops : secondsOnItsWay;
  const coming = firstInReach(world, asked, walker, (sightings) => {
    // An automatic request also finds a vehicle that turns soon.
    const free = isAutomatic ? nextFor(world, sightings, waiting) : undefined;
    return free ?? firstOf(sightings, (sighting) => secondsTo(world, sighting, waiting));
  });
  if (chosenId) return coming;
  if (coming?.isInReach || (coming && isAutomatic)) return coming;
  // An automatic request waits at home until a vehicle has turned. The passenger then needs some time
  // to notice that, and to confirm the trip. Those who live near have it until the vehicle passes.
  const needsTime = isAutomatic && !reachesAny(walker);
  const isInTime = (waitSeconds: number) =>
    needsTime ? waitSeconds <= SHORT_WAIT_SECONDS : isInReach(waitSeconds);
  const reachable = asked.filter((sighting) => isInTime(waitFor(world, sighting, walker)));
  if (!isAutomatic) {
    const turning = firstOf(reachable, (sighting) => secondsToTurn(world, sighting, waiting));
    if (turning && turning.seconds <= TURN_SECONDS) return { ...turning, isInReach: true };
    // Simulated drivers turn back for a passenger from anywhere, so a search makes sense. But even
    // one from the further end of the line doesn't wait for somebody who walks for much longer.
    const ends = [direction.line[0], direction.line.at(-1)];
    const furthest = Math.max(...ends.map((end) => (end ? distanceMeters(end, meetingPoint) : 0)));
    const canTurnBack =
      isInReach(walkSeconds - furthest / townPace(world.life)) &&
      asked.some(({ unit }) => world.vehicles.has(unit.id));
    if (coming || canTurnBack) return coming;
  }
  // One that is busy at a stop, or still has to turn, is found during the search.
  if (reachable.some(({ isAskable }) => isAskable)) return undefined;
  // Near the beginning of the line, the passenger would search in vain: drivers are only asked once
  // they have turned, and are gone before somebody who sets out then is there. So they have to walk
  // to the meeting point first.
  const late = asked.filter((sighting) => !isInTime(waitAfterTurn(sighting, walker)));
  const missed = firstOf(late, (sighting) => secondsByTurning(world, sighting, waiting));
  return missed && { ...missed, isInReach: false };
}

/**
 * Seconds until the first vehicle can pick up the passenger, even if it is busy at a stop before
 * that, or still has to turn. Null if none will.
 */
export function secondsToBoard(
  world: World,
  running: readonly Sighting[],
  waiting: Waiting & Walker,
): number | null {
  const seconds = running.flatMap((sighting) => {
    if (isAway(world, sighting.unit.id)) return [];
    const soon = secondsWithStops(world, sighting, waiting);
    const isInTime = soon !== null && isInReach(waitFor(world, sighting, waiting));
    return (isInTime ? soon : secondsByTurning(world, sighting, waiting)) ?? [];
  });
  return seconds.length > 0 ? Math.min(...seconds) : null;
}

/**
 * Seconds until the vehicle reaches the passenger, even if its driver is busy at a stop before that.
 * Null if it doesn't come, or passes them before the driver can be asked.
 */
function secondsWithStops(world: World, sighting: Sighting, waiting: Waiting): number | null {
  const isComing = secondsOnItsWay(world, onceFree(world, sighting), waiting) !== null;
  return isComing ? secondsUntil(world, sighting, waiting) : null;
}

/**
 * The vehicle as it will be when its driver can be asked. If they are busy at a stop, that is after
 * it.
 */
function onceFree(world: World, sighting: Sighting): Sighting {
  const stops = stopsBeforeOffers(world, sighting.unit) ?? [];
  if (stops.length === 0) return sighting;
  const last = Math.max(...stops.map(({ along }) => along));
  const place = pointAlong(sighting.direction.line, last);
  return { ...sighting, isQuick: true, fix: { ...sighting.fix, ...place, along: last, speed: 0 } };
}
