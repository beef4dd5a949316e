import { type Coordinates, metersBetween } from '@/domain/coordinates';
import { DEFAULT_OPERATION_ZOOM } from '@/driver/maps/geometry';

export interface TouchPoint {
  x: number;
  y: number;
}

export interface CameraPosition {
  target: Coordinates;
  bearing?: number;
  tilt?: number;
  zoom?: number;
}

const DRAG_POINTS = 6;

/** Whether the driver is moving the map, with two fingers or with one that has moved far enough. */
export function manualMapGesture(start: TouchPoint | null, touches: readonly TouchPoint[]) {
  const [first] = touches;
  if (touches.length > 1) return true;
  return Boolean(start && first && Math.hypot(first.x - start.x, first.y - start.y) >= DRAG_POINTS);
}

const METERS_PER_PIXEL = 156_543.03392;
const ALLOWED_PIXELS = 12;
const RADIANS = Math.PI / 180;

const difference = (a: number | undefined, b: number | undefined) =>
  Number.isFinite(a) && Number.isFinite(b) ? Math.abs(Number(a) - Number(b)) : 0;

/** Whether somebody has moved the camera since the app set it. */
export function visualCameraChanged(
  set: CameraPosition | null | undefined,
  read: CameraPosition | null | undefined,
): boolean {
  if (!set?.target || !read?.target) return false;
  const { latitude, longitude } = set.target;
  const numbers = [latitude, longitude, read.target.latitude, read.target.longitude];
  if (!numbers.every(Number.isFinite)) return false;

  const turned = difference(set.bearing, read.bearing) % 360;
  if (Math.min(turned, 360 - turned) > 3) return true;
  if (difference(set.tilt, read.tilt) > 3 || difference(set.zoom, read.zoom) > 0.12) return true;

  const zoom = Number.isFinite(set.zoom) ? Number(set.zoom) : DEFAULT_OPERATION_ZOOM;
  const meters = (ALLOWED_PIXELS * METERS_PER_PIXEL * Math.cos(latitude * RADIANS)) / 2 ** zoom;
  return metersBetween(set.target, read.target) > Math.max(8, meters);
}
