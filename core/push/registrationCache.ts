import { ageOf } from '@/core/tools/ageOf';

/** How long a successful registration counts before the phone registers again. */
const LIFETIME_MS = 900_000;
/**
 * Later calls don't join an attempt that has been running this long: the system may have forgotten
 * it.
 */
const PATIENCE_MS = 30_000;

/**
 * Makes it cheap to register at every opportunity. A success is remembered for a while, and a
 * failure is tried again. Calls for the same session share one attempt, unless it hangs. Another
 * session starts its own, and from then on only that one can be shared.
 */
export function createRegistrationCache<Result>(isGood: (result: Result) => boolean) {
  let last: { session: string; at: number; result: Result } | null = null;
  let running: { session: string; since: number; attempt: Promise<Result> } | null = null;

  return async function register(
    session: string,
    attempt: () => Promise<Result>,
    { force = false } = {},
  ): Promise<Result> {
    if (!force) {
      if (last?.session === session && ageOf(last.at) < LIFETIME_MS) return last.result;
      if (running?.session === session && ageOf(running.since) < PATIENCE_MS) {
        return running.attempt;
      }
    }
    const own = { session, since: Date.now(), attempt: attempt() };
    running = own;
    try {
      const result = await own.attempt;
      if (isGood(result)) last = { session, at: Date.now(), result };
      return result;
    } finally {
      if (running === own) running = null;
    }
  };
}
