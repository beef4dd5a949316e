import { type Coordinates, placeOf } from '@/domain/coordinates';
import type { UnitArrival } from '@/domain/corridors';
import { besideMeters } from '@/domain/geometry';
import type { DemoAnswers } from '@/passenger/maps/answers';
import { type DemoReception, freeSeats, type HomeUnit, isDemoUnit } from '@/passenger/maps/fleet';
import { directedPath, projectOnDirectedPath } from '@/passenger/trayectos/timeline/directedPaths';
import { publishedDirections } from '@/passenger/trayectos/timeline/directions';

import type { shownRoute } from './shownRoute';

/** Decides which vehicles can take the passenger now. If any data is missing, the answer is no. */

export interface BoardingScene {
  /** The service's time. */
  now: number;
  position: Coordinates;
  demo?: DemoAnswers;
  shown: ReturnType<typeof shownRoute>;
}

const PASSENGER_WITHIN_METERS = 2500;
const VEHICLE_WITHIN_METERS = 450;
/** Further than a vehicle drives while an answer counts as recent. */
const STILL_FAR_METERS = 1000;
const [AHEAD_MS, OLDEST_MS] = [10_000, 45_000];

/** `isReceiving`: whether the trial run is active and nothing keeps the passenger from boarding. */
export function demoReception(
  unit: HomeUnit,
  position: Coordinates | null,
  isReceiving: boolean,
): DemoReception {
  const path = directedPath(unit)?.path ?? [];
  const own = position ? projectOnDirectedPath(position, path) : undefined;
  const vehicle = projectOnDirectedPath(placeOf(unit), path);
  if (!own || !vehicle || own.distance > PASSENGER_WITHIN_METERS) {
    return { demoCanReceive: false, demoMinutes: null, demoDistanceMeters: undefined };
  }
  const gap = own.offset - vehicle.offset;
  const demoCanReceive = isReceiving && gap >= 0 && freeSeats(unit) > 0;
  const speed = Math.max(unit.speed || 0, unit.demoEtaSpeed || 0);
  return {
    demoCanReceive,
    demoMinutes: demoCanReceive && speed > 0 ? Math.ceil(gap / speed / 60) : null,
    demoDistanceMeters: Math.round(Math.abs(gap)),
  };
}

export function matchesRequestedDirection({ demo, shown }: BoardingScene, unit: HomeUnit): boolean {
  if (isDemoUnit(unit)) {
    if (demo?.session.scope === 'PUBLIC') return Boolean(unit.direction);
    return Boolean(unit.direction) && unit.direction === shown.demoDirection?.direction;
  }
  return (
    publishedDirections(shown.approachRoute).length > 0 &&
    unit.routeId === shown.approachRoute?.id &&
    unit.targetZoneId === shown.targetZoneId
  );
}

export function isApproaching(scene: BoardingScene, unit: HomeUnit): boolean {
  const { now, position, shown } = scene;
  const path = directedPath(unit)?.path ?? [];
  const own = projectOnDirectedPath(position, path);
  const vehicle = projectOnDirectedPath(placeOf(unit), path);
  const row = shown.approachArrivals.find(({ id }) => id === unit.id);
  // A line may use a street twice. Only the service knows when a vehicle comes back there.
  const isStillFar =
    row !== undefined && row.roadDistanceMeters > STILL_FAR_METERS && isRecent(row, now);
  const isAhead = own && vehicle && vehicle.offset <= own.offset + besideMeters(unit.speed);
  if (!isAhead && !isStillFar) return false;
  if ((own?.distance ?? 0) > PASSENGER_WITHIN_METERS) return false;
  if ((vehicle?.distance ?? 0) > VEHICLE_WITHIN_METERS) return false;
  if (!isRecent(unit, now)) return false;
  if (isDemoUnit(unit)) return unit.demoCanReceive === true;
  return unit.quickAvailable && row !== undefined && isComing(row);
}

export function isRecent({ lastSeenAt }: Pick<UnitArrival, 'lastSeenAt'>, now: number): boolean {
  const age = now - Date.parse(lastSeenAt);
  return age >= -AHEAD_MS && age <= OLDEST_MS;
}

export const eligibleNow = (scene: BoardingScene, unit: HomeUnit): boolean =>
  matchesRequestedDirection(scene, unit) && isApproaching(scene, unit) && freeSeats(unit) > 0;

const isComing = ({ canReceive, etaMinutes }: UnitArrival) =>
  canReceive === true && typeof etaMinutes === 'number';

/**
 * Whether the passenger can walk to the trayecto before the vehicle passes. This allows one extra
 * minute, since the vehicle's minutes are rounded down and those of the walk up.
 */
export const canWalkTo = ({ etaMinutes }: UnitArrival, walkingMinutes: number): boolean =>
  Number(etaMinutes) + 1 >= walkingMinutes;

/**
 * The vehicle that is announced: the service's own choice or, if that can't come, the first to
 * arrive. A vehicle that passes before the passenger has walked to it doesn't count.
 */
export function nextArrival(
  rows: readonly UnitArrival[],
  preferredId?: string | null,
  walkingMinutes = 0,
): UnitArrival | undefined {
  const candidates = rows.filter(
    (row) => isComing(row) && freeSeats(row) > 0 && canWalkTo(row, walkingMinutes),
  );
  const [first] = candidates.sort((a, b) => Number(a.etaMinutes) - Number(b.etaMinutes));
  return candidates.find(({ id }) => id === preferredId) ?? first;
}
