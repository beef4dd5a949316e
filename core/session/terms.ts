import { ApiError } from '@/core/api/errors';
import type { LegalConsent } from '@/domain/legal';

type Ask = (type: LegalConsent['type']) => Promise<boolean>;

let ask: Ask | null = null;

/** The dialog of the root layout answers; the one that leaves gives up only its own place. */
export function takeConsentQuestions(own: Ask): () => void {
  ask = own;
  return () => {
    if (ask === own) ask = null;
  };
}

/**
 * For an action that needs accepted terms: when the service asks for them first, the user reads and
 * accepts them, and the action is done again. A "no" leaves the service's own refusal.
 *
 *     await withTerms('DRIVER_TERMS', () => startUnit(unitId));
 */
export async function withTerms<Answer>(
  type: LegalConsent['type'],
  action: () => Promise<Answer>,
): Promise<Answer> {
  try {
    return await action();
  } catch (error) {
    const needsTerms = error instanceof ApiError && error.status === 428;
    if (!needsTerms || !(await ask?.(type))) throw error;
    return action();
  }
}
