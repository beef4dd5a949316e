import { useLayoutEffect, useRef, useState } from 'react';
import { Animated, Easing, PanResponder } from 'react-native';

import { haptics } from '@/device/haptics';

/** The part of the track's width that the knob and the space around it need. */
const TAKEN = 82;
const FAR_ENOUGH = 0.72;
const LEAST_MOVE = 3;

interface Options {
  disabled: boolean;
  onComplete: () => unknown;
}

/** A knob that is dragged to the end of its track. Its action runs only once at a time. */
export function useSlide({ disabled, onComplete }: Options) {
  const [offset] = useState(() => new Animated.Value(0));
  const [busy, setBusy] = useState(false);
  // The touch handlers are created only once, so they read the current values here.
  const now = useRef({ travel: 0, blocked: false, onComplete });
  useLayoutEffect(() => {
    now.current.blocked = disabled || busy;
    now.current.onComplete = onComplete;
  });

  const [{ panHandlers, otherWays }] = useState(() => {
    const springBack = () =>
      Animated.spring(offset, {
        toValue: 0,
        speed: 18,
        bounciness: 6,
        useNativeDriver: true,
      }).start();

    async function complete() {
      if (now.current.blocked) return;
      now.current.blocked = true;
      setBusy(true);
      Animated.timing(offset, {
        toValue: now.current.travel,
        duration: 150,
        easing: Easing.out(Easing.cubic),
        useNativeDriver: true,
      }).start();
      haptics.impact();
      try {
        await now.current.onComplete();
      } catch {
        // `onComplete` has already told the driver.
      } finally {
        setBusy(false);
        springBack();
      }
    }

    const { panHandlers } = PanResponder.create({
      onStartShouldSetPanResponder: () => !now.current.blocked,
      onMoveShouldSetPanResponder: (_event, { dx }) =>
        !now.current.blocked && Math.abs(dx) > LEAST_MOVE,
      // A scrolling page must not take over the touch.
      onPanResponderTerminationRequest: () => false,
      onPanResponderMove: (_event, { dx }) =>
        offset.setValue(Math.min(now.current.travel, Math.max(0, dx))),
      onPanResponderRelease(_event, { dx }) {
        const { travel } = now.current;
        if (travel > 0 && dx >= travel * FAR_ENOUGH) void complete();
        else springBack();
      },
      onPanResponderTerminate: springBack,
    });
    return { panHandlers, otherWays: withoutDragging(() => void complete()) };
  });

  return {
    busy,
    offset,
    panHandlers,
    /** For screen readers and keyboards. */
    otherWays,
    measure: (width: number) => void (now.current.travel = Math.max(0, width - TAKEN)),
  };
}

const withoutDragging = (complete: () => void) => ({
  accessibilityActions: [{ name: 'activate' }],
  onAccessibilityAction: complete,
  // In browsers, the click of a screen reader has no touch, and so a click count of 0.
  onClick({ nativeEvent }: { nativeEvent: { detail?: number } }) {
    if (nativeEvent.detail === 0) complete();
  },
  onKeyDown({ nativeEvent: { key } }: { nativeEvent: { key: string } }) {
    if (key === 'Enter' || key === ' ') complete();
  },
});
