import type { MapController } from '@/device/navigation-map/types';

import type { MapPin } from './pins';
import type { Queue } from './queue';

const SETTLED_MS = 450;
const RETRY_MS = 2000;
const MOST_RETRIES = 3;

/** Creates a function that shows the current pins on one map. */
export function createPinWriter(map: MapController, enqueue: Queue) {
  /** The pins on the map, by id, as they were written. */
  const held = new Map<string, string>();
  let failures = 0;

  async function write(
    pins: readonly MapPin[],
    routeEpoch: number,
    isCurrent: () => boolean,
  ): Promise<void> {
    const wanted = new Set(pins.map(({ id }) => id));
    for (const id of Array.from(held.keys()).filter((each) => !wanted.has(each))) {
      if (!isCurrent()) return;
      await map.removeMarker(id);
      held.delete(id);
    }
    for (const [index, pin] of pins.entries()) {
      if (!isCurrent()) return;
      const marker = { ...pin, zIndex: 102 + index / 100 };
      // Skip unchanged pins, since a phone draws a marker again with every update. After a new
      // route, write all of them, because the navigator may have removed them.
      const text = JSON.stringify([routeEpoch, marker]);
      if (held.get(pin.id) === text) continue;
      await map.addMarker(marker);
      held.set(pin.id, text);
    }
    failures = 0;
  }

  return function show(pins: readonly MapPin[], routeEpoch: number): () => void {
    let isWanted = true;
    let timer: ReturnType<typeof setTimeout>;
    const writeAfter = (delayMs: number) => {
      timer = setTimeout(() => {
        void enqueue(() => write(pins, routeEpoch, () => isWanted).catch(retry));
      }, delayMs);
    };
    function retry(error: unknown) {
      failures += 1;
      console.warn('[KELTO mapa] No se pudieron actualizar los pines de pasajeros', error);
      if (isWanted && failures <= MOST_RETRIES) writeAfter(RETRY_MS * failures + SETTLED_MS);
    }
    writeAfter(SETTLED_MS);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  };
}
