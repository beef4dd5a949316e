import type { Region } from '@/device/map/types';

export interface CameraRequest {
  /** What the map shows unless a hand has moved it. */
  region: Region;
  /** Each new object brings the camera there. */
  wish: Region | null;
  /** Changes with whatever the passenger has chosen: then the camera goes to the region for certain. */
  occasion: string;
  /** The map shows the region at all times: it is the small one, or follows a vehicle. */
  isLed: boolean;
  /** The followed vehicle's marker moves the camera by itself. */
  isTakenAlong: boolean;
}

export type Camera = CameraRequest & { command: Region };

/** The same object when there is nothing to do: vehicles that drive a little move no camera. */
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
