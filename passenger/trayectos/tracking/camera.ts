import type { Region } from '@/device/map/types';

export interface CameraRequest {
  /** What the map shows unless the passenger has moved it. */
  region: Region;
  /** Each new object moves the camera to its region. */
  wish: Region | null;
  /**
   * Changes with every choice of the passenger. If `isLed`, the camera then goes to the region even
   * if that is near.
   */
  occasion: string;
  /**
   * Whether the map keeps showing the region: the small map does, and so does one that follows a
   * vehicle.
   */
  isLed: boolean;
  /** Whether the marker of the followed vehicle moves the camera. */
  isTakenAlong: boolean;
}

export type Camera = CameraRequest & { command: Region };

/**
 * Returns the same object if the camera can stay. Vehicles that move only a little don't move it.
 */
export function movedCamera(camera: Camera, asked: CameraRequest): Camera {
  if (asked.wish !== camera.wish) return { ...asked, command: asked.wish ?? camera.command };
  if (asked.occasion !== camera.occasion) {
    return { ...asked, command: asked.isLed ? asked.region : camera.command };
  }
  const isStill = !asked.isLed || asked.isTakenAlong || isSameView(camera.region, asked.region);
  return isStill ? camera : { ...asked, command: asked.region };
}

function isSameView(a: Region, b: Region): boolean {
  const isClose = (axis: 'latitude' | 'longitude') => {
    const [before, after] = [a[`${axis}Delta`], b[`${axis}Delta`]];
    return Math.abs(a[axis] - b[axis]) < before / 10 && Math.abs(before - after) < before / 5;
  };
  return isClose('latitude') && isClose('longitude');
}
