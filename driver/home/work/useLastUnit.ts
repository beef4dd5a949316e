import { useEffect } from 'react';

import { lastUnitKey } from '@/core/storage/keys';
import { plainStore } from '@/device/plain-store';

import type { HomeStore } from '../ways';

/**
 * A driver with several units continues with the one that they chose last, even after a restart. If
 * another unit has worked since then, perhaps started by another phone, they continue with that
 * one.
 */
export function useLastUnit(home: HomeStore, userId: string | undefined, atWorkId: string): void {
  useEffect(() => {
    if (!userId) return undefined;
    plainStore.getItem(lastUnitKey(userId)).then(
      (stored) => stored && home.set({ lastUnitId: home.getState().lastUnitId || stored }),
      () => undefined,
    );
    return home.subscribe(({ unitId }, before) => {
      if (unitId !== before.unitId) keep(userId, unitId);
    });
  }, [home, userId]);

  useEffect(() => {
    if (!userId || !atWorkId) return;
    home.set({ lastUnitId: atWorkId });
    keep(userId, atWorkId);
  }, [home, userId, atWorkId]);
}

const keep = (userId: string, unitId: string) =>
  void plainStore.setItem(lastUnitKey(userId), unitId).catch(() => undefined);
