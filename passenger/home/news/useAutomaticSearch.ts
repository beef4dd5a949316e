import { skipToken, useQuery, useQueryClient } from '@tanstack/react-query';
import { useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

import { serviceNow } from '@/core/api/serviceTime';
import { passengerKeys } from '@/core/data/keys';
import { messageOf } from '@/core/tools/useAction';
import { useClearOnReconnect } from '@/core/tools/useClearOnReconnect';
import { type AutomaticSearchState, automaticSearchParams } from '@/domain/automaticSearch';

import type { Home } from '../useHome';
import { hasFoundDemoUnit } from './demoSearch';
import { endInterest, type NextAlert } from './useNextAlert';

const KEPT_MS = 1_800_000;

/** Continues the search that the automatic request's screen has handed over. */
export function useAutomaticSearch(home: Home, userId: string, { query, interest }: NextAlert) {
  const router = useRouter();
  const cache = useQueryClient();
  const [store] = useState(() =>
    createStore(() => ({ message: '', endedAt: 0, isCancelling: false })),
  );
  const { message, endedAt, isCancelling } = useStore(store);
  const hasRide = home.ride !== undefined;
  const { data: search } = useQuery<AutomaticSearchState | null>({
    queryKey: [...passengerKeys.automaticSearch, userId],
    queryFn: skipToken,
    staleTime: Infinity,
    gcTime: KEPT_MS,
  });
  const active = search && !hasRide && search.expiresAt > home.now ? search : null;
  const own =
    interest?.routeId === search?.routeId && interest?.targetZoneId === search?.targetZoneId
      ? interest
      : null;
  // The service's alert for the search is cached before the search itself. So if a successful
  // answer doesn't include that alert, the service has ended it.
  const isLost =
    active !== null && !active.demoRunId && query.isSuccess && !query.isFetching && !own;

  // The passenger may have chosen the other direction for the search. Show the vehicles that they
  // are waiting for.
  const { shown, choose } = home;
  const [followed, setFollowed] = useState<AutomaticSearchState | null>(null);
  if (active && active !== followed) {
    setFollowed(active);
    const { routeId, targetZoneId, demoRunId } = active;
    const isOtherWay = routeId === shown.route?.id && targetZoneId !== shown.targetZoneId;
    if (isOtherWay && !demoRunId) choose({ direction: { routeId, targetZoneId } });
  }

  useClearOnReconnect(message, () => store.setState({ message: '' }));
  useEffect(() => {
    if (!search) return undefined;
    const { expiresAt } = search;
    const key = [...passengerKeys.automaticSearch, userId];
    function end(text: string) {
      cache.setQueryData(key, null);
      // No timer runs while the phone sleeps, so the search may have run out long ago.
      store.setState({ message: text, endedAt: Math.min(serviceNow(), expiresAt) });
    }
    if (hasRide) return end('');
    if (isLost) return end('El aviso ya no está activo. Puedes iniciar otra búsqueda.');
    store.setState({ message: '' });
    const timer = setTimeout(
      () => end('La búsqueda terminó. Puedes solicitar otro KELTO.'),
      Math.max(0, expiresAt - serviceNow()),
    );
    return () => clearTimeout(timer);
  }, [search, hasRide, isLost, cache, store, userId]);
  // Once there is a ride, wherever it was requested, the last message is outdated.
  useEffect(() => {
    if (hasRide) store.setState({ message: '' });
  }, [hasRide, store]);

  return {
    active,
    isFound: active?.demoRunId
      ? hasFoundDemoUnit(home, active)
      : own !== null && (own?.notified || Boolean(own?.unitId)),
    // If the home is opened much later, the passenger wants to know what is coming, not how an old
    // search ended.
    message: search || home.now - endedAt < KEPT_MS ? message : '',
    isCancelling,

    async cancel() {
      if (!active || store.getState().isCancelling) return;
      store.setState({ isCancelling: true, message: '' });
      try {
        if (own && !active.demoRunId) {
          const key = [...passengerKeys.nextInterest, userId];
          await cache.cancelQueries({ queryKey: key });
          await endInterest();
          cache.setQueryData(key, null);
        }
        cache.setQueryData([...passengerKeys.automaticSearch, userId], null);
        store.setState({ message: '' });
      } catch (failure) {
        store.setState({ message: messageOf(failure, 'No se pudo cancelar la búsqueda.') });
      } finally {
        store.setState({ isCancelling: false });
      }
    },

    review() {
      if (!active || isCancelling) return;
      const params = automaticSearchParams(active);
      router.navigate({ pathname: '/passenger/automatic-request', params });
    },
  };
}
