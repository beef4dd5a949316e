import type { Reading } from '@/core/location/watchReadings';
import type { JourneyCandidate } from '@/domain/journeys';

/** Rules for what a browser page may do for a unit. All times are the service's. */

/** How old a position, an accepted position and the unit's state may be, in milliseconds. */
export const MAX_FIX_AGE = 20_000;

const VAGUEST_METERS = 100;
const UNSURE_MS = 2000;
const STOP_METERS = 65;
const STOP_SPEED = 5 / 3.6;
const MOST_OFFERS = 12;

const isWithin = (value: number | undefined, least: number, most: number): value is number =>
  value !== undefined && value >= least && value <= most;

export const timeOf = (fix: Reading) => Date.parse(fix.capturedAt);

/** Whether the position may be shown and sent. */
export const validWebFix = (fix: Reading | null, now: number): fix is Reading =>
  fix !== null &&
  isWithin(fix.accuracy, 0, VAGUEST_METERS) &&
  isWithin(now - timeOf(fix), -UNSURE_MS, MAX_FIX_AGE);

/** Whether the position is good enough to tell if the unit stands still. */
export const isSureFix = (fix: Reading | null, now: number): fix is Reading =>
  validWebFix(fix, now) && isWithin(fix.accuracy, 0, STOP_METERS) && fix.speed !== undefined;

/** Whether the unit certainly stands still, so that passengers may get on and off. */
export const safeWebStop = (fix: Reading | null, now: number): fix is Reading =>
  isSureFix(fix, now) && isWithin(fix.speed, 0, STOP_SPEED);

export interface WebOperationCheck {
  locked: boolean;
  visible: boolean;
  online: boolean;
  owned: boolean;
  fix: Reading | null;
  /**
   * When the last position that was sent was measured, or 0 if there is none or if the service
   * didn't accept it.
   */
  publishedAt: number;
  /** When the unit was last loaded, or 0 if it must be loaded again. */
  loadedAt: number;
}

export const isFresh = (time: number, now: number) => time > 0 && now - time <= MAX_FIX_AGE;

export const canOperateWeb = (check: WebOperationCheck, now: number): boolean =>
  check.locked &&
  check.visible &&
  check.online &&
  check.owned &&
  validWebFix(check.fix, now) &&
  isFresh(check.publishedAt, now) &&
  isFresh(check.loadedAt, now);

/** Whether the unit's running workday is the one that this browser has started. */
export const matchesWebSession = (
  stored: string | null | undefined,
  server: string | null | undefined,
): boolean => Boolean(stored) && stored === server;

type Offer = JourneyCandidate & { recommendedUntil?: string | null };

/**
 * The offers that are still open, each request only once. They stay in the service's order, which
 * puts passengers whom the driver has just passed at the end.
 */
export function visibleCandidates(candidates: readonly Offer[], now: number): Offer[] {
  const isOpen = (end: string | null | undefined) => end == null || Date.parse(end) > now;
  const met = new Set<string>();
  return candidates
    .filter(
      ({ requestId, pickupEtaMinutes, recommendedUntil, expiresAt }) =>
        requestId &&
        Number.isFinite(pickupEtaMinutes) &&
        pickupEtaMinutes >= 0 &&
        isOpen(recommendedUntil) &&
        isOpen(expiresAt),
    )
    .filter(({ requestId }) => !met.has(requestId) && met.add(requestId))
    .slice(0, MOST_OFFERS);
}

/**
 * The time over which speed is measured. Within a single second, a position that is accurate to a
 * few metres would seem to move around.
 */
const MEASURED_MS = 5000;

/**
 * Adds the speed if the device doesn't report it, as on desktop computers. It is calculated from
 * the position some seconds ago. `before` holds the last positions in order.
 */
export function withSpeed(
  fix: Reading,
  before: readonly Reading[],
  metersBetween: (a: Reading, b: Reading) => number,
): Reading {
  const passed = (from: Reading) => timeOf(fix) - timeOf(from);
  const from = before.findLast((each) => passed(each) >= MEASURED_MS);
  if (fix.speed !== undefined || !from) return fix;
  return { ...fix, speed: metersBetween(from, fix) / (passed(from) / 1000) };
}
