import type { MapController } from '@/device/navigation-map/types';
import { validDriverPoint } from '@/driver/maps/geometry';

import type { Queue } from './queue';
import type { VehicleTracker } from './vehicleTracker';
import { DRIVER_MARKER_FRAME_MS } from './visualFrame';

const VEHICLE = 'kelto-driver-vehicle';
/** A file that the navigator's map finds in the app's package by its name. */
const PICTURE = 'kelto-vehicle-lime.png';
const STILL_MS = 5000;
const LONGEST_PAUSE_MS = 8000;

interface Parts {
  map: MapController;
  enqueue: Queue;
  vehicle: VehicleTracker;
  /**
   * Reports whether the map shows the vehicle. If it doesn't, the map's own position dot is used.
   */
  onShown: (isShown: boolean) => void;
}

/** Keeps the vehicle on the map at the tracker's position. */
export function drawVehicle({ map, enqueue, vehicle, onShown }: Parts): () => void {
  let isWanted = true;
  let isWriting = false;
  let failures = 0;
  let pauseEndMs = 0;
  let lastKey = '';
  let lastMs = 0;

  function wanted() {
    const shown = vehicle.shown();
    if (!shown || !validDriverPoint(shown.fix)) return null;
    const { latitude, longitude } = shown.fix;
    const rotation = Math.round(shown.heading) % 360;
    const key = `${latitude.toFixed(7)}:${longitude.toFixed(7)}:${rotation}`;
    return { position: { latitude, longitude }, rotation: shown.heading, key };
  }

  async function write(): Promise<void> {
    const now = wanted();
    if (!isWanted || !now) return;
    const { key, position, rotation } = now;
    const id = await map.addMarker({
      id: VEHICLE,
      position,
      rotation,
      picture: PICTURE,
      zIndex: 110,
    });
    if (id !== VEHICLE) throw new Error('Marcador no confirmado por SDK');
    if (!isWanted) return;
    lastKey = key;
    lastMs = performance.now();
    failures = 0;
    pauseEndMs = 0;
    onShown(true);
  }

  async function recover(failure: unknown): Promise<void> {
    if (!isWanted) return;
    if (isPictureRefused(failure)) {
      stop();
      onShown(false);
      await map.removeMarker(VEHICLE).catch(() => undefined);
      console.warn('[KELTO vehículo] INVALID_IMAGE: ubicación nativa activa');
      return;
    }
    failures += 1;
    pauseEndMs = performance.now() + Math.min(LONGEST_PAUSE_MS, 1000 * failures);
    const ids = await map.markerIds().catch(() => null);
    if (ids && isWanted) onShown(ids.includes(VEHICLE));
    console.warn('[KELTO vehículo] Reintentando sin borrar el marcador', failure);
  }

  function tick() {
    const nowMs = performance.now();
    const now = wanted();
    if (isWriting || !now || nowMs < pauseEndMs) return;
    if (now.key === lastKey && nowMs - lastMs < STILL_MS) return;
    isWriting = true;
    void enqueue(() => write().catch(recover)).finally(() => {
      isWriting = false;
    });
  }

  const timer = setInterval(tick, DRIVER_MARKER_FRAME_MS);
  function stop() {
    isWanted = false;
    clearInterval(timer);
  }
  tick();
  return stop;
}

const isPictureRefused = (error: unknown) => {
  const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown };
  return code === 'INVALID_IMAGE' || /failed to decode image/i.test(String(message));
};
