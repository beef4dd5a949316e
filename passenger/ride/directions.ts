import { read } from '@/core/api/read';
import { displayedNumber } from '@/core/tools/rows';
import { type Coordinates, plainDecimal } from '@/domain/coordinates';
import type { DirectionsRoute } from '@/domain/directions';

/** The route from one place to another. Undefined if the maps don't find one. */
export async function askDirections(
  from: Coordinates,
  to: Coordinates,
  mode: 'walking' | 'driving',
): Promise<DirectionsRoute | undefined> {
  const place = ({ latitude, longitude }: Coordinates) =>
    encodeURIComponent(`${plainDecimal(latitude)},${plainDecimal(longitude)}`);
  const routes = await read<DirectionsRoute[] | null>(
    `/maps/directions?origin=${place(from)}&destination=${place(to)}&mode=${mode}`,
    { retry: false },
  );
  return routes?.[0];
}

export interface RouteFigures {
  meters: number;
  seconds: number;
  /** Whole minutes, rounded up. */
  minutes: number;
}

/** The distance and duration of a route. All are 0 if there is no route. */
export function routeFigures(route: DirectionsRoute | null | undefined): RouteFigures {
  const leg = route?.legs?.[0];
  const [meters, seconds] = [measure(leg?.distance), measure(leg?.duration)];
  return { meters, seconds, minutes: Math.ceil(seconds / 60) };
}

/** A distance or duration from a map service. 0 if it is missing, invalid or negative. */
export const measure = (measured: { value?: unknown } | null | undefined): number =>
  Math.max(0, displayedNumber(measured?.value) ?? 0);
