import { read } from '@/core/api/read';
import type { ActivityDashboard } from '@/domain/money';

export type Period = 7 | 30 | 90 | 365;

export const validDashboard = (answer: Partial<ActivityDashboard> | null): boolean =>
  answer?.currentHistoryVersion === 2 &&
  Boolean(answer.summary) &&
  [answer.history, answer.chart, answer.paymentBreakdown].every(Array.isArray);

const OUTDATED = 'La API de Actividad necesita actualizarse.';

/**
 * Asks a second address if the first has no usable answer. If the second one fails too, its failure
 * is reported. If it is merely outdated, the first one's is.
 */
export async function loadActivity(days: Period): Promise<ActivityDashboard> {
  const ask = (path: string) => read<ActivityDashboard>(path, { retry: false });
  let failure: unknown = new Error(OUTDATED);
  try {
    const answer = await ask(`/client/activity?days=${days}`);
    if (validDashboard(answer)) return answer;
  } catch (error) {
    failure = error;
  }
  const answer = await ask(`/client/trips?activity=1&days=${days}`);
  if (validDashboard(answer)) return answer;
  throw failure;
}
