import { Animated, Easing } from 'react-native';

/**
 * Moves a marker evenly to its new place, without rendering a component again. Returns a function
 * that stops it.
 */
export function slide(x: Animated.Value, left: number, durationMs: number): () => void {
  Animated.timing(x, {
    toValue: left,
    duration: durationMs,
    easing: Easing.linear,
    useNativeDriver: true,
  }).start();
  return () => x.stopAnimation();
}
