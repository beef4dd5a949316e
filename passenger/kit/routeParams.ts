import { displayedNumber } from '@/core/tools/rows';
import { type Coordinates, isOnEarth } from '@/domain/coordinates';

/**
 * A parameter that a screen was opened with. Screens pass "" for "none", and a link may repeat a
 * parameter.
 */
export type RouteParam = string | string[] | undefined;

/** The first value, trimmed, or "" if there is none. */
export const textParam = (value: RouteParam): string =>
  ((Array.isArray(value) ? value[0] : value) ?? '').trim();

/** Null if the parameter is missing or blank. A blank one would otherwise count as 0. */
export const numberParam = (value: RouteParam): number | null => displayedNumber(textParam(value));

/** Null unless the two parameters name a place on earth. */
export function pointParam(lat: RouteParam, lng: RouteParam): Coordinates | null {
  const [latitude, longitude] = [numberParam(lat), numberParam(lng)];
  if (latitude === null || longitude === null) return null;
  return isOnEarth({ latitude, longitude }) ? { latitude, longitude } : null;
}
