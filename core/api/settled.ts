import { within } from '@/core/tools/within';

import { rememberAccount } from './account';
import { ambiguousMatchingFailure } from './ambiguousFailure';

/** The deed has taken its time already: who waits for it must not wait as long again. */
const LOOK_MS = 8000;

/**
 * The answer to a deed, also when it was lost on the way: then `found` reads how things stand, and yields
 * what the service has of it. Undefined means nothing: the deed has failed. Nobody reads it for an account
 * that has left.
 */
export async function settled<Answer>(
  deed: Promise<Answer>,
  found: () => Promise<Answer | undefined>,
): Promise<Answer> {
  const mustBeSame = rememberAccount();
  try {
    return await deed;
  } catch (failure) {
    if (!ambiguousMatchingFailure(failure)) throw failure;
    await mustBeSame();
    const answer = await within(LOOK_MS, found()).catch(() => undefined);
    await mustBeSame();
    if (answer === undefined) throw failure;
    return answer;
  }
}
