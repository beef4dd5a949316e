import { nearestOnLine } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import { quickestWay } from '../town/roads';
import type { TownLife } from '../town/townLife';

const BASE_CENTS = 50;
const CENTS_PER_KM = 40;
/** A place this close to the line counts as being on it. */
const ON_LINE_METERS = 60;

/**
 * What it takes to leave the line for a place and to come back. All zero for a place on the line,
 * except for `offMeters`.
 */
export interface Detour {
  /** From the place to the line. */
  offMeters: number;
  meters: number;
  seconds: number;
  cents: number;
}

export function detourTo(life: TownLife, line: readonly Point[], place: Point): Detour {
  const { point, offMeters } = nearestOnLine(line, place);
  if (offMeters <= ON_LINE_METERS) return { offMeters, meters: 0, seconds: 0, cents: 0 };
  // The line may pass here again later, and nobody drives around a whole district for a detour.
  const way = quickestWay(life, point, place);
  const meters = 2 * way.meters;
  const cents = BASE_CENTS + CENTS_PER_KM * Math.ceil(meters / 1000);
  return { offMeters, meters, seconds: 2 * way.seconds, cents };
}
