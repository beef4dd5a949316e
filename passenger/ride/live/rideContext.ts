import { createContext, useContext } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';

import type { LiveRide } from './liveRide';
import type { LiveRideState } from './state';

export const LiveRideContext = createContext<LiveRide | null>(null);

function useLiveRide(): LiveRide {
  const live = useContext(LiveRideContext);
  if (!live) throw new Error('No ride is followed above this piece.');
  return live;
}

/**
 * Selects what a component shows of the ride. The component renders again only when that changes.
 */
export const useRide = <Value>(select: (state: LiveRideState) => Value): Value =>
  useStore(useLiveRide().store, useShallow(select));

export const useRideActions = () => useLiveRide().actions;
