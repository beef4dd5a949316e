import { insist } from '@/core/api/insist';
import type { DaySummary } from '@/domain/journeys';

import { unitPath } from './unitPath';

/** Ends the unit's day. It can be sent twice: a day that has ended answers with its summary again. */
export const endDay = (unitId: string): Promise<{ summary?: Partial<DaySummary> } | null> =>
  insist(unitPath(unitId, 'stop'));
