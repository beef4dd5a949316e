import type { Region } from '@/device/map/types';
import { type Coordinates, placeOf } from '@/domain/coordinates';
import { decodePoints, lengthMeters } from '@/domain/geometry';

export const decodePolyline = (text: string | null | undefined): Coordinates[] =>
  decodePoints(text ?? '').map(placeOf);

/** Kilometres with one decimal, or null if there is no line. */
export function polylineDistanceKm(text: string | null | undefined): number | null {
  const line = decodePoints(text ?? '');
  return line.length < 2 ? null : Math.round(lengthMeters(line) / 100) / 10;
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
