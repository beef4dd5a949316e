import { useQueryClient } from '@tanstack/react-query';

import { insist } from '@/core/api/insist';
import { passengerKeys } from '@/core/data/keys';
import { within } from '@/core/tools/within';

import { useActionWithAlert } from '../kit/useActionWithAlert';

/**
 * After a change, the hearts stay disabled until the new list is there, but at most for this long.
 * A tap before that would repeat the change.
 */
const LOOK_MS = 4000;

/** Adds a driver to the favourites, or removes them. */
export function useFavoriteDriver() {
  const cache = useQueryClient();
  const { busy, run } = useActionWithAlert();
  const change = (id: string, isFavorite: boolean) =>
    run(async () => {
      const path = `/client/favorite-drivers/${encodeURIComponent(id)}`;
      await insist(path, {}, { method: isFavorite ? 'DELETE' : 'POST' });
      const old = [passengerKeys.favoriteDrivers, passengerKeys.completedTrips];
      const refreshed = old.map((queryKey) => cache.invalidateQueries({ queryKey }));
      await within(LOOK_MS, Promise.all(refreshed)).catch(() => undefined);
    });
  return { busy, change };
}
