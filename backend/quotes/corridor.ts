import { nearestOnLine } from '@/domain/geometry';
import type { Place, PlaceOnLine, Point } from '@/domain/geometry';

import type { TownDirection } from '../town/trayectos';

const REACH_METERS = 2500;
/** Nobody rides to where they get on. */
const SHORTEST_METERS = 100;

/** Where a passenger gets on and off along one direction. */
export interface Corridor {
  direction: TownDirection;
  pickup: PlaceOnLine;
  /** The end of the line for somebody who gets off on the way. */
  dropoff: PlaceOnLine;
}

/** Null when the direction doesn't pass both places in this order. */
export function corridorOn(
  direction: TownDirection,
  origin: Point,
  destination: Place | null,
): Corridor | null {
  const { line, trayecto } = direction;
  const pickup = nearestOnLine(line, origin);
  const dropoff = destination
    ? nearestOnLine(line, destination)
    : { point: line.at(-1) ?? origin, offMeters: 0, alongMeters: trayecto.lengthMeters };
  const isReached = pickup.offMeters <= REACH_METERS && dropoff.offMeters <= REACH_METERS;
  const isOnward = dropoff.alongMeters - pickup.alongMeters >= SHORTEST_METERS;
  return isReached && isOnward ? { direction, pickup, dropoff } : null;
}

/** The direction that leaves the least way to both places. */
export function bestCorridor(
  directions: readonly TownDirection[],
  origin: Point,
  destination: Place | null,
): Corridor | null {
  const off = ({ pickup, dropoff }: Corridor) => pickup.offMeters + dropoff.offMeters;
  const [best] = directions
    .flatMap((direction) => corridorOn(direction, origin, destination) ?? [])
    .toSorted((a, b) => off(a) - off(b));
  return best ?? null;
}
