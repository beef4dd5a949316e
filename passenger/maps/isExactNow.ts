import type { FoundLocation, LocationResult } from './deviceLocation';

const FOR_PICKUP = { oldestMs: 45_000, aheadMs: 1000, vaguestMeters: 150 };

/**
 * Whether a position is recent and accurate enough, by default to send a vehicle there. Its time is
 * always by this phone's clock, even if satellites have dated it.
 */
export function isExactNow(
  result: LocationResult,
  { oldestMs, aheadMs, vaguestMeters } = FOR_PICKUP,
): result is FoundLocation {
  if (result.status !== 'ready' || result.accuracy === null) return false;
  const { accuracy, timestamp } = result;
  const age = Date.now() - timestamp;
  return age >= -aheadMs && age <= oldestMs && accuracy >= 0 && accuracy <= vaguestMeters;
}
