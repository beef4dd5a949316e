import { useQueryClient, type UseQueryResult } from '@tanstack/react-query';
import { useFocusEffect, useIsFocused, useLocalSearchParams, useNavigation } from 'expo-router';
import { useCallback, useEffect, useMemo, useState } from 'react';

import { read } from '@/core/api/read';
import { settled } from '@/core/api/settled';
import { tell } from '@/core/api/tell';
import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { createNewest } from '@/core/tools/newest';
import { identifiedRows, objectRows } from '@/core/tools/rows';
import { useAction } from '@/core/tools/useAction';
import { within } from '@/core/tools/within';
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

/** Everything that moves, as the passenger has filtered it, and the one vehicle that they chose. */
export function useTracking() {
  // The router's own `setParams` would write into whatever screen is on top by then.
  const screen = useNavigation<{ setParams(params: object): void }>();
  // Route and vehicle stand in the address: a link to a vehicle chooses it, also when it was closed before.
  const params = useLocalSearchParams<{ routeId?: RouteParam; unitId?: RouteParam }>();
  const [routeKey, selectedId] = [textParam(params.routeId), textParam(params.unitId)];
  const select = useCallback((unitId: string) => screen.setParams({ unitId }), [screen]);
  const chooseRoute = (routeId: string) => screen.setParams({ routeId, unitId: '' });
  const [search, setSearch] = useState('');
  const [filter, setFilter] = useState<UnitFilter>('all');
  const { location, locate } = useLocation();
  const point = location?.coords;
  /** Undefined while the passenger is looked for. */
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

  // A vehicle that has gone takes its panel along. An old answer doesn't know one that a notice has just led to,
  // and while another screen is in front, no answer counts as old.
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
    /** Pulling the page down reads all that it shows anew. */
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

/** For a few steps the vehicles needn't be asked for anew. */
const SAME_METERS = 150;

const isSamePlace = (last: LocationResult | null, { coords }: LocationResult) =>
  Boolean(last?.coords && coords && metersBetween(last.coords, coords) <= SAME_METERS);

/** Finds the passenger at a press, and whenever the screen comes back to the front: it stays open for days. */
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
      // The answer to the question for the permission brings the app back, too: that look joins the search.
      const isNewest = isWanted ? searches.start() : searches.join();
      const result = await getLocationResult({ isWanted });
      if (isNewest()) setLocation((last) => (isSamePlace(last, result) ? last : result));
    },
    [searches],
  );
  useFocusEffect(
    useCallback(() => {
      void look(true);
      return appState.subscribe((activity) => {
        if (activity === 'active') void look(false);
      });
    }, [look]),
  );
  return { location, locate };
}

const ALERTS = '/client/proximity-alerts';
/** The button waits at most this long for the new list: until it is there, a tap would repeat the last change. */
const LOOK_MS = 4000;
const readAlerts = () => read<{ unitId: string }[]>(ALERTS);

/** The vehicles whose coming the passenger wants to hear of. */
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
      const deed = isSet
        ? tell(`${ALERTS}/${encodeURIComponent(unitId)}`, {}, { method: 'DELETE' })
        : tell(ALERTS, { unitId, lat, lng, radiusMeters: NEAR_METERS });
      await settled(deed, async () => {
        const isThere = (await readAlerts()).some((alert) => alert.unitId === unitId);
        return isThere === isSet ? undefined : true;
      });
      if (!isSet) void cache.invalidateQueries({ queryKey: passengerKeys.notifications });
      const refreshed = cache.invalidateQueries({ queryKey: passengerKeys.proximityAlerts });
      await within(LOOK_MS, refreshed).catch(() => undefined);
    });
  return {
    unitIds: objectRows<{ unitId: string }>(data).map(({ unitId }) => unitId),
    busy,
    error,
    toggle,
  };
}
