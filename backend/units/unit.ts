import type { Point } from '@/domain/geometry';
import type { DriverUnit } from '@/domain/units';

import type { Vehicle } from '../drivers/driver';
import { newMotion } from './motion';
import type { Motion } from './motion';

export interface Unit extends Readonly<Vehicle> {
  readonly id: string;
  readonly code: string;
  readonly type: DriverUnit['type'];
  readonly driverId: string;
  readonly routeId: string | null;
  /** Why the unit can't work at all, or null. */
  readonly barred: 'PENDING' | 'BLOCKED' | null;
  /** The day that the unit works now, from its start to its stop. */
  readonly workday: Workday | null;
  /** Rides that ended without its driver, who is still to be told. */
  readonly untoldEnds: readonly string[];
}

/** How every unit begins. */
export const NEW_UNIT: Omit<Unit, keyof Vehicle | 'id' | 'code' | 'type' | 'driverId'> = {
  routeId: null,
  barred: null,
  workday: null,
  untoldEnds: [],
};

export interface Workday {
  readonly id: string;
  readonly startedAt: number;
  readonly paused: boolean;
  /** The last start, pause or resume. */
  readonly changedAt: number;
  /** Time not paused, up to `changedAt`. */
  readonly activeMs: number;
  /** The same by day: some work past midnight. */
  readonly activeMsOfDay: Readonly<Record<string, number>>;
  /** Times since the last change without a sign of the driver's phone. The last of them may still go on. */
  readonly silences: readonly { readonly from: number; readonly until: number | null }[];
  readonly motion: Motion;
  /** The session of the phone that is in the vehicle. The account may be open elsewhere, too. */
  readonly sessionId: string | null;
}

/** One of the driver's phones that isn't in the vehicle. */
export interface OtherPhone extends Point {
  readonly sessionId: string;
  /** Where the vehicle was at that time. */
  readonly vehicle: Point | undefined;
}

/** The phone that was in the vehicle until the operation was merely opened on another one, maybe at home. */
export interface FormerPhone {
  readonly sessionId: string;
  /** Where the other one was first. */
  readonly otherFrom?: Point;
}

/** How every workday begins. */
export const newWorkday = <T extends Pick<Workday, 'id' | 'startedAt' | 'changedAt'>>(
  given: T & Partial<Workday>,
): T & Workday => ({
  paused: false,
  activeMs: 0,
  activeMsOfDay: {},
  silences: [],
  sessionId: null,
  ...given,
  motion: { ...newMotion(), ...given.motion },
});

/** A unit that was written before a field was added, also to its workday. */
export const wholeUnit = (kept: Unit): Unit => ({
  ...NEW_UNIT,
  ...kept,
  workday: kept.workday && newWorkday(kept.workday),
});

/** A workday that is over. These are kept apart, since a unit is written down with each of its positions. */
export interface PastDay extends Workday {
  readonly unitId: string;
}

/** Where a unit was last. After a restart the day's motion knows it. */
export interface Fix extends Point {
  heading: number;
  /** Metres per second; unknown on some phones while they move. */
  speed: number | null;
  /** Metres; unknown on some phones. */
  accuracy: number | null;
  at: number;
  /** Only while the phone hardly knows where it is: the last place that it knew well. */
  lastSure?: Point & { at: number };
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

export const NEW_INCIDENT: Omit<
  Incident,
  'id' | 'unitId' | 'routeId' | 'type' | 'severity' | 'note' | 'point' | 'at'
> = {};

const HOUR_MS = 60 * 60_000;

/** The key of the hour by which incidents are found, since every open map asks for the last ones. */
export const hourOf = (time: number): string => String(Math.floor(time / HOUR_MS));
