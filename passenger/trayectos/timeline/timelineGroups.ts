import { serviceNow } from '@/core/api/serviceTime';
import { displayedNumber } from '@/core/tools/rows';
import type { Coordinates } from '@/domain/coordinates';
import { isOnEarth } from '@/domain/coordinates';
import type { PublishedDirection, PublishedRoute } from '@/domain/corridors';
import { freeSeats } from '@/passenger/maps/fleet';
import { decodeRoutePolyline } from '@/passenger/maps/routePolylines';

import type { ShownUnit } from '../tracking/shownUnits';
import { directedPath, type PathProjection, projectOnDirectedPath } from './directedPaths';
import { matchesDisplayedSense, pathOf } from './directions';
import { type TimelineVehicle, timelineVehicleCode } from './timelineTexts';

/**
 * The vehicles on one path, with their distances from the access: the point where the passenger
 * reaches that path.
 */
export interface TimelineGroup {
  id: string;
  label: string;
  /** Metres from the passenger to the path. */
  accessMeters: number;
  /** Metres of the path before the access, and the metres after it that are shown. */
  beforeMeters: number;
  afterMeters: number;
  vehicles: TimelineVehicle[];
  /** Vehicles on this path that are too far away to be shown. */
  outsideCount: number;
}

export const TIMELINE_PASSED_METERS = 2000;

const [OLDEST_FIX_MS, AHEAD_MS] = [30_000, 10_000];
const ACCESS_WITHIN_METERS = 2000;
const VEHICLE_WITHIN_METERS = 120;
const ROUNDING_METERS = 0.001;

export function isWithinTimelineRange(
  signedMeters: number,
  range?: number,
  before = Infinity,
  after = TIMELINE_PASSED_METERS,
): boolean {
  return (
    Number.isFinite(signedMeters) &&
    signedMeters >= -(range ?? before) - ROUNDING_METERS &&
    signedMeters <= (range ?? after) + ROUNDING_METERS
  );
}

/** `keptId` is the passenger's own vehicle, which is kept however old its position is. */
export function buildTimelineGroups(
  access: Coordinates,
  units: readonly ShownUnit[],
  now = serviceNow(),
  range?: number,
  keptId?: string,
): TimelineGroup[] {
  if (!isOnEarth(access) || !Array.isArray(units)) return [];
  const accesses = new Map<string, PathProjection | undefined>();
  const groups = new Map<string, TimelineGroup>();

  for (const unit of units as readonly ShownUnit[]) {
    if (!isRecent(unit, now, unit?.id === keptId)) continue;
    const [latitude, longitude] = [displayedNumber(unit.lat), displayedNumber(unit.lng)];
    const way = directedPath(unit);
    if (!way || latitude === null || longitude === null) continue;
    const { key, path } = way;
    if (!accesses.has(key)) accesses.set(key, projectOnDirectedPath(access, path));
    const own = accesses.get(key);
    if (!own || own.distance > ACCESS_WITHIN_METERS) continue;
    const place = projectOnDirectedPath({ latitude, longitude }, path);
    if (!place || place.distance > VEHICLE_WITHIN_METERS) continue;

    const senses = { IDA: 'Ida', VUELTA: 'Regreso' };
    const group = groups.get(key) ?? {
      id: key,
      label: labelOf(unit.routeCode, unit.direction && senses[unit.direction], unit.toward),
      ...extentOf(own),
      vehicles: [],
      outsideCount: 0,
    };
    groups.set(key, group);
    const signedMeters = place.offset - own.offset;
    if (isWithinTimelineRange(signedMeters, range, group.beforeMeters, group.afterMeters)) {
      group.vehicles.push(timelineVehicle(unit, signedMeters));
    } else {
      group.outsideCount += 1;
    }
  }
  return Array.from(groups.values()).sort(
    (a, b) => a.accessMeters - b.accessMeters || (a.id < b.id ? -1 : 1),
  );
}

/** The group of the direction that a screen shows. It exists even without vehicles. */
export function buildPublishedTimelineGroup(
  access: Coordinates,
  units: readonly ShownUnit[],
  route: Pick<PublishedRoute, 'id' | 'code'>,
  direction: PublishedDirection,
  now = serviceNow(),
): TimelineGroup | undefined {
  const own = projectOnDirectedPath(access, decodeRoutePolyline(direction.polyline));
  if (!own || own.distance > ACCESS_WITHIN_METERS) return undefined;
  const onThisWay = units
    .filter((unit) => matchesDisplayedSense(unit, route.id, direction, isSimulated(unit)))
    .map((unit) => ({
      ...unit,
      routeId: route.id,
      direction: direction.direction,
      targetZoneId: direction.targetZoneId || direction.id,
      quickPath: pathOf(direction),
    }));
  const [group] = buildTimelineGroups(access, onThisWay, now);
  return {
    id: JSON.stringify([route.id, direction.id]),
    label: labelOf(route.code, direction.direction === 'IDA' ? 'Ida' : 'Vuelta', direction.toward),
    ...extentOf(own),
    vehicles: group?.vehicles ?? [],
    outsideCount: group?.outsideCount ?? 0,
  };
}

function isRecent({ id, lastSeenAt }: ShownUnit, now: number, isKept: boolean): boolean {
  const age = now - Date.parse(lastSeenAt ?? '');
  return Boolean(id) && age >= -AHEAD_MS && (isKept || age <= OLDEST_FIX_MS);
}

const isSimulated = ({ id, targetZoneId = '' }: ShownUnit) =>
  targetZoneId.startsWith('demo:') || id.startsWith('demo-kelto-');

const extentOf = ({ distance, offset, totalMeters }: PathProjection) => ({
  accessMeters: Math.round(distance),
  beforeMeters: offset,
  afterMeters: Math.min(TIMELINE_PASSED_METERS, Math.max(0, totalMeters - offset)),
});

const labelOf = (code?: string, sense?: string, toward?: string) =>
  [code, sense, toward ? `Hacia ${toward}` : 'Sentido actual'].filter(Boolean).join(' · ');

function timelineVehicle(unit: ShownUnit, signedMeters: number): TimelineVehicle {
  const { id, driverName, lastSeenAt = '', comfort } = unit;
  return {
    id,
    name: driverName || 'Conductor KELTO',
    code: timelineVehicleCode(unit),
    signedMeters,
    speed: displayedNumber(unit.speed) ?? undefined,
    seats: freeSeats(unit),
    lastSeenAt,
    ...((comfort === 'AIR' || comfort === 'NO_AIR') && { comfort }),
  };
}
