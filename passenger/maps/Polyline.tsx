import { useMemo } from 'react';

import { Polyline as PlatformPolyline } from '@/device/map';
import type { PolylineProps } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';

import { validCoordinate } from './mapRegions';

/** A line through its valid points. */
export function Polyline({ coordinates, ...line }: PolylineProps) {
  // Screens build a new list on every render. Give the map a new one only if the points differ.
  const text = JSON.stringify(coordinates);
  const valid = useMemo(
    () =>
      (JSON.parse(text) as Coordinates[]).map(validCoordinate).filter((point) => point !== null),
    [text],
  );
  return valid.length > 1 && <PlatformPolyline {...line} coordinates={valid} />;
}
