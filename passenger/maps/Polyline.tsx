import { useMemo } from 'react';

import { Polyline as PlatformPolyline } from '@/device/map';
import type { PolylineProps } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';

import { validCoordinate } from './mapRegions';

/** A line through the valid ones of its points. */
export function Polyline({ coordinates, ...line }: PolylineProps) {
  // Screens make their list anew with every drawing: the map gets another one only when it differs.
  const text = JSON.stringify(coordinates);
  const valid = useMemo(
    () =>
      (JSON.parse(text) as Coordinates[]).map(validCoordinate).filter((point) => point !== null),
    [text],
  );
  return valid.length > 1 && <PlatformPolyline {...line} coordinates={valid} />;
}
