import type { Region } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';
import { humanPlaceLabel } from '@/domain/placeLabels';
import { DEFAULT_REGION, validCoordinate } from '@/passenger/maps/mapRegions';

/** Points and regions for the ride's maps. Invalid coordinates count as missing. */

export const DEFAULT_POINT: Coordinates = {
  latitude: DEFAULT_REGION.latitude,
  longitude: DEFAULT_REGION.longitude,
};

export const isValidCoordinate = (point: unknown): boolean => validCoordinate(point) !== null;

export const safeCoordinate = (
  point: unknown,
  fallback: Coordinates = DEFAULT_POINT,
): Coordinates => validCoordinate(point) ?? fallback;

/** A point from two fields of the service's records. Null if they are invalid. */
export const finiteLatLng = (latitude: unknown, longitude: unknown): Coordinates | null =>
  validCoordinate({ latitude, longitude });

const UNKNOWN_SPAN = 0.045;
const clamp = (value: number, least: number, most: number) =>
  Math.min(most, Math.max(least, value));

export function safeMapRegion(region: Region, fallback: Coordinates = DEFAULT_POINT): Region {
  const span = (delta: number) =>
    Number.isFinite(delta) && delta > 0 ? clamp(delta, 0.002, 1) : UNKNOWN_SPAN;
  return {
    ...safeCoordinate(region, safeCoordinate(fallback)),
    latitudeDelta: span(region.latitudeDelta),
    longitudeDelta: span(region.longitudeDelta),
  };
}

/** The region around one place, or around the start and the end of a trip. */
export function regionFor(origin: unknown, destination?: unknown): Region {
  const from = safeCoordinate(origin);
  const to = validCoordinate(destination);
  if (!to) return { ...from, latitudeDelta: UNKNOWN_SPAN, longitudeDelta: UNKNOWN_SPAN };
  return safeMapRegion(
    boxOf([from, to], (span) => clamp(span * 1.55, 0.025, 0.25)),
    from,
  );
}

export function regionForPoints(
  points: readonly unknown[],
  fallback: unknown,
  widen = (span: number) => Math.max(0.012, span * 1.65),
): Region {
  const valid = points.flatMap((point) => validCoordinate(point) ?? []);
  return valid.length === 0 ? regionFor(fallback) : boxOf(valid, widen);
}

function boxOf(points: readonly Coordinates[], widen: (span: number) => number): Region {
  const latitudes = points.map(({ latitude }) => latitude);
  const longitudes = points.map(({ longitude }) => longitude);
  const [south, north] = [Math.min(...latitudes), Math.max(...latitudes)];
  const [west, east] = [Math.min(...longitudes), Math.max(...longitudes)];
  return {
    latitude: (south + north) / 2,
    longitude: (west + east) / 2,
    latitudeDelta: widen(north - south),
    longitudeDelta: widen(east - west),
  };
}

const OWN_PLACE = /^(tu )?ubicaci[oó]n actual$/i;

/**
 * A place as a passenger would name it. The text for their own position isn't a place name, but is
 * kept if it is the fallback.
 */
export const shortAddress = (text: unknown, fallback = ''): string =>
  humanPlaceLabel(text) ||
  humanPlaceLabel(fallback) ||
  (OWN_PLACE.test(fallback.trim()) ? fallback : '');
