import { keepLast } from '@/core/tools/keepLast';
import { displayedNumber, identifiedRows } from '@/core/tools/rows';
import { type Coordinates, isOnEarth } from '@/domain/coordinates';
import type { Iso, Polyline } from '@/domain/values';
import type { NearbyFlow, NearbyFlows } from '@/passenger/maps/answers';
import {
  buildTimelineGroups,
  type TimelineGroup,
} from '@/passenger/trayectos/timeline/timelineGroups';
import type { ShownUnit } from '@/passenger/trayectos/tracking/shownUnits';

/** The vehicle that has accepted the ride, as described in the ride's own record. */
export interface AssignedLiveUnit {
  id: string;
  journeyId: string;
  lat: number;
  lng: number;
  lastSeenAt: Iso;
  heading?: number;
  driverName?: string;
  code?: string;
  seatsAvailable?: number;
  targetZoneId?: string;
  /** The name of the zone to which its journey leads. */
  toward?: string;
  officialPolyline?: Polyline;
  officialColor?: string;
}

const [OLDEST_MS, AHEAD_MS] = [30_000, 10_000];

export function livePoint(lat: unknown, lng: unknown): Coordinates | null {
  const [latitude, longitude] = [displayedNumber(lat), displayedNumber(lng)];
  if (latitude === null || longitude === null) return null;
  return isOnEarth({ latitude, longitude }) ? { latitude, longitude } : null;
}

const fixTime = ({ lastSeenAt }: { lastSeenAt?: Iso }) => Date.parse(lastSeenAt ?? '');

export function freshFix(unit: { lastSeenAt?: Iso }, now: number): boolean {
  const age = now - fixTime(unit);
  return age >= -AHEAD_MS && age <= OLDEST_MS;
}

/** Whether the vehicle's position can be shown, however old it is. */
const isPlaced = (unit: AssignedLiveUnit, now: number): boolean =>
  livePoint(unit.lat, unit.lng) !== null && now - fixTime(unit) >= -AHEAD_MS;

/**
 * The ride's record arrives in several ways, not always in order. An older position must not move
 * the vehicle back.
 */
export function newestAssigned(
  held: AssignedLiveUnit | null,
  next: AssignedLiveUnit | null | undefined,
  now: number,
): AssignedLiveUnit | null {
  if (!next) return null;
  const isSame = held?.id === next.id && held.journeyId === next.journeyId;
  const isOlder = isSame && fixTime(next) < fixTime(held);
  return isPlaced(next, now) && !isOlder ? next : isSame ? held : null;
}

type Answer = NearbyFlows | null | undefined;

/**
 * The vehicles to show around a ride. The one that has accepted it is kept however old its position
 * is, so that it doesn't disappear while the passenger waits for it.
 */
export function rideLiveUnits(
  answer: Answer,
  assigned: AssignedLiveUnit | null | undefined,
  rideRouteId: string | undefined,
  now: number,
): ShownUnit[] {
  const rows = rowsOf(answer);
  const isAssigned = ({ id, journeyId }: ShownUnit) =>
    id === assigned?.id && journeyId === assigned.journeyId;
  const match = rows.find(isAssigned);
  const routeId = match?.routeId || rideRouteId || answer?.compatibleRoute?.id;

  const units = new Map<string, ShownUnit>();
  for (const row of rows) {
    const place = livePoint(row.lat, row.lng);
    const isOnRoute = !routeId || row.routeId === routeId;
    const isOnFormerJourney = row.id === assigned?.id && !isAssigned(row);
    if (!place || !isOnRoute || isOnFormerJourney || !freshFix(row, now)) continue;
    units.set(row.id, {
      ...row,
      lat: place.latitude,
      lng: place.longitude,
      routeColor: row.routeColor || colorOf(answer, row.routeId),
      ...(!row.status && !row.signal && { signal: 'LIVE' }),
    });
  }

  const listed = assigned && units.get(assigned.id);
  const isNewest = assigned && !(listed && fixTime(listed) > fixTime(assigned));
  if (isNewest && isPlaced(assigned, now)) {
    units.set(assigned.id, merged(assigned, match, routeId, now));
  }
  return Array.from(units.values());
}

function rowsOf(answer: Answer): ShownUnit[] {
  const units = identifiedRows<ShownUnit>(answer?.units);
  if (units.length > 0) return units;
  return flowsOf(answer)
    .filter(({ isNearby }) => isNearby !== false)
    .flatMap((flow) => identifiedRows<ShownUnit>(flow.units));
}

const flowsOf = (answer: Answer) => identifiedRows<NearbyFlow>(answer?.flows);

function colorOf(answer: Answer, routeId: string | undefined): string | undefined {
  const routes = [answer?.compatibleRoute, ...flowsOf(answer).map(({ route }) => route)];
  return routes.find((route) => route && route.id === routeId)?.color;
}

function merged(
  assigned: AssignedLiveUnit,
  match: ShownUnit | undefined,
  routeId: string | undefined,
  now: number,
): ShownUnit {
  const { id, journeyId, lat, lng, lastSeenAt, officialPolyline } = assigned;
  const place = livePoint(lat, lng);
  const path = match?.quickPath?.length ? match.quickPath : undefined;
  return {
    ...match,
    id,
    journeyId,
    lat: place?.latitude ?? lat,
    lng: place?.longitude ?? lng,
    lastSeenAt,
    routeId: match?.routeId || routeId,
    quickPath: path ?? (officialPolyline ? privatePath(journeyId, officialPolyline) : undefined),
    routeColor: assigned.officialColor || match?.routeColor,
    driverName: assigned.driverName || match?.driverName,
    code: assigned.code || match?.code,
    heading: assigned.heading ?? match?.heading,
    seatsAvailable: assigned.seatsAvailable ?? match?.seatsAvailable,
    targetZoneId: match?.targetZoneId || assigned.targetZoneId,
    toward: match?.toward || assigned.toward,
    signal: freshFix(assigned, now) ? 'LIVE' : 'STALE',
  };
}

/**
 * Returns the same array for the same journey, so that an unchanged vehicle isn't rendered again.
 */
const privatePath = keepLast(
  (journeyId: string, polyline: Polyline) =>
    [{ id: `private:${journeyId}`, polyline }] as unknown as NonNullable<ShownUnit['quickPath']>,
);

/** The paths near the pickup, nearest first, with their vehicles at any distance. */
export const rideLiveGroups = (
  pickup: Coordinates,
  units: readonly ShownUnit[],
  now: number,
  assignedId?: string,
): TimelineGroup[] => buildTimelineGroups(pickup, units, now, Infinity, assignedId);
