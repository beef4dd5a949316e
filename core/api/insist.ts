import { pause } from '@/core/tools/pause';

import { rememberAccount } from './account';
import { ambiguousMatchingFailure } from './ambiguousFailure';
import { tell, type TellOptions } from './tell';

const FIRST_MS = 10_500;
const AGAIN_MS = 8000;
/** While a phone switches networks it has none for a moment, and every call fails at once. */
const RECOVERS_MS = 1500;

/**
 * Sends a user's action, and sends it again if the answer was lost: the second answer shows what
 * became of it. Only for actions that the service applies once, even if they arrive twice. Both
 * tries and the pause together have the time limit of a single `tell`.
 */
export async function insist<Answer = unknown>(
  path: string,
  body: object = {},
  { method }: Pick<TellOptions, 'method'> = {},
): Promise<Answer> {
  const mustBeSame = rememberAccount();
  try {
    return await tell<Answer>(path, body, { method, timeout: FIRST_MS });
  } catch (failure) {
    if (!ambiguousMatchingFailure(failure)) throw failure;
    await pause(RECOVERS_MS);
    await mustBeSame();
    return tell<Answer>(path, body, { method, timeout: AGAIN_MS });
  }
}
