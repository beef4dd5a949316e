import { pointAlong } from '@/domain/geometry';

import { stopsBeforeOffers } from '../journeys/availability';
import type { RideWishes } from '../rides/ride';
import { UNCERTAIN_SEARCH_MS } from '../rides/rides';
import { placeOnLine } from '../town/onLine';
import type { TownDirection } from '../town/trayectos';
import { firstOf, nextFor, secondsOnItsWay, secondsToTurn } from '../tracking/coming';
import type { Waiting } from '../tracking/coming';
import { firstInReach, isInReach, SHORT_WAIT_SECONDS, waitAfterTurn } from '../tracking/reach';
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
 * The first suitable vehicle that the passenger can reach on foot. If they can't reach any, the
 * first suitable one. Vehicles that still have to turn into the passenger's direction only count if
 * no other can be reached. An automatic request needs one that comes soon, while any other only
 * needs one that turns early enough in the search.
 */
export function vehicleFor(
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
  const chosen = chosenId ? asked[0] : undefined;
  const free = chosen ? [onceFree(world, chosen)] : asked;
  const coming = firstInReach(world, free, walker, (sightings) =>
    isAutomatic
      ? nextFor(world, sightings, waiting)
      : firstOf(sightings, (sighting) => secondsOnItsWay(world, sighting, waiting)),
  );
  if (chosen) return coming && { ...coming, sighting: chosen };
  if (coming?.isInReach || (coming && isAutomatic)) return coming;
  const reachable = asked.filter((sighting) => {
    const waitSeconds = waitAfterTurn(sighting, walker);
    // An automatic request waits at home until the vehicle has turned. The passenger then needs some
    // time to notice that, and to confirm the trip.
    return isAutomatic ? waitSeconds <= SHORT_WAIT_SECONDS : isInReach(waitSeconds);
  });
  const turning = firstOf(reachable, (sighting) => secondsToTurn(world, sighting, waiting));
  if (isAutomatic) {
    // The passenger would wait at home in vain, however long the vehicle takes to turn.
    return turning ? undefined : missedAfterTurn(world, asked, waiting, Infinity);
  }
  if (turning && turning.seconds <= TURN_SECONDS) return { ...turning, isInReach: true };
  // Simulated drivers turn back for a passenger from anywhere, so a search makes sense.
  const canTurnBack = asked.some(({ unit }) => world.vehicles.has(unit.id));
  if (coming || turning || canTurnBack) return coming;
  return missedAfterTurn(world, asked, waiting, UNCERTAIN_SEARCH_MS);
}

/**
 * The first vehicle that turns within `searchMs`, but whose driver isn't asked then: the passenger
 * would only set out after that, and be late. So they have to walk to the meeting point first.
 */
function missedAfterTurn(
  world: World,
  sightings: readonly Sighting[],
  waiting: Waiting,
  searchMs: number,
) {
  const missed = firstOf(sightings, (sighting) => {
    const seconds = secondsToTurn(world, sighting, waiting);
    if (seconds === null || seconds * 1000 > searchMs) return null;
    return seconds + placeOnLine(waiting.direction.line, waiting.point).alongMeters / sighting.pace;
  });
  return missed && { ...missed, isInReach: false };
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
  return { ...sighting, isQuick: true, fix: { ...sighting.fix, ...place, speed: 0 } };
}
