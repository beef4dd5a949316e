import { useEffect } from 'react';

import { getStoredWorkZone } from '@/driver/journey/workZones';

import type { HomeStore } from '../ways';

/** The direction that was chosen here last, until the driver chooses anew. */
export function useStoredDirection(home: HomeStore): void {
  useEffect(() => {
    getStoredWorkZone().then(
      (direction) => direction && !home.getState().direction && home.set({ direction }),
      () => undefined,
    );
  }, [home]);
}
