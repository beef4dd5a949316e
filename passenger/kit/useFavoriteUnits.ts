import { useMutation, useQueryClient } from '@tanstack/react-query';
import { useMemo } from 'react';

import { api } from '@/core/api/passengerApi';
import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { identifiedRows } from '@/core/tools/rows';

export interface ClientFavorites {
  favoriteUnits?: { id: string }[];
  favoriteRoutes?: { id: string }[];
}

interface Toggle {
  unitId: string;
  /** Whether the unit is a favourite now; true removes it. */
  active: boolean;
}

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
    queryFn: () => read<ClientFavorites | null>('/client/favorites'),
    enabled,
    staleTime: 15_000,
  });
  const favoriteUnits = query.data?.favoriteUnits;
  const ids = useMemo(
    () => new Set(identifiedRows(favoriteUnits).map(({ id }) => id)),
    [favoriteUnits],
  );
  const toggle = useMutation({
    mutationFn: ({ unitId, active }: Toggle) =>
      api(`/client/favorites/units/${encodeURIComponent(unitId)}`, {
        method: active ? 'DELETE' : 'POST',
      }),
    onSuccess: () =>
      Promise.all(CONCERNED.map((queryKey) => cache.invalidateQueries({ queryKey }))),
  });
  const isFavorite = (unitId?: string | null) => Boolean(unitId) && ids.has(unitId ?? '');
  return { query, ids, toggle, isFavorite };
}

export const applyFavoriteUnits = <Unit extends { id?: string }>(
  units: readonly Unit[],
  ids: ReadonlySet<string>,
) => units.map((unit) => ({ ...unit, isFavorite: ids.has(unit.id ?? '') }));
