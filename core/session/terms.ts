import { ApiError } from '@/core/api/errors';
import type { TermsType } from '@/domain/legal';

type Ask = (type: TermsType) => Promise<boolean>;

let ask: Ask | null = null;

/**
 * Lets a dialog ask for consent, as the root layout's does. The returned function takes it away, unless
 * another one has come since.
 */
export function takeConsentQuestions(own: Ask): () => void {
  ask = own;
  return () => {
    if (ask === own) ask = null;
  };
}

const needsTerms = (error: unknown) => error instanceof ApiError && error.status === 428;

/**
 * After a refused action: true when it was about terms and the user has accepted them now. The action isn't
 * done again, so that the user can look at it once more.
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
