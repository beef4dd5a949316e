import type { Coordinates } from '@/domain/coordinates';

import type { CameraPosition, MapProps, Region } from './types';

export interface Camera {
  center: Coordinates;
  zoom: number;
}

/** The size of a map in pixels, and how much of its edges is covered. */
export interface Frame {
  width: number;
  height: number;
  padding?: MapProps['mapPadding'];
}

const TILE_PIXELS = 256;
const RADIANS = Math.PI / 180;

/** Convert a latitude to its height on the flat map, and back. The whole world has the height 1. */
const toHeight = (latitude: number) =>
  Math.log(Math.tan(Math.PI / 4 + (latitude * RADIANS) / 2)) / (2 * Math.PI);
const toLatitude = (height: number) =>
  (2 * Math.atan(Math.exp(height * 2 * Math.PI)) - Math.PI / 2) / RADIANS;

const worldPixels = (zoom: number) => TILE_PIXELS * 2 ** zoom;

function freePart({ width, height, padding }: Frame) {
  const { top, right, bottom, left } = padding ?? { top: 0, right: 0, bottom: 0, left: 0 };
  return {
    width: Math.max(1, width - left - right),
    height: Math.max(1, height - top - bottom),
    // How far the free part's middle lies from the middle of the box.
    right: (left - right) / 2,
    down: (top - bottom) / 2,
  };
}

const moved = (
  { latitude, longitude }: Coordinates,
  zoom: number,
  right: number,
  down: number,
) => ({
  latitude: toLatitude(toHeight(latitude) - down / worldPixels(zoom)),
  longitude: longitude + (right / worldPixels(zoom)) * 360,
});

/** Moves the camera up the screen by this many pixels. The map may be turned. */
export function cameraAhead(camera: CameraPosition, pixels: number): CameraPosition {
  if (pixels === 0) return camera;
  const heading = (camera.bearing ?? 0) * RADIANS;
  const right = pixels * Math.sin(heading);
  const down = -pixels * Math.cos(heading);
  return { ...camera, target: moved(camera.target, camera.zoom, right, down) };
}

/** The camera that shows a place in the middle of the map's free part. */
export function cameraAt(place: Coordinates, zoom: number, frame: Frame): Camera {
  const { right, down } = freePart(frame);
  return { center: moved(place, zoom, -right, -down), zoom };
}

/** The closest camera that shows the whole region. */
export function cameraFor(region: Region, frame: Frame): Camera {
  const { latitude, latitudeDelta, longitudeDelta } = region;
  const { width, height } = freePart(frame);
  const wide = longitudeDelta / 360;
  const high = toHeight(latitude + latitudeDelta / 2) - toHeight(latitude - latitudeDelta / 2);
  return cameraAt(region, Math.log2(Math.min(width / wide, height / high) / TILE_PIXELS), frame);
}

/** The region that a camera shows in the map's free part. */
export function regionOf({ center, zoom }: Camera, frame: Frame): Region {
  const { width, height, right, down } = freePart(frame);
  const middle = moved(center, zoom, right, down);
  const north = moved(middle, zoom, 0, -height / 2).latitude;
  const south = moved(middle, zoom, 0, height / 2).latitude;
  return {
    latitude: (north + south) / 2,
    longitude: middle.longitude,
    latitudeDelta: north - south,
    longitudeDelta: (width / worldPixels(zoom)) * 360,
  };
}

export const cameraBetween = (from: Camera, to: Camera, share: number): Camera => ({
  center: {
    latitude: from.center.latitude + (to.center.latitude - from.center.latitude) * share,
    longitude: from.center.longitude + (to.center.longitude - from.center.longitude) * share,
  },
  zoom: from.zoom + (to.zoom - from.zoom) * share,
});
