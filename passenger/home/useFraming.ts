import { useEffect } from 'react';

import { accessRegion, wayRegion } from './state/framing';
import type { HomeState } from './state/homeState';
import type { useHomeCamera } from './useHomeCamera';

type Camera = Pick<ReturnType<typeof useHomeCamera>, 'frameAccess' | 'frameWay'>;

/** Moves the map by itself, once the data for it has arrived. */
export function useFraming(home: HomeState, isLocating: boolean, camera: Camera): void {
  const { frameAccess, frameWay } = camera;
  const { choices, demo, isActive, location, shown, units } = home;

  useEffect(() => {
    if (choices.isMapExpanded) frameAccess(() => accessRegion(home));
  }, [home, choices.isMapExpanded, frameAccess]);

  // If the passenger can't be found, show at least where the vehicles drive.
  const isLost = location.status !== 'ready' && !isLocating;
  const isFree = isActive && !choices.quick && units.length > 0;
  const way = demo ? `${demo.session.runId}:${shown.demoDirection?.direction}` : shown.route?.id;
  useEffect(() => {
    if (isLost && isFree && way) frameWay(way, () => wayRegion(home));
  }, [home, way, isLost, isFree, frameWay]);
}
