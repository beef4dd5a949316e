import { ageOf } from '@/core/tools/ageOf';

/** How long a good registration serves before the service is told again. */
const LIFETIME_MS = 900_000;
/** An attempt that has run for so long is given up on: the system may have forgotten it. */
const PATIENCE_MS = 30_000;

/**
 * Lets a registration be asked for at every turn: a good one is remembered for a while, calls for one
 * session share one attempt unless it hangs, and a failure is tried again. Another session starts its own attempt and
 * takes over as the one that is known to run.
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
