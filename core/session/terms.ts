import { ApiError } from '@/core/api/errors';
import type { TermsType } from '@/domain/legal';

type Ask = (type: TermsType) => Promise<boolean>;

let ask: Ask | null = null;

/**
 * Registers the dialog that asks for consent. Returns a function that removes it, unless another
 * one has been registered since.
 */
export function takeConsentQuestions(own: Ask): () => void {
  ask = own;
  return () => {
    if (ask === own) ask = null;
  };
}

const needsTerms = (error: unknown) => error instanceof ApiError && error.status === 428;

/**
 * Call this after a refused action. True if the action needed accepted terms and the user has
 * accepted them now. The action isn't repeated, so that the user can check it first.
 */
export const acceptedTermsAfter = async (type: TermsType, refusal: unknown) =>
  needsTerms(refusal) && (await ask?.(type)) === true;

/**
 * Runs an action that needs accepted terms. If the service asks for them first, the user reads and
 * accepts them, and the action runs again. If the user declines, this throws the service's refusal.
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
