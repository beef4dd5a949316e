import { api } from '@/core/api/client';
import { type Coordinates, isOnEarth, pointQuery } from '@/domain/coordinates';
import { bestReverseLabel, type ReverseGeocodeResult } from '@/domain/placeLabels';

const WAIT_MS = 5000;

/** What the service calls a point. Never fails: without an answer the fallback is the label. */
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
