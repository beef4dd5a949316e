import { firstOf, nextFor, secondsOnItsWay } from '../tracking/coming';
import { firstInReach } from '../tracking/reach';
import { secondsTo } from '../tracking/sight';
import type { Sighting } from '../tracking/sight';
import type { World } from '../world';
import type { Corridor } from './corridor';
import { isAutomatic } from './quoteRequest';
import type { QuoteRequest } from './quoteRequest';

/**
 * The first suitable vehicle that the passenger can reach on foot. If they can't reach any, the
 * first suitable one. If the passenger chose a vehicle, only that one counts. An automatic request
 * also finds one that is about to turn into the passenger's direction, if no other is coming.
 */
export function vehicleFor(
  world: World,
  request: QuoteRequest,
  { direction, pickup }: Corridor,
  running: readonly Sighting[],
  walkSeconds: number,
) {
  const {
    partySize,
    exclusiveRide: exclusive = false,
    comfortPreference: comfort = 'ANY',
  } = request;
  const { quickUnitId, automaticExcludeUnitId } = request;
  const waiting = { direction, point: pickup.point, partySize, exclusive, comfort };
  const asked = running.filter(
    ({ unit }) => unit.id !== automaticExcludeUnitId && unit.id === (quickUnitId ?? unit.id),
  );
  const walker = { direction, meetingPoint: pickup.point, walkSeconds };
  return firstInReach(world, asked, walker, (sightings) =>
    isAutomatic(request)
      ? nextFor(world, sightings, waiting)
      : firstOf(sightings, (sighting) => secondsOnItsWay(world, sighting, waiting)),
  );
}

/** The first vehicle to come, whether or not it has room. */
export const firstToCome = (
  world: World,
  units: readonly Sighting[],
  { direction, pickup }: Corridor,
): Sighting | undefined =>
  firstOf(units, (sighting) =>
    sighting.direction.id === direction.id ? secondsTo(world, sighting, pickup.point) : null,
  )?.sighting;
