import { ambiguousMatchingFailure } from './ambiguousFailure';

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
      ? await found().catch(() => undefined)
      : undefined;
    if (answer === undefined) throw failure;
    return answer;
  }
}
