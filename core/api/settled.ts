import { within } from '@/core/tools/within';

import { ambiguousMatchingFailure } from './ambiguousFailure';

/** The deed has taken its time already: who waits for it must not wait as long again. */
const LOOK_MS = 8000;

/**
 * The answer to a deed, also when it was lost on the way: then `found` reads how things stand, and yields
 * what the service has of it. Undefined means nothing: the deed has failed.
 */
export async function settled<Answer>(
  deed: Promise<Answer>,
  found: () => Promise<Answer | undefined>,
): Promise<Answer> {
  try {
    return await deed;
  } catch (failure) {
    const answer = ambiguousMatchingFailure(failure)
      ? await within(LOOK_MS, found()).catch(() => undefined)
      : undefined;
    if (answer === undefined) throw failure;
    return answer;
  }
}
