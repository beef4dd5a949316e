import { useFocusEffect } from 'expo-router';
import { useCallback } from 'react';

import { getStoredWorkZone } from '@/driver/journey/workZones';

import type { HomeStore } from '../ways';

/**
 * The direction that was chosen last, until the driver chooses anew. It is read again whenever the home comes
 * up: a day that ended in the operation has left none.
 */
export function useStoredDirection(home: HomeStore): void {
  useFocusEffect(
    useCallback(() => {
      const { direction: last } = home.getState();
      getStoredWorkZone().then(
        (direction) => home.getState().direction === last && home.set({ direction }),
        () => undefined,
      );
    }, [home]),
  );
}
