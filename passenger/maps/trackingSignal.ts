import { serviceNow } from '@/core/api/serviceTime';
import type { TrackedUnit } from '@/domain/corridors';

/** How fresh a vehicle's position is. */
export type TrackingSignal = 'LIVE' | 'STALE' | 'OFFLINE_SIGNAL' | 'NO_SIGNAL';

/** Old records may lack any of these fields. */
export type SignalledUnit = Partial<Pick<TrackedUnit, 'lat' | 'lng' | 'lastSeenAt'>> & {
  status?: string;
  signal?: string;
};

export const TRACKING_STALE_AFTER_MS = 90_000;
export const TRACKING_HIDE_AFTER_MS = 300_000;

/** Null if the age of the position isn't known. */
export function locationAgeMs({ lastSeenAt }: SignalledUnit, now = serviceNow()): number | null {
  const seenAt = lastSeenAt ? Date.parse(lastSeenAt) : NaN;
  return Number.isNaN(seenAt) ? null : Math.max(0, now - seenAt);
}

/** Whether the vehicle's position is recent enough to count as its current one. */
export function hasFreshPosition(unit: SignalledUnit | undefined, now: number): boolean {
  const age = now - Date.parse(unit?.lastSeenAt ?? '');
  return age >= -5000 && age <= 30_000;
}

export function trackingSignal(unit: SignalledUnit, now = serviceNow()): TrackingSignal {
  const { status, signal } = unit;
  if (status && status.toUpperCase() !== 'ACTIVE') return 'OFFLINE_SIGNAL';
  const age = locationAgeMs(unit, now);
  if (age !== null && age > TRACKING_HIDE_AFTER_MS) return 'OFFLINE_SIGNAL';
  if (age !== null && age > TRACKING_STALE_AFTER_MS) return 'STALE';
  if (signal?.toUpperCase() === 'STALE') return 'STALE';
  // A fresh position counts more than what the service said about the previous one.
  if (signal === 'OFFLINE_SIGNAL' || signal === 'NO_SIGNAL') return age === null ? signal : 'LIVE';
  if (signal === 'LIVE') return 'LIVE';
  return status === 'ACTIVE' ? 'LIVE' : 'NO_SIGNAL';
}

export function isVisibleTrackingUnit(unit: SignalledUnit, now = serviceNow()): boolean {
  const isPlaced = [unit.lat, unit.lng].every(
    (value) => value != null && Number.isFinite(Number(value)),
  );
  const signal = trackingSignal(unit, now);
  return isPlaced && (signal === 'LIVE' || signal === 'STALE');
}

/**
 * When the first of the units becomes too old to be shown, in the service's time. Null means never.
 */
export function nextToHide(units: readonly SignalledUnit[]): number | null {
  const seenAt = units.flatMap(({ lastSeenAt }) => Date.parse(lastSeenAt ?? '') || []);
  return seenAt.length > 0 ? Math.min(...seenAt) + TRACKING_HIDE_AFTER_MS + 1 : null;
}

/**
 * When the vehicle's signal next changes because its position gets old, in the service's time. Null
 * means never.
 */
export function nextSignalChange(unit: SignalledUnit, now = serviceNow()): number | null {
  const age = locationAgeMs(unit, now);
  const limit = [TRACKING_STALE_AFTER_MS, TRACKING_HIDE_AFTER_MS].find((ms) => (age ?? ms) <= ms);
  return age === null || limit === undefined ? null : now + limit - age + 1;
}
