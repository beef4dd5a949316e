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
  /** Seats of invented passengers, who have no accounts. They change at each end of the line. */
  seatsTaken: number;
  /** The way that it drives away from its line, or to somebody who waits elsewhere. */
  detour: Detour | null;
  /** While it rests at an end of the line. */
  restsUntil: number | null;
  movedAt: number;
  /** How long its driver and passengers have been about to do something. */
  waits: Waits;
}

export interface Detour {
  way: Way;
  /** Where the detour leads. From there the vehicle comes back to its line. */
  to: Point;
  seconds: number;
}
