import { useQueryClient } from '@tanstack/react-query';
import { useLocalSearchParams } from 'expo-router';

import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { loadAgain } from '@/core/data/loadAgain';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { identifiedRows } from '@/core/tools/rows';
import { useAction } from '@/core/tools/useAction';
import type { PublishedRoute } from '@/domain/corridors';
import { KeltoAlert } from '@/passenger/kit/dialogs/KeltoAlert';
import { shareText } from '@/passenger/kit/shareText';
import { changeFavorite, useFavoriteUnits } from '@/passenger/kit/useFavoriteUnits';

import { useRouteTracking, useShownUnits } from '../tracking/useRouteTracking';

export type RouteAnswer = PublishedRoute & { distanceKmConfigured?: number };

const REFRESH_MS = 30_000;

export function useRouteDetail() {
  const cache = useQueryClient();
  const { id = '' } = useLocalSearchParams<{ id: string }>();
  const query = useScreenQuery({
    queryKey: ['route', id],
    queryFn: () => read<RouteAnswer>(`/client/routes/${encodeURIComponent(id)}`),
    refetchInterval: REFRESH_MS,
  });
  const route = query.data;
  // A link may name the trayecto by its code.
  const routeId = route?.id ?? id;

  const tracking = useRouteTracking(route?.id);
  const favorites = useFavoriteUnits();
  const units = useShownUnits(route?.units, tracking, favorites.ids);

  const isFavorite = identifiedRows(favorites.query.data?.favoriteRoutes).some(
    (favorite) => favorite.id === routeId,
  );
  const change = useAction();
  const toggleFavorite = () =>
    change.run(async () => {
      await changeFavorite('routes', routeId, isFavorite);
      void cache.invalidateQueries({ queryKey: passengerKeys.profile });
      await loadAgain(cache, passengerKeys.favorites);
    });

  return {
    query,
    route,
    tracking,
    units,
    favorites,
    isFavorite,
    favoriteChange: change,
    toggleFavorite,
    share: () => route && share(route),
    refresh() {
      void query.refetch();
      void favorites.query.refetch();
    },
  };
}

export type RoutePage = ReturnType<typeof useRouteDetail>;

async function share({ code, name, origin, destination }: RouteAnswer): Promise<void> {
  const way = `${origin || 'Origen'} → ${destination || 'Destino'}`;
  const message = `Kelto · ${code} ${name}\n${way}`;
  try {
    await shareText(
      { title: `Ruta ${code}`, message },
      'Recorrido copiado',
      'Pégalo donde quieras compartirlo.',
    );
  } catch {
    KeltoAlert.alert('No pudimos compartir', 'Inténtalo de nuevo.');
  }
}
