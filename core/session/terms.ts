import { ApiError } from '@/core/api/errors';
import type { TermsType } from '@/domain/legal';

type Ask = (type: TermsType) => Promise<boolean>;

let ask: Ask | null = null;

/** The dialog of the root layout answers; the one that leaves gives up only its own place. */
export function takeConsentQuestions(own: Ask): () => void {
  ask = own;
  return () => {
    if (ask === own) ask = null;
  };
}

const needsTerms = (error: unknown) => error instanceof ApiError && error.status === 428;

/**
 * After a refused action: true when it was about terms and the user has accepted them now. It isn't done
 * again, for the user to look at it once more.
 */
export const acceptedTermsAfter = async (type: TermsType, refusal: unknown) =>
  needsTerms(refusal) && (await ask?.(type)) === true;

/**
 * For an action that needs accepted terms: when the service asks for them first, the user reads and
 * accepts them, and the action is done again. A "no" leaves the service's own refusal.
 *
 *     await withTerms('DRIVER_TERMS', () => startUnit(unitId));
 */
export async function withTerms<Answer>(
  type: TermsType,
  action: () => Promise<Answer>,
): Promise<Answer> {
  try {
    return await action();
  } catch (error) {
    if (!(await acceptedTermsAfter(type, error))) throw error;
    return action();
  }
}
