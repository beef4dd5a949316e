import { displayedNumber, objectRows } from '@/core/tools/rows';
import type { Region } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';
import type { PublishedRoute } from '@/domain/corridors';
import { decodeRoutePolyline } from '@/passenger/maps/routePolylines';

/** The line of a trayecto. Without one, straight lines between its stops. */
export function routeLine(
  route: Partial<Pick<PublishedRoute, 'polyline' | 'stops'>> | null | undefined,
): Coordinates[] {
  const line = decodeRoutePolyline(route?.polyline);
  return line.length > 1 ? line : pointsOf(route?.stops);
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
