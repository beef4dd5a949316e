import { useEffect } from 'react';

import { isDemoUnit } from './state/fleet';
import { accessRegion, demoRegion } from './state/framing';
import type { HomeState } from './state/homeState';
import type { useHomeCamera } from './useHomeCamera';

type Camera = Pick<ReturnType<typeof useHomeCamera>, 'frameAccess' | 'frameRun'>;

/** What the map shows by itself, once its data are there. */
export function useFraming(home: HomeState, isLocating: boolean, camera: Camera): void {
  const { frameAccess, frameRun } = camera;
  const { choices, demo, isActive, location, shown, units } = home;

  useEffect(() => {
    if (choices.isMapExpanded) frameAccess(() => accessRegion(home));
  }, [home, choices.isMapExpanded, frameAccess]);

  // Whoever can't be found sees at least where the trial run is.
  const isLost = location.status !== 'ready' && !isLocating;
  const isFree = isActive && !choices.quick && units.some(isDemoUnit);
  const run = demo && `${demo.session.runId}:${shown.demoDirection?.direction}`;
  useEffect(() => {
    if (!run) frameRun('', () => null);
    else if (isLost && isFree) frameRun(run, () => demoRegion(home));
  }, [home, run, isLost, isFree, frameRun]);
}
