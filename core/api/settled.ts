import { within } from '@/core/tools/within';

import { rememberAccount } from './account';
import { ambiguousMatchingFailure } from './ambiguousFailure';

/** Short, because the user has already waited for the action's own answer. */
const LOOK_MS = 8000;

/**
 * Returns the answer to an action. If it was lost, `found` asks the service what became of the
 * action; undefined means that it has failed. Nothing is asked once another account has signed in.
 */
export async function settled<Answer>(
  action: Promise<Answer>,
  found: () => Promise<Answer | undefined>,
): Promise<Answer> {
  const mustBeSame = rememberAccount();
  try {
    return await action;
  } catch (failure) {
    if (!ambiguousMatchingFailure(failure)) throw failure;
    await mustBeSame();
    const answer = await within(LOOK_MS, found()).catch(() => undefined);
    await mustBeSame();
    if (answer === undefined) throw failure;
    return answer;
  }
}
