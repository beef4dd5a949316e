import { useIsFocused } from 'expo-router';
import { useEffect } from 'react';
import { useStore } from 'zustand';

import type { LiveRide } from './live/liveRide';
import { isLiveRideRequest } from './stage';
import { useActiveRide } from './useActiveRide';

export type SharedRide = 'KNOWN' | 'COMING' | 'UNKNOWN';

/**
 * Whether this screen is up to date with the service's active ride ("KNOWN"), is about to show it
 * ("COMING"), or couldn't ask for it yet ("UNKNOWN").
 */
export function useSharedRide(live: LiveRide): SharedRide {
  const isFocused = useIsFocused();
  const { data, errorUpdateCount, isPaused, refetch } = useActiveRide();
  const shownId = useStore(live.store, ({ ride }) => ride?.id);
  const over = useStore(live.store, (state) => state.over);
  const isNew = data && isLiveRideRequest(data) && data.id !== shownId && !over.has(data.id);

  useEffect(() => {
    if (isNew) live.adoptRide(data);
  }, [live, data, isNew]);
  useEffect(() => {
    if (isFocused) void refetch({ cancelRefetch: false });
  }, [isFocused, refetch]);
  if (shownId) return 'KNOWN';
  if (isNew) return 'COMING';
  // Without a connection, the query doesn't fail but waits.
  const isUnanswered = data === undefined && (errorUpdateCount > 0 || isPaused);
  return isUnanswered ? 'UNKNOWN' : 'KNOWN';
}
