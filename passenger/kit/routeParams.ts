import { displayedNumber } from '@/core/tools/rows';
import { type Coordinates, isOnEarth } from '@/domain/coordinates';

/** What a screen was opened with. Screens hand over "" for "none", and a link may name a value twice. */
export type RouteParam = string | string[] | undefined;

/** The first value, trimmed; "" when there is none. */
export const textParam = (value: RouteParam): string =>
  ((Array.isArray(value) ? value[0] : value) ?? '').trim();

/** Null for a blank one too, which would otherwise read as 0. */
export const numberParam = (value: RouteParam): number | null => displayedNumber(textParam(value));

/** Null unless both halves name a place on earth. */
export function pointParam(lat: RouteParam, lng: RouteParam): Coordinates | null {
  const [latitude, longitude] = [numberParam(lat), numberParam(lng)];
  if (latitude === null || longitude === null) return null;
  return isOnEarth({ latitude, longitude }) ? { latitude, longitude } : null;
}
