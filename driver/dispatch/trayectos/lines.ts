import type { Region } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';
import { decodePoints } from '@/domain/geometry';

export const decodePolyline = (text: string | null | undefined): Coordinates[] =>
  decodePoints(text ?? '').map(({ lat, lng }) => ({ latitude: lat, longitude: lng }));

const EARTH_DIAMETER_KM = 12_742;
const RADIANS = Math.PI / 180;

export function haversineKm(a: Coordinates, b: Coordinates): number {
  const north = Math.sin(((b.latitude - a.latitude) * RADIANS) / 2) ** 2;
  const east = Math.sin(((b.longitude - a.longitude) * RADIANS) / 2) ** 2;
  const narrowing = Math.cos(a.latitude * RADIANS) * Math.cos(b.latitude * RADIANS);
  return EARTH_DIAMETER_KM * Math.asin(Math.sqrt(Math.min(1, north + narrowing * east)));
}

/** Kilometres with one decimal, or null if there is no line. */
export function polylineDistanceKm(text: string | null | undefined): number | null {
  const line = decodePolyline(text);
  if (line.length < 2) return null;
  const km = line
    .slice(1)
    .reduce((sum, point, index) => sum + haversineKm(line[index] ?? point, point), 0);
  return Math.round(km * 10) / 10;
}

const MARGIN = 1.45;
const LEAST_SPAN = 0.012;

/** The part of the map that shows the whole trayecto. */
export function trayectoRegion(trayecto: { polyline?: string } | null): Region | null {
  const line = decodePolyline(trayecto?.polyline);
  if (line.length === 0) return null;
  const [lats, lngs] = [line.map((point) => point.latitude), line.map((point) => point.longitude)];
  const span = (values: number[]) => {
    const [least, most] = [Math.min(...values), Math.max(...values)];
    return { middle: (least + most) / 2, delta: Math.max(LEAST_SPAN, (most - least) * MARGIN) };
  };
  const [lat, lng] = [span(lats), span(lngs)];
  return {
    latitude: lat.middle,
    longitude: lng.middle,
    latitudeDelta: lat.delta,
    longitudeDelta: lng.delta,
  };
}

/** The colour of the line on the map, even if the trayecto has no valid one. */
export const officialRouteColor = (color: unknown) =>
  typeof color === 'string' && /^#[\da-f]{6}$/i.test(color) ? color : '#246BFD';
