import { ambiguousMatchingFailure } from '@/core/api/ambiguousFailure';

const FIRST_MS = 12_000;
const AGAIN_MS = 8000;

/**
 * For a deed that may be repeated: when only its answer was lost, asking again tells what became of it.
 * Both tries together take no longer than one call may.
 */
export async function onceMore<Answer>(
  call: (timeout: number) => Promise<Answer>,
): Promise<Answer> {
  try {
    return await call(FIRST_MS);
  } catch (failure) {
    if (!ambiguousMatchingFailure(failure)) throw failure;
    return call(AGAIN_MS);
  }
}
