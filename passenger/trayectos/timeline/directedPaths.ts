import { type Coordinates, isOnEarth, metersBetween } from '@/domain/coordinates';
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

const METERS_PER_DEGREE = 111_195;
const SHORTEST_SEGMENT_METERS = 0.1;
const LEGS_JOIN_METERS = 35;
const REVERSED_METERS = 40;
// A point is ambiguous if another stretch of the path is almost as near, but far away along the
// path. This happens on a road that is driven there and back.
const [OTHER_STRETCH_METERS, AS_NEAR_METERS] = [120, 8];

interface Stretch {
  from: Coordinates;
  /** Metres in a degree of longitude at this latitude. */
  metersPerLongitude: number;
  /** Metres to its end, eastwards and northwards, and its length. */
  east: number;
  north: number;
  length: number;
  /** Metres along the path where it begins. */
  start: number;
}

/**
 * Caches the stretches of each path: in a busy town, every answer projects hundreds of points on
 * the same few paths.
 */
const measured = new WeakMap<readonly Coordinates[], Stretch[]>();

function stretchesOf(path: readonly Coordinates[]): Stretch[] {
  const known = measured.get(path);
  if (known) return known;
  const stretches: Stretch[] = [];
  let start = 0;
  for (const [index, from] of path.every(isOnEarth) ? path.entries() : []) {
    const to = path[index + 1] ?? from;
    const metersPerLongitude = METERS_PER_DEGREE * Math.cos((from.latitude * Math.PI) / 180);
    const east = (to.longitude - from.longitude) * metersPerLongitude;
    const north = (to.latitude - from.latitude) * METERS_PER_DEGREE;
    const length = Math.hypot(east, north);
    if (length < SHORTEST_SEGMENT_METERS) continue;
    stretches.push({ from, metersPerLongitude, east, north, length, start });
    start += length;
  }
  measured.set(path, stretches);
  return stretches;
}

/**
 * Finds where along a path a point lies. Returns undefined if that is ambiguous, or if the point or
 * the path is invalid. It runs for every vehicle on every stretch of its path, and two lists of
 * numbers take a fifth of the time that objects would.
 */
export function projectOnDirectedPath(
  point: Coordinates,
  path: readonly Coordinates[],
): PathProjection | undefined {
  const stretches = isOnEarth(point) ? stretchesOf(path) : [];
  const offsets: number[] = [];
  const distances: number[] = [];
  let best = 0;
  for (const { from, metersPerLongitude, east, north, length, start } of stretches) {
    const pointEast = (point.longitude - from.longitude) * metersPerLongitude;
    const pointNorth = (point.latitude - from.latitude) * METERS_PER_DEGREE;
    const reached = (pointEast * east + pointNorth * north) / (length * length);
    const share = Math.min(1, Math.max(0, reached));
    const offEast = pointEast - share * east;
    const offNorth = pointNorth - share * north;
    const distance = Math.sqrt(offEast * offEast + offNorth * offNorth);
    offsets.push(start + share * length);
    if (distances.push(distance) > 1 && distance < (distances[best] ?? 0)) {
      best = distances.length - 1;
    }
  }

  const [last, offset, distance] = [stretches.at(-1), offsets[best], distances[best]];
  if (!last || offset === undefined || distance === undefined) return undefined;
  const isAmbiguous = distances.some(
    (other, index) =>
      other - distance <= AS_NEAR_METERS &&
      Math.abs((offsets[index] ?? offset) - offset) > OTHER_STRETCH_METERS,
  );
  return isAmbiguous ? undefined : { offset, distance, totalMeters: last.start + last.length };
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
