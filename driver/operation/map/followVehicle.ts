import type { CameraPosition } from '@/device/map/types';
import type { MapController } from '@/device/navigation-map/types';
import { anchoredCenter, validDriverPoint } from '@/driver/maps/geometry';

import { visualCameraChanged } from './gestures';
import type { Queue } from './queue';
import type { VehicleTracker } from './vehicleTracker';
import { DRIVER_CAMERA_FRAME_MS } from './visualFrame';

interface Parts {
  map: MapController;
  enqueue: Queue;
  vehicle: VehicleTracker;
  /**
   * The current zoom, the height of the part of the map that nothing covers, and how much more is
   * covered at the top than at the bottom.
   */
  view: () => { zoom: number; height: number; offMiddle: number };
  /** Called when somebody else has moved the map. */
  onTakenOver: () => void;
}

/**
 * Moves the camera while the navigator doesn't guide. The vehicle is low on the map, so that more
 * of the road ahead is visible.
 */
export function followVehicle({ map, enqueue, vehicle, view, onTakenOver }: Parts): () => void {
  let isWanted = true;
  let isMoving = false;
  let lastKey = '';
  let last: CameraPosition | null = null;
  let lastOffMiddle = 0;
  /**
   * Whether the camera can be compared with the last position. When the dock changes its height,
   * the map reports another position although nobody has moved it.
   */
  const isComparable = () => lastOffMiddle === view().offMiddle;

  async function move(camera: CameraPosition, key: string): Promise<void> {
    if (!isWanted) return;
    if (last && isComparable()) {
      const found = await map.camera().catch(() => null);
      if (!isWanted) return;
      if (isComparable() && visualCameraChanged(last, found)) {
        stop();
        onTakenOver();
        return;
      }
    }
    if (key === lastKey) return;
    lastOffMiddle = view().offMiddle;
    await map.moveCamera(camera);
    if (!isWanted) return;
    lastKey = key;
    last = await map.camera().catch(() => null);
  }

  function step() {
    const shown = vehicle.shown();
    if (isMoving || !shown || !validDriverPoint(shown.fix)) return;
    const { zoom, height, offMiddle } = view();
    const bearing = shown.heading;
    const target = anchoredCenter(shown.fix, zoom, height, 0.6, bearing);
    const place = `${target.latitude.toFixed(6)}:${target.longitude.toFixed(6)}`;
    const key = `${place}:${Math.round(bearing)}:${zoom}:${offMiddle}`;
    if (key === lastKey && !last) return;
    isMoving = true;
    void enqueue(() => move({ target, bearing, zoom, tilt: 0 }, key))
      .catch((error: unknown) => console.warn('[KELTO cámara visual]', error))
      .finally(() => {
        isMoving = false;
      });
  }

  const timer = setInterval(step, DRIVER_CAMERA_FRAME_MS);
  function stop() {
    isWanted = false;
    clearInterval(timer);
  }
  step();
  return stop;
}
