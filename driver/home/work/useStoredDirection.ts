import { useFocusEffect } from 'expo-router';
import { useCallback } from 'react';

import { getStoredWorkZone } from '@/driver/journey/workZones';

import type { HomeStore } from '../ways';

/**
 * Restores the direction that was chosen last, until the driver chooses another one. Reads it
 * whenever the home appears, because a workday that ended on the operation screen has deleted it.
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
