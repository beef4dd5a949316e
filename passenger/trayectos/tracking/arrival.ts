import { serviceNow } from '@/core/api/serviceTime';
import { displayedNumber } from '@/core/tools/rows';
import { type Coordinates, metersBetween, placeOf } from '@/domain/coordinates';
import { besideMeters } from '@/domain/geometry';
import { locationAgeMs } from '@/passenger/maps/trackingSignal';

import { directedPath, projectOnDirectedPath } from '../timeline/directedPaths';
import type { ShownUnit } from './shownUnits';

/** An older position can't tell when a vehicle arrives. */
const OLDEST_MS = 45_000;
/** Further from the line than this, the passenger isn't waiting for a vehicle on it. */
const WAITING_WITHIN_METERS = 2500;
/**
 * Limits for a vehicle's pace in minutes per metre: 20 m/s, and 1 m/s for a traffic jam or many
 * stops on the way. Over a short distance, whole minutes say little about the pace.
 */
const [FASTEST, SLOWEST] = [1 / 1200, 1 / 60];
/**
 * A vehicle that will pass again has come at least this far. Nearer, the service may only place it a
 * little differently, and say one minute for a vehicle that is just passing.
 */
const COMES_BACK_METERS = 200;

const UNKNOWN = '—';
export const PASSED = 'Ya pasó';

/**
 * Metres that the vehicle still has to drive to the passenger, or below 0 once it has passed. Null if
 * only the service can tell: the path is unknown, or uses a street twice.
 */
function metersAhead(unit: ShownUnit, point: Coordinates): number | null | undefined {
  const path = directedPath(unit)?.path;
  if (!path) return null;
  const own = projectOnDirectedPath(point, path);
  const isNear = own
    ? own.distance <= WAITING_WITHIN_METERS
    : path.some((place) => metersBetween(place, point) <= WAITING_WITHIN_METERS);
  if (!isNear) return undefined;
  const vehicle = projectOnDirectedPath(placeOf(unit), path);
  return own && vehicle ? own.offset - vehicle.offset : null;
}

/**
 * Keeps the pace that the service expects of a vehicle, since its minutes hold only for the
 * position in that answer.
 */
export function withPace(unit: ShownUnit, point: Coordinates | undefined): ShownUnit {
  if (!point) return unit;
  const minutes = displayedNumber(unit.etaMinutes);
  const meters = metersAhead(unit, point);
  // One that has passed may turn before the next answer, and then come.
  if (minutes === null) return (meters ?? 0) < 0 ? unit : { ...unit, etaLabel: UNKNOWN };
  if (!meters) return unit;
  if (meters < 0) return { ...unit, comesBack: minutes > 0 && meters < -COMES_BACK_METERS };
  const minutesPerMeter = Math.min(SLOWEST, Math.max(FASTEST, minutes / meters));
  return { ...unit, minutesPerMeter };
}

/**
 * The vehicle with its distance and arrival, worked out from its current position. `point` is the
 * passenger's position: null if it can't be found, undefined while it is being looked for.
 */
export function withArrival(
  unit: ShownUnit,
  point: Coordinates | null | undefined,
  now = serviceNow(),
): ShownUnit {
  if (point === undefined) return unit;
  const silent = { ...unit, etaMinutes: undefined, etaLabel: UNKNOWN };
  if (!point) return { ...silent, distanceKm: undefined };
  const distanceKm = metersBetween(placeOf(unit), point) / 1000;
  if ((locationAgeMs(unit, now) ?? Infinity) > OLDEST_MS) return { ...silent, distanceKm };

  const meters = metersAhead(unit, point);
  if (unit.comesBack || meters === null) return { ...unit, distanceKm };
  if (meters === undefined) return { ...silent, distanceKm };
  if (meters < -besideMeters(unit.speed)) return { ...silent, distanceKm, etaLabel: PASSED };
  const { minutesPerMeter } = unit;
  if (meters > 0 && minutesPerMeter === undefined) return { ...unit, distanceKm };
  // The service rounds its minutes down, so round to the nearest here.
  const etaMinutes = meters > 0 ? Math.max(1, Math.round(meters * (minutesPerMeter ?? 0))) : 0;
  return { ...unit, distanceKm, etaMinutes, etaLabel: `${etaMinutes} min` };
}
