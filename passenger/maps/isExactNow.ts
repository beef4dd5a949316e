import type { FoundLocation, LocationResult } from './deviceLocation';

/** Whether a position is recent and accurate enough, by default to send a vehicle there. */
export function isExactNow(
  result: LocationResult,
  oldestMs = 45_000,
  vaguestMeters = 150,
): result is FoundLocation {
  if (result.status !== 'ready' || result.accuracy === null) return false;
  const { accuracy, timestamp } = result;
  const age = Date.now() - timestamp;
  return accuracy >= 0 && accuracy <= vaguestMeters && age >= -1000 && age <= oldestMs;
}
