import { secondsTo } from '../tracking/sight';
import type { Sighting } from '../tracking/sight';
import type { World } from '../world';
import type { Corridor } from './corridor';
import type { QuoteRequest } from './quoteRequest';

/** The first to come of those that suit the passenger; when they chose one, that one or none. */
export function vehicleFor(
  world: World,
  request: QuoteRequest,
  corridor: Corridor,
  running: readonly Sighting[],
): Sighting | undefined {
  const { partySize, exclusiveRide, comfortPreference: comfort = 'ANY' } = request;
  const fitting = running.filter((sighting) => {
    const { unit, isQuick, hasAir } = sighting;
    if (request.quickUnitId && unit.id !== request.quickUnitId) return false;
    if (request.automaticExcludeUnitId === unit.id) return false;
    if (comfort !== 'ANY' && (comfort === 'AIR') !== hasAir) return false;
    return isQuick && hasSeats(sighting, { partySize, exclusive: exclusiveRide });
  });
  return firstToCome(world, fitting, corridor);
}

export const firstToCome = (
  world: World,
  units: readonly Sighting[],
  { direction, pickup }: Corridor,
): Sighting | undefined =>
  units
    .filter((sighting) => sighting.direction.id === direction.id)
    .map((sighting) => ({ sighting, seconds: secondsTo(world, sighting, pickup.point) }))
    .filter(({ seconds }) => seconds !== null)
    .toSorted((a, b) => (a.seconds ?? 0) - (b.seconds ?? 0))[0]?.sighting;

export const hasSeats = (
  { seatsAvailable, capacity }: Sighting,
  { partySize, exclusive }: { partySize: number; exclusive?: boolean },
): boolean => seatsAvailable >= (exclusive ? Math.max(capacity, partySize) : partySize);
