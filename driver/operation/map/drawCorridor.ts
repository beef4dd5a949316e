import type { MapController, MapLine } from '@/device/navigation-map/types';
import type { Coordinates } from '@/domain/coordinates';

import type { Queue } from './queue';

const CHECK_MS = 3000;
const OUTLINE = 'kelto-corridor-contorno';
const OFFICIAL = 'kelto-corridor-oficial';

interface Parts {
  map: MapController;
  enqueue: Queue;
  points: readonly Coordinates[];
  color: string;
}

/** Keeps the authorised line on the map. The navigator removes it with some new routes. */
export function drawCorridor({ map, enqueue, points, color }: Parts): () => void {
  let isWanted = true;
  let isPainted = false;
  let isPainting = false;
  const lines: MapLine[] = [
    { id: OUTLINE, points, width: 12, color: '#F7FBFF', zIndex: 100 },
    { id: OFFICIAL, points, width: 8, color, zIndex: 101 },
  ];

  async function paint(): Promise<void> {
    if (!isWanted) return;
    if (isPainted) {
      const ids = await map.lineIds();
      if (points.length < 2 || lines.every(({ id }) => ids.includes(id))) return;
    }
    for (const line of lines) {
      if (!isWanted) return;
      await (points.length < 2 ? map.removeLine(line.id) : map.addLine(line));
    }
    isPainted = true;
  }

  function tick() {
    if (isPainting) return;
    isPainting = true;
    void enqueue(() =>
      paint().catch((error: unknown) => {
        isPainted = false;
        console.warn('[KELTO mapa] Reintentando línea oficial', error);
      }),
    ).finally(() => {
      isPainting = false;
    });
  }

  tick();
  const timer = setInterval(tick, CHECK_MS);
  return () => {
    isWanted = false;
    clearInterval(timer);
  };
}
