import type { Region } from '@/device/map/types';
import { type Coordinates, isOnEarth, TOWN_CENTER } from '@/domain/coordinates';

export const DEFAULT_REGION: Region = {
  ...TOWN_CENTER,
  latitudeDelta: 0.045,
  longitudeDelta: 0.045,
};

const [NARROWEST, WIDEST] = [0.00018, 0.18];
const NARROWEST_AROUND_PATH = 0.018;
const SPACE_AROUND_PATH = 1.35;

const hold = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));

/**
 * Returns the coordinates as numbers, even if they came as text, or null if they aren't on earth.
 */
export function validCoordinate(place: unknown): Coordinates | null {
  const { latitude, longitude } = (place ?? {}) as Partial<Record<keyof Coordinates, unknown>>;
  // An empty value would count as 0.
  if ([latitude, longitude].some((value) => value == null || value === '')) return null;
  const read = { latitude: Number(latitude), longitude: Number(longitude) };
  return isOnEarth(read) ? read : null;
}

/** A region that any map can show, whatever a screen has worked out. */
export function safeRegion(region: Region): Region {
  const center = validCoordinate(region);
  if (!center) return DEFAULT_REGION;
  const span = (value: unknown) => {
    const delta = Number(value);
    return Number.isFinite(delta) && delta > 0
      ? hold(delta, NARROWEST, WIDEST)
      : DEFAULT_REGION.latitudeDelta;
  };
  return {
    ...center,
    latitudeDelta: span(region.latitudeDelta),
    longitudeDelta: span(region.longitudeDelta),
  };
}

/** A region with all of the points and some space around them. */
export function regionForPath(
  points: readonly Coordinates[],
  fallback: Coordinates = DEFAULT_REGION,
): Region {
  const valid = points.filter(isOnEarth);
  if (valid.length === 0) {
    const { latitude, longitude } = isOnEarth(fallback) ? fallback : DEFAULT_REGION;
    return { ...DEFAULT_REGION, latitude, longitude };
  }
  const [south, north] = ends(valid.map(({ latitude }) => latitude));
  const [west, east] = ends(valid.map(({ longitude }) => longitude));
  const span = (from: number, to: number) =>
    hold((to - from) * SPACE_AROUND_PATH, NARROWEST_AROUND_PATH, WIDEST);
  return {
    latitude: (south + north) / 2,
    longitude: (west + east) / 2,
    latitudeDelta: span(south, north),
    longitudeDelta: span(west, east),
  };
}

const ends = (values: number[]): [least: number, most: number] =>
  values.reduce(
    ([least, most], value) => [Math.min(least, value), Math.max(most, value)],
    [Infinity, -Infinity],
  );
