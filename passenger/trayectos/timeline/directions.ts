import { identifiedRows } from '@/core/tools/rows';
import type { PublishedDirection, PublishedRoute } from '@/domain/corridors';
import type { Direction } from '@/domain/values';
import { decodeRoutePolyline } from '@/passenger/maps/routePolylines';

import type { ShownUnit } from '../tracking/shownUnits';

/** Finds the vehicles that run the direction shown on a screen. */

type Directed = Partial<Pick<PublishedRoute, 'directions'>>;

export const publishedDirections = (route?: Directed | null): PublishedDirection[] =>
  identifiedRows<PublishedDirection>(route?.directions).filter(
    ({ direction }) => direction === 'IDA' || direction === 'VUELTA',
  );

/** `directionOnly` is for simulated vehicles, whose target zone isn't a real one. */
export function matchesDisplayedSense(
  unit: ShownUnit,
  routeId: string,
  shown?: Pick<PublishedDirection, 'direction' | 'targetZoneId'>,
  directionOnly = false,
): boolean {
  if (!routeId || routeId !== unit.routeId) return false;
  const sense = shown?.direction ?? 'IDA';
  if (unit.direction && unit.direction !== sense) return false;
  if (directionOnly || !shown?.targetZoneId || !unit.targetZoneId) return unit.direction === sense;
  return unit.targetZoneId === shown.targetZoneId;
}

export function matchesMapSense(
  unit: ShownUnit,
  route: (Directed & { id?: string }) | null | undefined,
  sense: Direction | 'BOTH',
  directionOnly = false,
): boolean {
  const id = route?.id;
  if (!id || id !== unit.routeId) return false;
  if (sense === 'BOTH') return true;
  const published = publishedDirections(route).filter(({ direction }) => direction === sense);
  if (published.length === 0) return unit.direction === sense;
  return published.some((each) => matchesDisplayedSense(unit, id, each, directionOnly));
}

/**
 * Puts each vehicle on the published line of its direction, if exactly one direction leads to its
 * target zone.
 */
export function timelinePublishedUnits(
  units: readonly ShownUnit[],
  route?: (Directed & { id: string }) | null,
): ShownUnit[] {
  const directions = publishedDirections(route).filter(
    ({ polyline }) => decodeRoutePolyline(polyline).length > 1,
  );
  const zones = publishedDirections(route).map(({ targetZoneId }) => targetZoneId);
  return units.map((unit) => {
    const { targetZoneId, routeId, direction } = unit;
    const isOwnZone =
      Boolean(targetZoneId) && zones.filter((zone) => zone === targetZoneId).length === 1;
    const own = directions.find((each) => each.targetZoneId === targetZoneId);
    if (!own || !isOwnZone || route?.id !== routeId) return unit;
    if (direction && direction !== own.direction) return unit;
    return { ...unit, direction: own.direction, quickPath: pathOf(own) };
  });
}

/** A published direction as a vehicle's `quickPath` with a single leg. */
export const pathOf = ({ id, polyline }: Pick<PublishedDirection, 'id' | 'polyline'>) =>
  [{ id: `published:${id}`, polyline }] as unknown as NonNullable<ShownUnit['quickPath']>;
