import { useEffect } from 'react';

import { lastUnitKey } from '@/core/storage/keys';
import { plainStore } from '@/device/plain-store';

import type { HomeStore } from '../ways';

/** A driver with several units goes on with the one that they chose last, also after a restart. */
export function useLastUnit(home: HomeStore, userId: string | undefined): void {
  useEffect(() => {
    if (!userId) return undefined;
    const key = lastUnitKey(userId);
    plainStore.getItem(key).then(
      (lastUnitId) => lastUnitId && home.set({ lastUnitId }),
      () => undefined,
    );
    return home.subscribe(({ unitId }, before) => {
      if (unitId !== before.unitId) void plainStore.setItem(key, unitId).catch(() => undefined);
    });
  }, [home, userId]);
}
