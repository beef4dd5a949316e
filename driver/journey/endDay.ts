import { insist } from '@/core/api/insist';
import type { DaySummary } from '@/domain/journeys';

import { unitPath } from './unitPath';

/**
 * Ends the unit's workday. This can be sent twice, since a workday that is over returns its summary
 * again.
 */
export const endDay = (unitId: string): Promise<{ summary?: Partial<DaySummary> } | null> =>
  insist(unitPath(unitId, 'stop'));
