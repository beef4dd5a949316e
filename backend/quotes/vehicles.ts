import { firstOf, nextFor, secondsOnItsWay } from '../tracking/coming';
import { secondsTo } from '../tracking/sight';
import type { Sighting } from '../tracking/sight';
import type { World } from '../world';
import type { Corridor } from './corridor';
import { isAutomatic } from './quoteRequest';
import type { QuoteRequest } from './quoteRequest';

/**
 * The first suitable vehicle to come. If the passenger chose a vehicle, only that one counts. An
 * automatic request also finds one that is about to turn into the passenger's direction, if no
 * other is coming.
 */
export function vehicleFor(
  world: World,
  request: QuoteRequest,
  { direction, pickup }: Corridor,
  running: readonly Sighting[],
): Sighting | undefined {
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
  const next = isAutomatic(request)
    ? nextFor(world, asked, waiting)
    : firstOf(asked, (sighting) => secondsOnItsWay(world, sighting, waiting));
  return next?.sighting;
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
