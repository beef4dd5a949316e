/*
 * Connects the tour, which knows nothing of React, to the app. Effects pass the path, the user and
 * changes of the window size into it; its store and actions come out through one context value.
 * When a step needs another tab, the tour asks the router to open it, and the new path returns
 * through the first effect.
 */
import { usePathname, useRouter } from 'expo-router';
import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { useWindowDimensions } from 'react-native';
import { useStore } from 'zustand';

import { TAB_PATHS, tabFromPath } from './steps';
import { createTour, type TourState } from './tour';

type Tour = ReturnType<typeof createTour>;
export type SpotlightContext = TourState & { active: boolean } & Tour['actions'];

const Spotlight = createContext<SpotlightContext | null>(null);

export function useKeltoSpotlight(): SpotlightContext {
  const value = useContext(Spotlight);
  if (!value) throw new Error('useKeltoSpotlight requiere KeltoSpotlightProvider');
  return value;
}

interface Props {
  userId: string;
  children: ReactNode;
}

export function KeltoSpotlightProvider({ userId, children }: Props) {
  const path = usePathname();
  const router = useRouter();
  const { width, height } = useWindowDimensions();
  // Created once, because the tour itself holds the timers, the registered views and the current
  // step.
  const [tour] = useState(() => createTour((tab) => router.navigate(TAB_PATHS[tab])));
  const state = useStore(tour.store);

  useEffect(() => tour.moveTo({ path, tab: tabFromPath(path), userId }), [tour, path, userId]);
  useEffect(() => tour.actions.refresh(), [tour, width, height]);
  useEffect(() => () => tour.close(), [tour]);

  // Consumers render again when the tour's state changes, but not just because the path did.
  const value = useMemo(
    () => ({ ...state, active: state.step !== null, ...tour.actions }),
    [state, tour],
  );
  return <Spotlight.Provider value={value}>{children}</Spotlight.Provider>;
}
