import type { Reading } from '@/core/location/watchReadings';
import type { JourneyCandidate } from '@/domain/journeys';

/** What a browser's page may do for a unit. All times are the service's. */

/** The oldest position, accepted position and look at the unit that still count. */
export const MAX_FIX_AGE = 20_000;

const VAGUEST_METERS = 100;
const UNSURE_MS = 2000;
const STOP_METERS = 65;
const STOP_SPEED = 5 / 3.6;
const MOST_OFFERS = 12;

const isWithin = (value: number | undefined, least: number, most: number): value is number =>
  value !== undefined && value >= least && value <= most;

export const timeOf = (fix: Reading) => Date.parse(fix.capturedAt);

/** A position that may be shown and sent. */
export const validWebFix = (fix: Reading | null, now: number): fix is Reading =>
  fix !== null &&
  isWithin(fix.accuracy, 0, VAGUEST_METERS) &&
  isWithin(now - timeOf(fix), -UNSURE_MS, MAX_FIX_AGE);

/** Known well enough to tell whether the unit stands. */
export const isSureFix = (fix: Reading | null, now: number): fix is Reading =>
  validWebFix(fix, now) && isWithin(fix.accuracy, 0, STOP_METERS) && fix.speed !== undefined;

/** The unit stands still for sure: passengers may get on and off. */
export const safeWebStop = (fix: Reading | null, now: number): fix is Reading =>
  isSureFix(fix, now) && isWithin(fix.speed, 0, STOP_SPEED);

export interface WebOperationCheck {
  locked: boolean;
  visible: boolean;
  online: boolean;
  owned: boolean;
  fix: Reading | null;
  /** When the last position was measured that the service took; 0 for none. */
  publishedAt: number;
  /** When the unit was last read; 0 for never. */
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

/** The unit's running day is the one that this browser has started. */
export const matchesWebSession = (
  stored: string | null | undefined,
  server: string | null | undefined,
): boolean => Boolean(stored) && stored === server;

type Offer = JourneyCandidate & { recommendedUntil?: string | null };

/**
 * The offers that stand, each request once. They keep the service's order, which lists passengers that the
 * driver has just passed last.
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

/** Within a second, a place that is known to a few metres seems to run about. */
const MEASURED_MS = 5000;

/**
 * Desktops tell no speed: it is worked out from the place some seconds ago. `before` holds the last positions
 * in order.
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
