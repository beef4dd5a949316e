import type { Point } from '@/domain/geometry';

import type { Way } from '../town/roads';
import type { TownDirection } from '../town/trayectos';
import type { Unit } from '../units/unit';
import type { Waits } from './waits';

/** A vehicle that drives by itself, up and down its trayecto. Its traffic begins anew with the service. */
export interface Vehicle {
  readonly unit: Unit;
  /** Each way to the other end is a journey of its own. */
  journeyId: string;
  legs: number;
  direction: TownDirection;
  /** Metres along the direction. */
  along: number;
  /** By people who are no accounts; they change at the ends. */
  seatsTaken: number;
  /** Off its line, or on the shortest way to somebody who waits elsewhere. */
  detour: Detour | null;
  /** At an end of the line. */
  restsUntil: number | null;
  movedAt: number;
  /** Since when its people have been about to do something. */
  waits: Waits;
}

export interface Detour {
  way: Way;
  /** Where it leads; the vehicle comes back to the line from there. */
  to: Point;
  seconds: number;
}
