import { follow } from '@/core/tools/follow';
import { placeOf } from '@/domain/coordinates';
import { keepHeading, operationZoom, RECENTER_IDLE_MS } from '@/driver/maps/geometry';

import { goodFix, offersOf } from './figures';
import type { WebStore } from './state';

const [WIDEST, CLOSEST] = [12, 18];

/** The map follows the unit. If the driver looks elsewhere, it returns by itself after a while. */
export function createCamera(store: WebStore) {
  const { getState: get, setState: set } = store;
  let back: ReturnType<typeof setTimeout> | undefined;
  let release: ReturnType<typeof setTimeout> | undefined;
  let isZoomedByHand = false;

  function stayAway(): void {
    clearTimeout(back);
    back = setTimeout(comeBack, RECENTER_IDLE_MS);
  }

  function comeBack(): void {
    clearTimeout(back);
    isZoomedByHand = false;
    set({ follow: true });
    zoomByItself();
  }

  function zoomByItself(): void {
    const state = get();
    const fix = goodFix(state);
    if (!fix || !state.follow || isZoomedByHand) return;
    const next = state.journey?.nextStop;
    const zoom = operationZoom(
      state.zoom,
      placeOf(fix),
      offersOf(state).map(({ pickup }) => placeOf(pickup)),
      next && placeOf(next),
    );
    if (zoom !== state.zoom) set({ zoom });
  }

  return {
    followUnit() {
      const ends = [
        follow(
          store,
          (state) => [goodFix(state), state.journey?.nextStop?.id, offersOf(state).length] as const,
          ([fix]) => {
            if (fix) set({ heading: keepHeading(get().heading, fix.heading, fix.speed) });
            zoomByItself();
          },
        ),
        follow(
          store,
          ({ unitId }) => unitId,
          () => {
            isZoomedByHand = false;
          },
        ),
      ];
      return () => {
        clearTimeout(back);
        clearTimeout(release);
        ends.forEach((end) => end());
      };
    },
    explore() {
      set({ follow: false });
      stayAway();
    },
    comeBack,
    zoomBy(step: 1 | -1) {
      clearTimeout(back);
      clearTimeout(release);
      isZoomedByHand = true;
      release = setTimeout(() => {
        isZoomedByHand = false;
        zoomByItself();
      }, RECENTER_IDLE_MS);
      set({ follow: true, zoom: Math.min(CLOSEST, Math.max(WIDEST, get().zoom + step)) });
    },
    showMap: (mapReady: boolean) => set({ mapReady }),
    turnMap: (mapTurns: boolean) => set({ mapTurns }),
  };
}
