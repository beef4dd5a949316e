import type { Point } from '@/domain/geometry';
import type { DriverUnit } from '@/domain/units';

import type { Vehicle } from '../drivers/driver';
import type { Motion } from './motion';

export interface Unit extends Readonly<Vehicle> {
  readonly id: string;
  readonly code: string;
  readonly type: DriverUnit['type'];
  readonly driverId: string;
  readonly routeId: string | null;
  /** Why the unit can't work at all, or null. */
  readonly barred: 'PENDING' | 'BLOCKED' | null;
  /** From its start to its stop. */
  readonly workday: Workday | null;
}

export interface Workday {
  readonly id: string;
  readonly startedAt: number;
  readonly paused: boolean;
  /** The last start, pause or resume. */
  readonly changedAt: number;
  /** Time not paused, up to `changedAt`. */
  readonly activeMs: number;
  readonly motion: Motion;
}

/** One that is over. They lie apart: a unit is written down with each of its positions. */
export interface PastDay extends Workday {
  readonly unitId: string;
}

/** Where a unit was last. After a restart the day's motion knows it. */
export interface Fix extends Point {
  heading: number;
  /** Metres per second. */
  speed: number;
  /** Metres; unknown on some phones. */
  accuracy: number | null;
  at: number;
}

export interface Incident {
  readonly id: string;
  readonly unitId: string;
  readonly routeId: string | null;
  readonly type: string;
  readonly severity: 'HIGH' | 'MEDIUM';
  readonly note: string;
  readonly point: Point | null;
  readonly at: number;
}

const HOUR_MS = 60 * 60_000;

/** Every open map asks for the last ones: they are found by their hour. */
export const hourOf = (time: number): string => String(Math.floor(time / HOUR_MS));
