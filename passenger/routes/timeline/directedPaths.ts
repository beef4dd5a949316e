import { type Coordinates, isOnEarth, metersBetween } from '@/domain/coordinates';
import { decodeRoutePolyline } from '@/passenger/maps/routePolylines';

import type { ShownUnit } from '../tracking/shownUnits';

/** A way in driving order. */
export interface DirectedPath {
  path: Coordinates[];
  /** Vehicles that run the same legs of the same route share it. */
  key: string;
}

export interface PathProjection {
  /** Metres along the path from its first point. */
  offset: number;
  /** Metres from the path. */
  distance: number;
  totalMeters: number;
}

const METERS_PER_DEGREE = 111_195;
const SHORTEST_SEGMENT_METERS = 0.1;
const LEGS_JOIN_METERS = 35;
const REVERSED_METERS = 40;
// Two stretches of a path, one there and one back, on which a point could lie as well.
const [OTHER_STRETCH_METERS, AS_NEAR_METERS] = [120, 8];

export function eastNorthMeters(from: Coordinates, to: Coordinates): [east: number, north: number] {
  const narrowing = Math.cos((from.latitude * Math.PI) / 180);
  return [
    (to.longitude - from.longitude) * METERS_PER_DEGREE * narrowing,
    (to.latitude - from.latitude) * METERS_PER_DEGREE,
  ];
}

/** Where along a path a point lies; undefined when nobody can tell. */
export function projectOnDirectedPath(
  point: Coordinates,
  path: readonly Coordinates[],
): PathProjection | undefined {
  if (!isOnEarth(point) || path.length < 2 || !path.every(isOnEarth)) return undefined;
  const candidates: { offset: number; distance: number }[] = [];
  let totalMeters = 0;
  path.slice(1).forEach((to, index) => {
    const from = path[index] ?? to;
    const [east, north] = eastNorthMeters(from, to);
    const length = Math.hypot(east, north);
    if (length < SHORTEST_SEGMENT_METERS) return;
    const [pointEast, pointNorth] = eastNorthMeters(from, point);
    const reached = (pointEast * east + pointNorth * north) / length ** 2;
    const share = Math.min(1, Math.max(0, reached));
    candidates.push({
      offset: totalMeters + share * length,
      distance: Math.hypot(pointEast - share * east, pointNorth - share * north),
    });
    totalMeters += length;
  });

  const [first, ...others] = candidates;
  if (!first) return undefined;
  const best = others.reduce((near, next) => (next.distance < near.distance ? next : near), first);
  const isAmbiguous = candidates.some(
    ({ offset, distance }) =>
      Math.abs(offset - best.offset) > OTHER_STRETCH_METERS &&
      distance - best.distance <= AS_NEAR_METERS,
  );
  return isAmbiguous ? undefined : { ...best, totalMeters };
}

/** The way that a vehicle says it runs; undefined when its legs don't make one. */
export function directedPath(unit: ShownUnit): DirectedPath | undefined {
  const legs: unknown = unit.quickPath;
  if (!Array.isArray(legs) || legs.length === 0) return undefined;
  const path: Coordinates[] = [];
  const ids: string[] = [];
  for (const leg of legs as (NonNullable<ShownUnit['quickPath']>[number] | null)[]) {
    if (!leg?.id || typeof leg.id !== 'string' || ids.includes(leg.id)) return undefined;
    const line = decodeRoutePolyline(leg.polyline);
    const [start, end] = [line[0], line.at(-1)];
    if (!start || !end || line.length < 2) return undefined;
    const joint = path.at(-1);
    if (joint && metersBetween(joint, start) > LEGS_JOIN_METERS) return undefined;
    if (isReversed(leg, start, end)) return undefined;
    path.push(...line);
    ids.push(leg.id);
  }
  const { routeId = '', targetZoneId = '', direction = '' } = unit;
  return { path, key: JSON.stringify([routeId, targetZoneId, direction, ids]) };
}

type Ends = Partial<Pick<NonNullable<ShownUnit['quickPath']>[number], 'from' | 'to'>>;

function isReversed({ from, to }: Ends, start: Coordinates, end: Coordinates): boolean {
  const [first, last] = [from, to].map((place) => ({
    latitude: place?.lat ?? NaN,
    longitude: place?.lng ?? NaN,
  }));
  if (!first || !last || !isOnEarth(first) || !isOnEarth(last)) return false;
  const asDrawn = metersBetween(first, start) + metersBetween(last, end);
  const turned = metersBetween(first, end) + metersBetween(last, start);
  return asDrawn > turned + REVERSED_METERS;
}
