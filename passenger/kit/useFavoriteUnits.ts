import { useMutation, useQueryClient } from '@tanstack/react-query';
import { useMemo } from 'react';

import { read } from '@/core/api/read';
import { settled } from '@/core/api/settled';
import { tell } from '@/core/api/tell';
import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { identifiedRows } from '@/core/tools/rows';
import { useClearOnReconnect } from '@/core/tools/useClearOnReconnect';

export interface ClientFavorites {
  favoriteUnits?: { id: string }[];
  favoriteRoutes?: { id: string }[];
}

interface Toggle {
  unitId: string;
  /** Whether the unit is a favourite now. If so, it is removed. */
  active: boolean;
}

const readFavorites = () => read<ClientFavorites | null>('/client/favorites');

/** Adds a vehicle or a trayecto to the favourites, or removes it if it is one. */
export const changeFavorite = (kind: 'units' | 'routes', id: string, isFavorite: boolean) =>
  settled(
    tell(
      `/client/favorites/${kind}/${encodeURIComponent(id)}`,
      {},
      { method: isFavorite ? 'DELETE' : 'POST' },
    ),
    async () => {
      const { favoriteUnits, favoriteRoutes } = (await readFavorites()) ?? {};
      const rows = identifiedRows(kind === 'units' ? favoriteUnits : favoriteRoutes);
      return rows.some((row) => row.id === id) === isFavorite ? undefined : true;
    },
  );

const CONCERNED = [
  passengerKeys.favorites,
  passengerKeys.home,
  passengerKeys.tracking,
  passengerKeys.profile,
];

export function useFavoriteUnits(enabled = true) {
  const cache = useQueryClient();
  const query = useScreenQuery({
    queryKey: passengerKeys.favorites,
    queryFn: readFavorites,
    enabled,
    staleTime: 15_000,
  });
  const favoriteUnits = query.data?.favoriteUnits;
  const ids = useMemo(
    () => new Set(identifiedRows(favoriteUnits).map(({ id }) => id)),
    [favoriteUnits],
  );
  const toggle = useMutation({
    mutationFn: ({ unitId, active }: Toggle) => changeFavorite('units', unitId, active),
    // Don't wait for these, so that the button can be used again at once.
    onSuccess: () => CONCERNED.forEach((queryKey) => void cache.invalidateQueries({ queryKey })),
  });
  useClearOnReconnect(toggle.error?.message ?? '', toggle.reset);
  const isFavorite = (unitId?: string | null) => Boolean(unitId) && ids.has(unitId ?? '');
  return { query, ids, toggle, isFavorite };
}

export const applyFavoriteUnits = <Unit extends { id?: string }>(
  units: readonly Unit[],
  ids: ReadonlySet<string>,
) => units.map((unit) => ({ ...unit, isFavorite: ids.has(unit.id ?? '') }));
