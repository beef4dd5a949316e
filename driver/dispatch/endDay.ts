import { ambiguousMatchingFailure } from '@/core/api/ambiguousFailure';
import { tell } from '@/core/api/tell';
import type { DaySummary } from '@/domain/journeys';

import { unitPath } from './unitPath';

/** A day that has ended answers with its summary again: a lost answer is asked for once more. */
export const endDay = (unitId: string): Promise<{ summary?: Partial<DaySummary> } | null> => {
  const ask = () => tell<{ summary?: Partial<DaySummary> } | null>(unitPath(unitId, 'stop'));
  return ask().catch((failure) => {
    if (!ambiguousMatchingFailure(failure)) throw failure;
    return ask();
  });
};
