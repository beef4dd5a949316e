import { objectRows } from '@/core/tools/rows';
import type { Region } from '@/device/map/types';
import { type Coordinates, isOnEarth } from '@/domain/coordinates';
import type { HomeUnit } from '@/passenger/maps/fleet';
import { decodeRoutePolyline } from '@/passenger/maps/routePolylines';

import { regionFor } from '../state/passengerPlace';

type Leg = Partial<HomeUnit['quickPath'][number]>;

/** The whole line of the vehicle's direction. A leg without a line of its own is straight. */
export const quickPath = (unit?: Pick<HomeUnit, 'quickPath'>): Coordinates[] =>
  objectRows<Leg>(unit?.quickPath).flatMap(({ polyline, from, to }) => {
    const line = decodeRoutePolyline(polyline);
    if (line.length > 1) return line;
    return [from, to]
      .map((place) => ({ latitude: place?.lat ?? NaN, longitude: place?.lng ?? NaN }))
      .filter(isOnEarth);
  });

const METERS_PER_DEGREE = 111_320;

export interface QuickPoint {
  point: Coordinates;
  /** The distance from the given point. */
  meters: number;
}

/** The point of a line that is nearest to the given one. */
export function nearestQuickPoint(
  point: Coordinates,
  path: readonly Coordinates[],
): QuickPoint | undefined {
  if (!isOnEarth(point)) return undefined;
  const narrowing = Math.cos((point.latitude * Math.PI) / 180);
  const perLongitude = Math.max(1000, METERS_PER_DEGREE * narrowing);
  const vector = (from: Coordinates, to: Coordinates) => ({
    east: (to.longitude - from.longitude) * perLongitude,
    north: (to.latitude - from.latitude) * METERS_PER_DEGREE,
  });

  let nearest: QuickPoint | undefined;
  path.slice(1).forEach((to, index) => {
    const from = path[index] ?? to;
    if (!isOnEarth(from) || !isOnEarth(to)) return;
    const start = vector(point, from);
    const way = vector(from, to);
    const squared = way.east ** 2 + way.north ** 2 || 1;
    const reached = -(start.east * way.east + start.north * way.north) / squared;
    const share = Math.min(1, Math.max(0, reached));
    const meters = Math.hypot(start.east + share * way.east, start.north + share * way.north);
    if (nearest && meters >= nearest.meters) return;
    nearest = {
      meters,
      point: {
        latitude: from.latitude + share * (to.latitude - from.latitude),
        longitude: from.longitude + share * (to.longitude - from.longitude),
      },
    };
  });
  return nearest;
}

const SPACE = 2.2;

/** The region with the passenger and the place where the vehicle comes nearest. */
export function quickRequestRegion(origin: Coordinates, path: readonly Coordinates[]): Region {
  const near = nearestQuickPoint(origin, path)?.point;
  const around = regionFor(origin);
  if (!near) return around;
  const span = (axis: keyof Coordinates) => SPACE * Math.abs(origin[axis] - near[axis]);
  return {
    latitude: (origin.latitude + near.latitude) / 2,
    longitude: (origin.longitude + near.longitude) / 2,
    latitudeDelta: Math.max(around.latitudeDelta, span('latitude')),
    longitudeDelta: Math.max(around.longitudeDelta, span('longitude')),
  };
}
