import { useEffect, useState } from 'react';
import { Animated, Easing } from 'react-native';

import { useReduceMotionAnswer } from '@/core/ui/useReduceMotion';

/**
 * An animated value that goes from 0 to 1 when a component appears. For users who want reduced
 * motion, it is 1 at once.
 */
export function useEntrance(
  durationMs: number,
  { delayMs = 0, curve = Easing.cubic } = {},
): Animated.Value {
  const reduceMotion = useReduceMotionAnswer();
  const [shown] = useState(() => new Animated.Value(reduceMotion ? 1 : 0));
  useEffect(() => {
    if (reduceMotion) {
      shown.setValue(1);
      return undefined;
    }
    const run = Animated.timing(shown, {
      toValue: 1,
      duration: durationMs,
      delay: delayMs,
      easing: Easing.out(curve),
      isInteraction: false,
      useNativeDriver: true,
    });
    run.start();
    return () => run.stop();
  }, [shown, durationMs, delayMs, curve, reduceMotion]);
  return shown;
}
