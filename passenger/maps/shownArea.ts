import { createContext } from 'react';

import type { Region } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';

/** The part of the town that a map shows, for what moves on it. */
export interface ShownArea {
  /** Whether anybody would see it. From far away a vehicle needs many steps for one pixel. */
  showsMove(from: Coordinates, to: Coordinates): boolean;
}

export const ShownAreaContext = createContext<ShownArea>({ showsMove: () => true });

/** Beyond the edge, as a share of the region: what a drag brings in is already in its place. */
const MARGIN = 0.5;
/** Steps across a map that the finest screens can tell apart. */
const STEPS = 3000;

export function areaOf(region: () => Region | null): ShownArea {
  return {
    showsMove(from, to) {
      const shown = region();
      if (!shown) return true;
      const moved = (axis: 'latitude' | 'longitude') => Math.abs(to[axis] - from[axis]);
      const off = (axis: 'latitude' | 'longitude') => Math.abs(to[axis] - shown[axis]);
      const { latitudeDelta, longitudeDelta } = shown;
      const isInside =
        off('latitude') <= latitudeDelta * (0.5 + MARGIN) &&
        off('longitude') <= longitudeDelta * (0.5 + MARGIN);
      return (
        isInside &&
        (moved('latitude') >= latitudeDelta / STEPS || moved('longitude') >= longitudeDelta / STEPS)
      );
    },
  };
}
