import type { Coordinate, Region } from './types';

export interface Camera {
  center: Coordinate;
  zoom: number;
}

const TILE_PIXELS = 256;
const RADIANS = Math.PI / 180;

/** How far up a place lies on the flat map, as a share of the world. */
const up = (latitude: number) =>
  Math.log(Math.tan(Math.PI / 4 + (latitude * RADIANS) / 2)) / (2 * Math.PI);

/** The closest camera that shows the whole region in a box of that many pixels. */
export function cameraFor(region: Region, box: { width: number; height: number }): Camera {
  const { latitude, longitude, latitudeDelta, longitudeDelta } = region;
  const wide = longitudeDelta / 360;
  const high = up(latitude + latitudeDelta / 2) - up(latitude - latitudeDelta / 2);
  const zoom = Math.log2(
    Math.min(Math.max(1, box.width) / wide, Math.max(1, box.height) / high) / TILE_PIXELS,
  );
  return { center: { latitude, longitude }, zoom };
}

export const cameraBetween = (from: Camera, to: Camera, share: number): Camera => ({
  center: {
    latitude: from.center.latitude + (to.center.latitude - from.center.latitude) * share,
    longitude: from.center.longitude + (to.center.longitude - from.center.longitude) * share,
  },
  zoom: from.zoom + (to.zoom - from.zoom) * share,
});
