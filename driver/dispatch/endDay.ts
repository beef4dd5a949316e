import { ambiguousMatchingFailure } from '@/core/api/ambiguousFailure';
import { tell } from '@/core/api/tell';
import type { DaySummary } from '@/domain/journeys';

import { unitPath } from './unitPath';

const FIRST_MS = 12_000;
const AGAIN_MS = 8000;

/** A day that has ended answers with its summary again: a lost answer is asked for once more. */
export const endDay = (unitId: string): Promise<{ summary?: Partial<DaySummary> } | null> => {
  const ask = (timeout: number) =>
    tell<{ summary?: Partial<DaySummary> } | null>(unitPath(unitId, 'stop'), {}, { timeout });
  return ask(FIRST_MS).catch((failure) => {
    if (!ambiguousMatchingFailure(failure)) throw failure;
    return ask(AGAIN_MS);
  });
};
