import type { Point } from '@/domain/geometry';
import type { Comfort } from '@/domain/values';

/** A passenger's wish to know about the next suitable vehicle. Each passenger has at most one. */
export interface Interest extends Readonly<Point> {
  /** The passenger's id. */
  readonly id: string;
  readonly zoneId: string;
  readonly seats: number;
  readonly comfort: Comfort | 'ANY';
  readonly expiresAt: number;
  /** The vehicle that was found, or null. */
  readonly unitId: string | null;
  /** A unit that isn't looked for, because the passenger has just given up on it. */
  readonly excludeUnitId?: string;
}

export const NEW_INTEREST: Omit<
  Interest,
  'id' | 'lat' | 'lng' | 'zoneId' | 'seats' | 'comfort' | 'expiresAt'
> = { unitId: null };

/** A passenger's wish to know when a unit comes close. It is removed once the unit does. */
export interface ProximityAlert extends Readonly<Point> {
  readonly id: string;
  readonly accountId: string;
  readonly unitId: string;
  readonly radiusMeters: number;
  readonly createdAt: number;
}

export const NEW_ALERT: Omit<
  ProximityAlert,
  'id' | 'lat' | 'lng' | 'accountId' | 'unitId' | 'radiusMeters' | 'createdAt'
> = {};
