import { tell } from '@/core/api/tell';
import type { DaySummary } from '@/domain/journeys';
import { onceMore } from '@/driver/dispatch/onceMore';

import { unitPath } from './unitPath';

/** A day that has ended answers with its summary again. */
export const endDay = (unitId: string): Promise<{ summary?: Partial<DaySummary> } | null> =>
  onceMore((timeout) => tell(unitPath(unitId, 'stop'), {}, { timeout }));
