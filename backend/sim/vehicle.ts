import type { Point } from '@/domain/geometry';

import type { Way } from '../town/roads';
import type { TownDirection } from '../town/trayectos';
import type { Unit } from '../units/unit';
import type { Waits } from './waits';

/**
 * A simulated vehicle, which drives up and down its trayecto. It isn't saved: after a restart, the
 * traffic starts again.
 */
export interface Vehicle {
  readonly unit: Unit;
  /** Each drive to the other end is a journey of its own. */
  journeyId: string;
  legs: number;
  direction: TownDirection;
  /** Metres along the direction. */
  along: number;
  /**
   * Seats that are taken by invented passengers, who have no accounts. They change at each end of
   * the line.
   */
  seatsTaken: number;
  /** The way that it takes away from its line to reach somebody, and back. */
  detour: Detour | null;
  /** Set while the vehicle rests at the end of its line. */
  restsUntil: number | null;
  movedAt: number;
  /** How long its driver and passengers have been waiting to do something. */
  waits: Waits;
}

export interface Detour {
  way: Way;
  /** Where the detour leads. From there the vehicle comes back to its line. */
  to: Point;
  seconds: number;
}
