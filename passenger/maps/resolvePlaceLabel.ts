import { api } from '@/core/api/client';
import { type Coordinates, isOnEarth, pointQuery } from '@/domain/coordinates';
import { bestReverseLabel, type ReverseGeocodeResult } from '@/domain/placeLabels';

const WAIT_MS = 5000;

/** The service's label for a point. Never throws: without an answer, it returns the fallback. */
export async function resolvePlaceLabel(
  point: Coordinates,
  fallback = 'Punto seleccionado',
): Promise<string> {
  if (!isOnEarth(point)) return fallback;
  const results = await api<ReverseGeocodeResult[]>(
    `/maps/reverse?${pointQuery(point)}`,
    { timeout: WAIT_MS },
    false,
  ).catch(() => []);
  return bestReverseLabel(results, fallback);
}
