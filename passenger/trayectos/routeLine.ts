import { displayedNumber, objectRows } from '@/core/tools/rows';
import type { Region } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';
import type { PublishedRoute } from '@/domain/corridors';
import { decodeRoutePolyline } from '@/passenger/maps/routePolylines';

import { publishedDirections } from './timeline/directions';

/**
 * The line of a trayecto, with the way back if that uses other streets. Without one, straight lines
 * between its stops.
 */
export function routeLine(
  route: Partial<Pick<PublishedRoute, 'polyline' | 'stops' | 'directions'>> | null | undefined,
): Coordinates[] {
  const line = decodeRoutePolyline(route?.polyline);
  if (line.length < 2) return pointsOf(route?.stops);
  const back = publishedDirections(route).find(({ direction }) => direction === 'VUELTA');
  const wayBack = decodeRoutePolyline(back?.polyline);
  const isSameWay = JSON.stringify(wayBack) === JSON.stringify([...line].reverse());
  return isSameWay ? line : [...line, ...wayBack];
}

/** The positions of stops or vehicles. Rows without one are left out. */
export const pointsOf = (rows: unknown): Coordinates[] =>
  objectRows<{ lat?: unknown; lng?: unknown }>(rows).flatMap((row) => {
    const [latitude, longitude] = [displayedNumber(row.lat), displayedNumber(row.lng)];
    return latitude === null || longitude === null ? [] : [{ latitude, longitude }];
  });

const [NARROWEST, WIDEST, USUAL] = [0.045, 1, 0.035];

/** Leaves room for the markers at the edge. */
export function withMarkerPadding(region: Region): Region {
  const span = (delta: number, share: number) =>
    Math.min(WIDEST, Math.max(NARROWEST, (delta || USUAL) * share));
  return {
    ...region,
    latitudeDelta: span(region.latitudeDelta, 1.45),
    longitudeDelta: span(region.longitudeDelta, 1.35),
  };
}
