import { useIsFocused } from 'expo-router';
import { useEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';

import { onServiceTimeMoved, serviceNow } from '@/core/api/serviceTime';
import { useAuth } from '@/core/session/AuthProvider';
import { identifiedRows } from '@/core/tools/rows';
import { applyFavoriteUnits } from '@/passenger/kit/useFavoriteUnits';
import { isVisibleTrackingUnit, nextToHide } from '@/passenger/maps/trackingSignal';

import { mergeTrackedUnits, newerOnTop, type ShownUnit } from './shownUnits';
import { createTrackingChannel, type TrackingChannel, type TrackingState } from './trackingChannel';

export type TrackingConnectionState = 'LIVE' | 'CONNECTING' | 'RECONNECTING' | 'FALLBACK';

export function connectionStateOf(
  state: Pick<TrackingState, 'connected' | 'ready' | 'hasConnected'>,
): TrackingConnectionState {
  if (state.connected) return state.ready ? 'LIVE' : 'CONNECTING';
  return state.hasConnected ? 'RECONNECTING' : 'FALLBACK';
}

/**
 * Follows the vehicles of one trayecto, or of all, while this screen is in front. A moving vehicle
 * doesn't render the screen again: a component that shows a single one follows it with
 * `useLatestUnit`.
 */
export function useRouteTracking(routeId?: string, all = false) {
  const [channel] = useState(createTrackingChannel);
  const isOnTop = useIsFocused();

  useEffect(() => {
    if (!routeId && !all) return channel.forget();
    return isOnTop ? channel.follow(routeId ? { routeId } : 'all') : undefined;
  }, [channel, routeId, all, isOnTop]);

  const state = useStore(
    channel.store,
    useShallow(({ connected, ready, hasConnected, error, listed }) => ({
      connected,
      ready,
      hasConnected,
      error,
      units: listed,
    })),
  );
  return { ...state, connectionState: connectionStateOf(state), channel };
}

type RouteTracking = ReturnType<typeof useRouteTracking>;

/** The vehicle, updated with the channel's latest report. */
export function useLatestUnit(channel: TrackingChannel, unit: ShownUnit): ShownUnit {
  const live = useStore(channel.store, ({ units }) => units.get(unit.id));
  return useMemo(
    () => (live ? { ...newerOnTop(unit, live), isFavorite: unit.isFavorite } : unit),
    [unit, live],
  );
}

/** Joins the polled vehicles with the channel's, and marks the passenger's favourites. */
export function useShownUnits(
  polled: unknown,
  { connected, ready, units }: Pick<RouteTracking, 'connected' | 'ready' | 'units'>,
  favorites: ReadonlySet<string>,
): ShownUnit[] {
  const isWhole = connected && ready;
  const userId = useAuth().user?.id;
  const merged = useMemo(() => {
    const all = mergeTrackedUnits(identifiedRows<ShownUnit>(polled), units, isWhole);
    // The channel sends the same vehicles to everybody, but a driver can't ride in their own.
    const others = all.filter(({ driverId }) => !driverId || driverId !== userId);
    return applyFavoriteUnits(others, favorites);
  }, [polled, units, isWhole, favorites, userId]);
  return useStillVisible(merged);
}

/**
 * Hides vehicles whose last position is too old. Without the channel and without answers, nothing
 * else would.
 */
function useStillVisible(units: ShownUnit[]): ShownUnit[] {
  const [now, setNow] = useState(serviceNow);
  const visible = useMemo(
    () => units.filter((unit) => isVisibleTrackingUnit(unit, now)),
    [units, now],
  );
  useEffect(() => onServiceTimeMoved(() => setNow(serviceNow())), []);
  const next = nextToHide(visible);
  useEffect(() => {
    if (next === null) return undefined;
    const timer = setTimeout(() => setNow(serviceNow()), Math.max(0, next - serviceNow()));
    return () => clearTimeout(timer);
    // `now` restarts the timer if it ran too early: the service's time may have been put back a
    // little.
  }, [next, now]);
  return visible;
}
