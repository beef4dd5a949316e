import { useEffect, useRef, useState } from 'react';

import { type Coordinates, isOnEarth } from '@/domain/coordinates';

import { startGlide } from './glides';
import { LEAST_STEP_METERS, walkingDistance, walkingDuration } from './walkingMotion';

/**
 * The passenger's position to show. If `enabled`, it moves smoothly from one position to the next.
 */
export function useWalkingMarker(coordinate: Coordinates, enabled: boolean): Coordinates {
  const [shown, setShown] = useState(coordinate);
  const walk = useRef({ shown: coordinate, target: null as Coordinates | null, fixAt: 0 }).current;
  const stop = useRef(() => {});
  const { latitude, longitude } = coordinate;

  useEffect(() => {
    const fix = { latitude, longitude };
    if (!enabled) {
      walk.target = null;
      return;
    }
    if (!isOnEarth(fix)) return;
    if (walk.target && walkingDistance(walk.target, fix) < LEAST_STEP_METERS) return;

    const now = performance.now();
    const show = (position: Coordinates) => {
      walk.shown = position;
      setShown(position);
    };
    const durationMs = walk.target
      ? walkingDuration(now - walk.fixAt, walkingDistance(walk.shown, fix))
      : 0;
    stop.current();
    walk.target = fix;
    walk.fixAt = now;
    if (durationMs > 0) stop.current = startGlide(walk.shown, fix, durationMs, show);
    else show(fix);
  }, [enabled, latitude, longitude, walk]);

  useEffect(() => () => stop.current(), [enabled]);

  return enabled && walk.target ? shown : coordinate;
}
