import { type Coordinates, isOnEarth, metersBetween, pointOf } from '@/domain/coordinates';
import { feetOnLine, lengthMeters, type Point } from '@/domain/geometry';
import { decodeRoutePolyline } from '@/passenger/maps/routePolylines';

import type { ShownUnit } from '../tracking/shownUnits';

/** A path in driving order. */
export interface DirectedPath {
  path: readonly Coordinates[];
  /** Shared by the vehicles that run the same legs of the same trayecto. */
  key: string;
}

export interface PathProjection {
  /** Metres along the path from its first point. */
  offset: number;
  /** Metres from the path. */
  distance: number;
  totalMeters: number;
}

const LEGS_JOIN_METERS = 35;
const REVERSED_METERS = 40;
// A point is ambiguous if another stretch of the path is almost as near, but far away along the
// path. This happens on a road that is driven there and back.
const [OTHER_STRETCH_METERS, AS_NEAR_METERS] = [120, 8];

/** Each path as a line. Keeping them lets `feetOnLine` measure each one only once. */
const lines = new WeakMap<readonly Coordinates[], readonly Point[]>();

function lineOf(path: readonly Coordinates[]): readonly Point[] {
  const line = lines.get(path) ?? (path.every(isOnEarth) ? path.map(pointOf) : []);
  lines.set(path, line);
  return line;
}

/**
 * Finds where along a path a point lies. Returns undefined if that is ambiguous, or if the point or
 * the path is invalid.
 */
export function projectOnDirectedPath(
  point: Coordinates,
  path: readonly Coordinates[],
): PathProjection | undefined {
  const line = isOnEarth(point) ? lineOf(path) : [];
  const { offMeters, alongMeters, nearest } = feetOnLine(line, pointOf(point));
  const [distance, offset] = [offMeters[nearest], alongMeters[nearest]];
  if (distance === undefined || offset === undefined) return undefined;
  const isAmbiguous = offMeters.some(
    (other, index) =>
      other - distance <= AS_NEAR_METERS &&
      Math.abs((alongMeters[index] ?? offset) - offset) > OTHER_STRETCH_METERS,
  );
  return isAmbiguous ? undefined : { offset, distance, totalMeters: lengthMeters(line) };
}

type Legs = NonNullable<ShownUnit['quickPath']>;
type Way = { path: Coordinates[]; ids: string[] };

const MOST_WAYS = 100;
/**
 * The paths that were built from vehicles' legs. All vehicles of a direction send the same legs
 * with every answer.
 */
const ways = new Map<string, Way | undefined>();

/** The path that a vehicle says it runs. Undefined if its legs don't form one. */
export function directedPath(unit: ShownUnit): DirectedPath | undefined {
  const legs: unknown = unit.quickPath;
  if (!Array.isArray(legs) || legs.length === 0) return undefined;
  const text = JSON.stringify(legs);
  if (!ways.has(text)) {
    if (ways.size >= MOST_WAYS) ways.clear();
    ways.set(text, wayOf(legs));
  }
  const way = ways.get(text);
  if (!way) return undefined;
  const { routeId = '', targetZoneId = '', direction = '' } = unit;
  return { path: way.path, key: JSON.stringify([routeId, targetZoneId, direction, way.ids]) };
}

function wayOf(legs: (Legs[number] | null)[]): Way | undefined {
  const path: Coordinates[] = [];
  const ids: string[] = [];
  for (const leg of legs) {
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
  return { path, ids };
}

type Ends = Partial<Pick<Legs[number], 'from' | 'to'>>;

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
