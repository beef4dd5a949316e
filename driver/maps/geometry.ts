import { type Coordinates, isOnEarth, metersBetween, pointOf } from '@/domain/coordinates';
import { headingDegrees } from '@/domain/geometry';

/** A position, with heading and speed if the phone could measure them. */
export interface Reading extends Coordinates {
  /** Degrees clockwise from north. */
  heading?: number | null;
  /** Metres per second. */
  speed?: number | null;
}

export const DEFAULT_OPERATION_ZOOM = 13;
/**
 * How long after the last touch the map in a browser returns to the vehicle by itself. The phone's
 * map doesn't do that.
 */
export const RECENTER_IDLE_MS = 8000;

const NEAR_ZOOM = 15;
const WIDE_ZOOM = 12;
const RADIANS = Math.PI / 180;
const MOVING = 1.5;
const STANDING = 0.8;
/** How far apart two fixes must be to show a direction. */
export const BEARING_STEP_METERS = 18;

/** Rejects 0, 0 as well, which phones report when they have no position. */
export const validDriverPoint = <P extends Coordinates>(point: P | null | undefined): point is P =>
  point != null && isOnEarth(point) && (point.latitude !== 0 || point.longitude !== 0);

/**
 * Zooms in near the next stop, and out for a passenger who is far away. Each zoom has a stricter
 * limit for starting than for staying, so that the map doesn't switch back and forth.
 */
export function operationZoom(
  previous: number,
  location: Coordinates | null | undefined,
  pickups: readonly Coordinates[],
  nextStop: Coordinates | null | undefined,
): number {
  if (!validDriverPoint(location)) return previous;
  const stopMeters = validDriverPoint(nextStop) ? metersBetween(location, nextStop) : Infinity;
  if (stopMeters < (previous === NEAR_ZOOM ? 450 : 300)) return NEAR_ZOOM;
  const farthest = Math.max(
    0,
    ...pickups.filter(validDriverPoint).map((pickup) => metersBetween(location, pickup)),
  );
  return farthest > (previous === WIDE_ZOOM ? 1700 : 2300) ? WIDE_ZOOM : DEFAULT_OPERATION_ZOOM;
}

const isHeading = (value: number | null | undefined): value is number =>
  typeof value === 'number' && value >= 0 && value < 360;

/**
 * Keeps the previous heading unless the vehicle moves, since satellites give no reliable one while
 * it stands.
 */
export const keepHeading = (
  previous: number,
  heading: number | null | undefined,
  speed: number | null | undefined,
) => (isHeading(heading) && typeof speed === 'number' && speed >= MOVING ? heading : previous);

/**
 * The direction of a vehicle. While it stands, it keeps the previous one, however its position
 * wobbles.
 */
export function reliableBearing(
  previous: number,
  reference: Coordinates | null | undefined,
  fix: Reading,
): number {
  if (!validDriverPoint(fix)) return previous;
  const { heading, speed } = fix;
  if (isHeading(heading) && typeof speed === 'number' && speed >= MOVING) return heading;
  const mayMove = typeof speed !== 'number' || speed < 0 || speed >= STANDING;
  return mayMove &&
    validDriverPoint(reference) &&
    metersBetween(reference, fix) >= BEARING_STEP_METERS
    ? headingDegrees(pointOf(reference), pointOf(fix))
    : previous;
}

const MERCATOR_LIMIT = 85.05112878;
const clamp = (value: number, least: number, most: number) =>
  Math.min(most, Math.max(least, value));

/**
 * The centre of a map that shows `point` at `anchor` of its height, counted from the top, so that
 * more of the road ahead is visible.
 */
export function anchoredCenter(
  point: Coordinates,
  zoom: number,
  heightPixels: number,
  anchor = 0.6,
  bearing = 0,
): Coordinates {
  const latitude = clamp(point.latitude, -MERCATOR_LIMIT, MERCATOR_LIMIT) * RADIANS;
  const x = (point.longitude + 180) / 360;
  const y = (1 - Math.asinh(Math.tan(latitude)) / Math.PI) / 2;
  const ahead = ((clamp(anchor, 0.5, 0.75) - 0.5) * Math.max(0, heightPixels)) / (256 * 2 ** zoom);
  const heading = Number.isFinite(bearing) ? bearing * RADIANS : 0;
  const turned = (x + ahead * Math.sin(heading)) * 360;
  const up = clamp(y - ahead * Math.cos(heading), 0, 1);
  return {
    latitude: Math.atan(Math.sinh(Math.PI * (1 - 2 * up))) / RADIANS,
    longitude: (((turned % 360) + 360) % 360) - 180,
  };
}
