import { pause } from '@/core/tools/pause';

import { rememberAccount } from './account';
import { ambiguousMatchingFailure } from './ambiguousFailure';
import { type Deed, tell } from './tell';

const FIRST_MS = 10_500;
const AGAIN_MS = 8000;
/** A phone that changes from one network to another has none for a moment: each call fails at once. */
const RECOVERS_MS = 1500;

/**
 * Tells the service what the user does, and sends it a second time when the answer was lost: the second
 * answer shows what became of it. Only for deeds that the service counts once, even when they come twice.
 * Both tries together take no longer than one call may.
 */
export async function insist<Answer = unknown>(
  path: string,
  body: object = {},
  { method }: Pick<Deed, 'method'> = {},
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
