import { useCallback, useEffect, useMemo, useReducer, useRef } from 'react';
import type { GestureResponderEvent } from 'react-native';

import { DEFAULT_OPERATION_ZOOM, operationZoom } from '@/driver/maps/geometry';

import { manualMapGesture, type TouchPoint } from './gestures';

interface CameraState {
  /**
   * Whether the driver has taken control of the map. The app doesn't move it until they return to
   * the vehicle.
   */
  exploring: boolean;
  manualZoom: boolean;
  wide: boolean;
  automaticZoom: number;
  /** Grows each time the map returns to the vehicle. */
  recenters: number;
}

const BEGIN: CameraState = {
  exploring: false,
  manualZoom: false,
  wide: true,
  automaticZoom: DEFAULT_OPERATION_ZOOM,
  recenters: 0,
};

type Change = (last: CameraState) => Partial<CameraState>;

function changed(last: CameraState, change: Change): CameraState {
  const next = { ...last, ...change(last) };
  const keys = Object.keys(next) as (keyof CameraState)[];
  // Most positions change nothing here. Returning the same object avoids rendering again.
  return keys.every((key) => next[key] === last[key]) ? last : next;
}

const DOUBLE_TAP_MS = 320;
const DOUBLE_TAP_POINTS = 32;

type Places = Parameters<typeof operationZoom>;

/** Decides whether the map follows the vehicle, and how far it zooms in. */
export function useCamera(location: Places[1], pickups: Places[2], nextStop: Places[3]) {
  const [state, change] = useReducer(changed, BEGIN);
  const { exploring, manualZoom, wide, automaticZoom } = state;

  useEffect(() => {
    if (!location || manualZoom || exploring) return;
    change((last) => ({
      automaticZoom: operationZoom(last.automaticZoom, location, pickups, nextStop),
    }));
  }, [location, pickups, nextStop, manualZoom, exploring]);

  const touch = useRef<TouchPoint | null>(null);
  const tap = useRef<(TouchPoint & { timeMs: number }) | null>(null);
  const explore = useCallback(() => change(() => ({ exploring: true })), []);

  const hands = useMemo(() => {
    const takeInHand = () => {
      tap.current = null;
      explore();
    };
    const pointsOf = ({ nativeEvent }: GestureResponderEvent): TouchPoint[] =>
      (nativeEvent.touches ?? []).map(({ pageX, pageY }) => ({ x: pageX, y: pageY }));
    return {
      onTouchStart(event: GestureResponderEvent) {
        const touches = pointsOf(event);
        const [first] = touches;
        if (manualMapGesture(null, touches)) return takeInHand();
        if (!first) return;
        touch.current = first;
        const last = tap.current;
        const timeMs = performance.now();
        const isDouble =
          last !== null &&
          timeMs - last.timeMs < DOUBLE_TAP_MS &&
          Math.hypot(first.x - last.x, first.y - last.y) < DOUBLE_TAP_POINTS;
        if (isDouble) takeInHand();
        else tap.current = { ...first, timeMs };
      },
      onTouchMove(event: GestureResponderEvent) {
        if (manualMapGesture(touch.current, pointsOf(event))) takeInHand();
      },
      onTouchEnd() {
        touch.current = null;
      },
      onTouchCancel() {
        touch.current = null;
        tap.current = null;
      },
    };
  }, [explore]);

  const centerAgain = useCallback((next: Change) => {
    touch.current = null;
    tap.current = null;
    change((last) => ({ exploring: false, recenters: last.recenters + 1, ...next(last) }));
  }, []);
  const follow = useCallback(
    () => centerAgain(() => ({ manualZoom: false, wide: true })),
    [centerAgain],
  );
  const flipZoom = useCallback(
    () => centerAgain((last) => ({ manualZoom: true, wide: !last.wide })),
    [centerAgain],
  );

  const zoom = manualZoom ? (wide ? 13 : 15) : automaticZoom;
  return { ...state, zoom, hands, explore, follow, flipZoom };
}

export type Camera = ReturnType<typeof useCamera>;
