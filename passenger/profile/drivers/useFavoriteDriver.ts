import { useQueryClient } from '@tanstack/react-query';

import { insist } from '@/core/api/insist';
import { passengerKeys } from '@/core/data/keys';
import { loadAgain } from '@/core/data/loadAgain';

import { useActionWithAlert } from '../kit/useActionWithAlert';

/** Adds a driver to the favourites, or removes them. */
export function useFavoriteDriver() {
  const cache = useQueryClient();
  const { busy, run } = useActionWithAlert();
  const change = (id: string, isFavorite: boolean) =>
    run(async () => {
      const path = `/client/favorite-drivers/${encodeURIComponent(id)}`;
      await insist(path, {}, { method: isFavorite ? 'DELETE' : 'POST' });
      await loadAgain(cache, passengerKeys.favoriteDrivers, passengerKeys.completedTrips);
    });
  return { busy, change };
}
