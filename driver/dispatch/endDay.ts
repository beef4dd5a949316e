import { ambiguousMatchingFailure } from '@/core/api/ambiguousFailure';
import { api } from '@/core/api/client';
import type { DaySummary } from '@/domain/journeys';

/** A day that has ended answers with its summary again: a lost answer is asked for once more. */
export const endDay = (unitId: string): Promise<{ summary?: Partial<DaySummary> } | null> => {
  const ask = () =>
    api<{ summary?: Partial<DaySummary> } | null>(
      `/driver/units/${encodeURIComponent(unitId)}/stop`,
      { method: 'POST', body: '{}' },
    );
  return ask().catch((failure) => {
    if (!ambiguousMatchingFailure(failure)) throw failure;
    return ask();
  });
};
