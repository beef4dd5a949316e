import { createContext } from 'react';

import type { Region } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';

/** The area that a map shows, for the markers that move on it. */
export interface ShownArea {
  /** Whether the move would be visible. On a zoomed-out map, many steps make up one pixel. */
  showsMove(from: Coordinates, to: Coordinates): boolean;
}

export const ShownAreaContext = createContext<ShownArea>({ showsMove: () => true });

/**
 * How far beyond the edge markers still move, as a share of the region. So a drag reveals them in
 * the right place.
 */
const MARGIN = 0.5;
/** The number of steps across a map that the finest screens can tell apart. */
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
