import { useQueryClient, type UseQueryResult } from '@tanstack/react-query';
import { useFocusEffect, useIsFocused, useLocalSearchParams, useNavigation } from 'expo-router';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';

import { read } from '@/core/api/read';
import { settled } from '@/core/api/settled';
import { tell } from '@/core/api/tell';
import { passengerKeys } from '@/core/data/keys';
import { loadAgain } from '@/core/data/loadAgain';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { createNewest } from '@/core/tools/newest';
import { identifiedRows, objectRows } from '@/core/tools/rows';
import { useAction } from '@/core/tools/useAction';
import { appState } from '@/device/app-state';
import { metersBetween } from '@/domain/coordinates';
import type { PublishedRoute, ServiceAlert, TrackedUnit } from '@/domain/corridors';
import { type RouteParam, textParam } from '@/passenger/kit/routeParams';
import { useFavoriteUnits } from '@/passenger/kit/useFavoriteUnits';
import { getLocationResult, type LocationResult } from '@/passenger/maps/deviceLocation';

import { withArrival, withPace } from './arrival';
import type { ShownUnit } from './shownUnits';
import {
  chosenRoute,
  listedUnits,
  pointKey,
  routeSearchUrl,
  trackingUrl,
  type UnitFilter,
} from './trackingRules';
import { useRouteTracking, useShownUnits } from './useRouteTracking';

interface TrackingAnswer {
  route?: PublishedRoute;
  units: TrackedUnit[];
  alerts: ServiceAlert[];
  updatedAt: string;
}

const [POLL_MS, POLL_ALONE_MS] = [30_000, 8000];
const NEAR_METERS = 700;

/**
 * The state of the tracking screen: the vehicles that match the passenger's filters, and the chosen
 * one.
 */
export function useTracking() {
  // Don't use the router's `setParams`: it changes whichever screen is in front by then.
  const screen = useNavigation<{ setParams(params: object): void }>();
  // The trayecto and the vehicle are kept in the address. So a link to a vehicle chooses it even if
  // its panel was closed before.
  const params = useLocalSearchParams<{ routeId?: RouteParam; unitId?: RouteParam }>();
  const [routeKey, selectedId] = [textParam(params.routeId), textParam(params.unitId)];
  const select = useCallback((unitId: string) => screen.setParams({ unitId }), [screen]);
  const chooseRoute = (routeId: string) => screen.setParams({ routeId, unitId: '' });
  const [search, setSearch] = useState('');
  const [filter, setFilter] = useState<UnitFilter>('all');
  const { location, locate } = useLocation();
  const point = location?.coords;
  /** Undefined while the passenger's position is being looked for. */
  const place = location === null ? undefined : (point ?? null);

  const routeSearch = useScreenQuery({
    queryKey: ['tracking-routes', ...pointKey(point)],
    queryFn: () => read<PublishedRoute[]>(routeSearchUrl(point)),
  });
  const routes = identifiedRows<PublishedRoute>(routeSearch.data);
  const chosen = chosenRoute(routes, routeKey);

  const channel = useRouteTracking(chosen?.id, !chosen);
  const answer = useScreenQuery({
    queryKey: [...passengerKeys.tracking, chosen?.id ?? 'all', ...pointKey(point)],
    queryFn: () => read<TrackingAnswer>(trackingUrl(chosen?.id, point)),
    staleTime: 5000,
    refetchInterval: channel.connected ? POLL_MS : POLL_ALONE_MS,
  });

  const favorites = useFavoriteUnits();
  const answered = useMemo(
    () => identifiedRows<ShownUnit>(answer.data?.units).map((unit) => withPace(unit, point)),
    [answer.data, point],
  );
  const units = useShownUnits(answered, channel, favorites.ids);
  const listed = useMemo(() => {
    const arriving = units.map((unit) => withArrival(unit, place));
    return listedUnits(arriving, filter, search);
  }, [units, place, filter, search]);
  const selected = units.find(({ id }) => id === selectedId);

  // Close the panel of a vehicle that has gone. An old answer may not know a vehicle that a
  // notification has just opened, so wait for a fresh one. While another screen is in front, no
  // answer counts as stale, so don't decide then.
  const isKnown = useIsFocused() && answer.data !== undefined && !answer.isStale;
  const isGone = selectedId !== '' && !selected && isKnown;
  useEffect(() => {
    if (isGone) select('');
  }, [isGone, select]);

  const alerts = useProximityAlerts();
  const hasAlert = alerts.unitIds.includes(selectedId);

  return {
    routes,
    routeKey,
    chosen,
    location,
    place,
    locate,
    search,
    setSearch,
    filter,
    setFilter,
    channel,
    answer,
    favorites,
    units,
    listed,
    selected,
    select,
    chooseRoute,
    alerts,
    hasAlert,
    notices: objectRows<ServiceAlert>(answer.data?.alerts)
      .filter(({ target }) => target === 'ROUTE' || target === 'UNIT')
      .slice(0, 2),
    isFiltered: search !== '' || filter !== 'all' || routeKey !== '',
    toggleAlert: () => selected && point && alerts.toggle(selected.id, hasAlert, point),
    reset() {
      setSearch('');
      setFilter('all');
      chooseRoute('');
      if (!answer.data) void answer.refetch();
    },
    /** Pulling the page down reloads the trayectos, the favourites and the vehicles. */
    all: {
      isRefetching: answer.isRefetching,
      refetch: ((options) => {
        void routeSearch.refetch();
        void favorites.query.refetch();
        return answer.refetch(options);
      }) as UseQueryResult['refetch'],
    },
  };
}

export type TrackingPage = ReturnType<typeof useTracking>;

/** Within this distance, the vehicles needn't be loaded again. */
const SAME_METERS = 150;

const isSamePlace = (last: LocationResult | null, { coords }: LocationResult) =>
  Boolean(last?.coords && coords && metersBetween(last.coords, coords) <= SAME_METERS);

/**
 * Finds the passenger's position when they ask for it, and whenever the screen or the app comes
 * back to the front, since the screen may stay open for days.
 */
function useLocation() {
  const [location, setLocation] = useState<LocationResult | null>(null);
  const [searches] = useState(createNewest);
  const locate = useCallback(() => {
    const isNewest = searches.start();
    return getLocationResult().then((result) => {
      if (isNewest()) setLocation(result);
      return result;
    });
  }, [searches]);
  const look = useCallback(
    async (isWanted: boolean) => {
      // Answering the permission dialog makes the app active again, too. Such a look joins the
      // search that is under way.
      const isNewest = isWanted ? searches.start() : searches.join();
      const result = await getLocationResult({ isWanted });
      if (isNewest()) setLocation((last) => (isSamePlace(last, result) ? last : result));
    },
    [searches],
  );
  const wasAsked = useRef(false);
  useFocusEffect(
    useCallback(() => {
      // After a second refusal, Android never asks for the permission again.
      void look(!wasAsked.current);
      wasAsked.current = true;
      return appState.subscribe((activity) => {
        if (activity === 'active') void look(false);
      });
    }, [look]),
  );
  return { location, locate };
}

const ALERTS = '/client/proximity-alerts';
const readAlerts = () => read<{ unitId: string }[]>(ALERTS);

/** The vehicles for which the passenger has set a proximity alert. */
function useProximityAlerts() {
  const cache = useQueryClient();
  const { data } = useScreenQuery({
    queryKey: passengerKeys.proximityAlerts,
    queryFn: readAlerts,
    staleTime: 10_000,
  });
  const { busy, error, run } = useAction();
  const toggle = (
    unitId: string,
    isSet: boolean,
    { latitude: lat, longitude: lng }: { latitude: number; longitude: number },
  ) =>
    run(async () => {
      const action = isSet
        ? tell(`${ALERTS}/${encodeURIComponent(unitId)}`, {}, { method: 'DELETE' })
        : tell(ALERTS, { unitId, lat, lng, radiusMeters: NEAR_METERS });
      await settled(action, async () => {
        const isThere = (await readAlerts()).some((alert) => alert.unitId === unitId);
        return isThere === isSet ? undefined : true;
      });
      if (!isSet) void cache.invalidateQueries({ queryKey: passengerKeys.notifications });
      await loadAgain(cache, passengerKeys.proximityAlerts);
    });
  return {
    unitIds: objectRows<{ unitId: string }>(data).map(({ unitId }) => unitId),
    busy,
    error,
    toggle,
  };
}
