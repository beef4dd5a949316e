import type { Point } from '@/domain/geometry';
import type { Comfort } from '@/domain/values';

/** Somebody who wants the next vehicle that suits them; one for each passenger. */
export interface Interest extends Readonly<Point> {
  /** The passenger's id. */
  readonly id: string;
  readonly zoneId: string;
  readonly seats: number;
  readonly comfort: Comfort | 'ANY';
  readonly expiresAt: number;
  /** The vehicle that was found. */
  readonly unitId: string | null;
  /** They have just left this one, and want another. */
  readonly excludeUnitId?: string;
}

export const NEW_INTEREST: Omit<
  Interest,
  'id' | 'lat' | 'lng' | 'zoneId' | 'seats' | 'comfort' | 'expiresAt'
> = { unitId: null };

/** Somebody who wants to hear when a unit comes close. It ends once it did. */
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
