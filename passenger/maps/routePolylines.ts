import { decodePoints } from '@/domain/geometry';

import { type Coordinates, isOnEarth } from './coordinates';

/** Pairs of encoded numbers. A text that was cut in the middle of one is no way to anywhere. */
const WHOLE_POLYLINE = /^(?:(?:[_-~]*[?-^]){2})+$/;

/** The points of a line, whether it came as an encoded polyline or as a list in JSON. */
export function decodeRoutePolyline(polyline: string | null | undefined): Coordinates[] {
  const text = String(polyline ?? '').trim();
  const listed = text.startsWith('[') ? fromJson(text) : null;
  if (listed) return listed;
  if (!WHOLE_POLYLINE.test(text)) return [];
  return decodePoints(text)
    .map(({ lat, lng }) => ({ latitude: lat, longitude: lng }))
    .filter(isOnEarth);
}

type ListedPoint =
  | [latitude: unknown, longitude: unknown]
  | Partial<Record<'latitude' | 'lat' | 'longitude' | 'lng', unknown>>;

function fromJson(text: string): Coordinates[] | null {
  try {
    const points = JSON.parse(text) as ListedPoint[];
    return points
      .map((point) => {
        const [latitude, longitude] = Array.isArray(point)
          ? point
          : [point.latitude ?? point.lat, point.longitude ?? point.lng];
        return { latitude: Number(latitude), longitude: Number(longitude) };
      })
      .filter(isOnEarth);
  } catch {
    return null;
  }
}

const EARTH_DIAMETER_METERS = 12_742_000;
const RADIANS = Math.PI / 180;

export function greatCircleMeters(a: Coordinates, b: Coordinates): number {
  const north = Math.sin(((b.latitude - a.latitude) * RADIANS) / 2) ** 2;
  const east = Math.sin(((b.longitude - a.longitude) * RADIANS) / 2) ** 2;
  const term = north + Math.cos(a.latitude * RADIANS) * Math.cos(b.latitude * RADIANS) * east;
  return EARTH_DIAMETER_METERS * Math.asin(Math.sqrt(Math.min(1, term)));
}

export const pathDistanceKm = (points: readonly Coordinates[]): number =>
  points
    .slice(1)
    .reduce((sum, point, index) => sum + greatCircleMeters(points[index] ?? point, point), 0) /
  1000;
