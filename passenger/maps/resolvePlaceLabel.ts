import { api } from '@/core/api/passengerApi';
import { bestReverseLabel, type ReverseGeocodeResult } from '@/domain/placeLabels';

import { type Coordinates, isOnEarth } from './coordinates';

const WAIT_MS = 5000;

/** What the service calls a point. Never fails: without an answer the fallback is the label. */
export async function resolvePlaceLabel(
  point: Coordinates,
  fallback = 'Punto seleccionado',
): Promise<string> {
  if (!isOnEarth(point)) return fallback;
  const query = `lat=${plainDecimal(point.latitude)}&lng=${plainDecimal(point.longitude)}`;
  const options = { timeout: WAIT_MS, retry: false };
  const results = await api<ReverseGeocodeResult[]>(`/maps/reverse?${query}`, options).catch(
    () => [],
  );
  return bestReverseLabel(results, fallback);
}

/** The shortest text that reads back to the same number, but never "1e-7". */
export function plainDecimal(value: number): string {
  const [digits = '', zeros] = String(Math.abs(value)).split('e-');
  const size = zeros ? `0.${'0'.repeat(Number(zeros) - 1)}${digits.replace('.', '')}` : digits;
  return value < 0 ? `-${size}` : size;
}
