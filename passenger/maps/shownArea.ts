import { createContext } from 'react';

import type { Region } from '@/device/map/types';

import type { Coordinates } from './coordinates';

/** The part of the town that a map shows, for what moves on it. */
export interface ShownArea {
  holds(point: Coordinates): boolean;
}

export const ShownAreaContext = createContext<ShownArea>({ holds: () => true });

/** Beyond the edge, as shares of the region: what a drag brings in is already in its place. */
const MARGIN = 0.5;

export function areaOf(region: () => Region | null): ShownArea {
  return {
    holds({ latitude, longitude }) {
      const shown = region();
      if (!shown) return true;
      return (
        Math.abs(latitude - shown.latitude) <= shown.latitudeDelta * (0.5 + MARGIN) &&
        Math.abs(longitude - shown.longitude) <= shown.longitudeDelta * (0.5 + MARGIN)
      );
    },
  };
}
