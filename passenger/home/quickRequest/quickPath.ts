import { objectRows } from '@/core/tools/rows';
import type { Region } from '@/device/map/types';
import { type Coordinates, isOnEarth, placeOf, pointOf } from '@/domain/coordinates';
import { nearestOnLine } from '@/domain/geometry';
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
  if (!isOnEarth(point) || path.length < 2) return undefined;
  const nearest = nearestOnLine(path.map(pointOf), pointOf(point));
  return { point: placeOf(nearest.point), meters: nearest.offMeters };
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
