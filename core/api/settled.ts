import { within } from '@/core/tools/within';

import { rememberAccount } from './account';
import { ambiguousMatchingFailure } from './ambiguousFailure';

/** Short, because the user has already waited for the deed's own answer. */
const LOOK_MS = 8000;

/**
 * The answer to a deed, also when it was lost on the way: then `found` asks the service what became of the
 * deed. When that yields undefined, the service knows nothing of it, and the deed has failed. Once another
 * account has signed in, nothing is asked any more.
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
