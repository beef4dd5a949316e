import { useEffect, useState } from 'react';
import { Animated, Easing } from 'react-native';

/** An animated value that goes to 1 while something is active, and back to 0. */
export function useFollow(isActive: boolean, durationMs = 80): Animated.Value {
  const [value] = useState(() => new Animated.Value(Number(isActive)));
  useEffect(() => {
    const run = Animated.timing(value, {
      toValue: Number(isActive),
      duration: durationMs,
      easing: Easing.out(Easing.quad),
      useNativeDriver: true,
    });
    run.start();
    return () => run.stop();
  }, [value, isActive, durationMs]);
  return value;
}
