import type { Point } from '@/domain/geometry';
import type { DriverUnit, IncidentType } from '@/domain/units';

import type { Vehicle } from '../drivers/driver';
import type { OnLine } from '../town/onLine';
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
  /** The workday that is running now, or null. */
  readonly workday: Workday | null;
  /** Rides that ended while the driver was offline, and that they still have to be told about. */
  readonly untoldEnds: readonly string[];
}

export const NEW_UNIT: Omit<Unit, keyof Vehicle | 'id' | 'code' | 'type' | 'driverId'> &
  Partial<Vehicle> = {
  routeId: null,
  barred: null,
  workday: null,
  untoldEnds: [],
};

export interface Workday {
  readonly id: string;
  readonly startedAt: number;
  readonly paused: boolean;
  /** When the workday was last started, paused or resumed. */
  readonly changedAt: number;
  /** How long the unit had worked by `changedAt`, without breaks and long silences. */
  readonly activeMs: number;
  /** The same for each day, because some drivers work past midnight. */
  readonly activeMsOfDay: Readonly<Record<string, number>>;
  /**
   * The times since `changedAt` without contact with the driver's phone. `until` is null while the
   * last of them goes on.
   */
  readonly silences: readonly { readonly from: number; readonly until: number | null }[];
  readonly motion: Motion;
  /**
   * The session of the phone that is in the vehicle. The driver may be signed in on other phones,
   * too.
   */
  readonly sessionId: string | null;
}

/** One of the driver's phones that isn't in the vehicle. */
export interface OtherPhone extends Point {
  readonly sessionId: string;
  /** Where the vehicle was at that time. */
  readonly vehicle: Point | undefined;
}

/**
 * The phone that counted as the one in the vehicle until another one, which may be at home, opened
 * the operation screen.
 */
export interface FormerPhone {
  readonly sessionId: string;
  /** The first position of the other phone. */
  readonly otherFrom?: Point;
}

/** Creates a workday, or fills in the fields that earlier versions didn't save. */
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

/** Fills in the fields that earlier versions didn't save, for the unit and its workday. */
export const wholeUnit = (kept: Unit): Unit => ({
  ...NEW_UNIT,
  ...kept,
  workday: kept.workday && newWorkday(kept.workday),
});

/**
 * A workday that is over. Each is a record of its own, because a unit is saved with each of its
 * positions.
 */
export interface PastDay extends Workday {
  readonly unitId: string;
}

/**
 * The last position of a unit. After a restart, it comes from `lastPlace` of the workday's motion.
 */
export interface Fix extends OnLine {
  heading: number;
  /** Metres per second. Null while the vehicle moves and its phone doesn't report the speed. */
  speed: number | null;
  /** Metres; unknown on some phones. */
  accuracy: number | null;
  at: number;
  /** The last precise position. Only set while the current one isn't precise. */
  lastSure?: Point & { at: number };
}

export interface Incident {
  readonly id: string;
  readonly unitId: string;
  readonly routeId: string | null;
  readonly type: IncidentType;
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

/** The hour as a key, by which incidents are found. Every open map asks for the latest ones. */
export const hourOf = (time: number): string => String(Math.floor(time / HOUR_MS));
