import { type Coordinates, isOnEarth, metersBetween, placeOf } from '@/domain/coordinates';
import { decodePoints } from '@/domain/geometry';

/** Matches whole pairs of encoded numbers only, so that a text that was cut off is rejected. */
const WHOLE_POLYLINE = /^(?:(?:[_-~]*[?-^]){2})+$/;

/** The points of a line, whether it came as an encoded polyline or as a list in JSON. */
export function decodeRoutePolyline(polyline: string | null | undefined): Coordinates[] {
  const text = String(polyline ?? '').trim();
  const listed = text.startsWith('[') ? fromJson(text) : null;
  if (listed) return listed;
  if (!WHOLE_POLYLINE.test(text)) return [];
  return decodePoints(text).map(placeOf).filter(isOnEarth);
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

export const pathDistanceKm = (points: readonly Coordinates[]): number =>
  points
    .slice(1)
    .reduce((sum, point, index) => sum + metersBetween(points[index] ?? point, point), 0) / 1000;
