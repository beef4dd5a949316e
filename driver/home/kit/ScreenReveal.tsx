/*
 * Wraps content in a view that fades in and rises by 4 points when `useEntrance` runs.
 */
import type { ReactNode } from 'react';
import { Animated, type StyleProp, type ViewStyle } from 'react-native';

import { useEntrance } from '@/driver/kit/useEntrance';

interface Props {
  children: ReactNode;
  /** Milliseconds to wait, up to `LONGEST_DELAY_MS`. */
  delay?: number;
  style?: StyleProp<ViewStyle>;
}

/**
 * Longer delays are cut to this: 200 becomes 30, while 10 stays 10.
 */
const LONGEST_DELAY_MS = 30;

/** Lets a section of the home fade in. */
export function ScreenReveal({ children, delay = 0, style }: Props) {
  const shown = useEntrance(220, { delayMs: Math.min(delay, LONGEST_DELAY_MS) });
  // Starts at 0.82 rather than 0, so the content can be read from the first frame.
  const opacity = shown.interpolate({ inputRange: [0, 1], outputRange: [0.82, 1] });
  const translateY = shown.interpolate({ inputRange: [0, 1], outputRange: [4, 0] });
  return (
    <Animated.View style={[style, { opacity, transform: [{ translateY }] }]}>
      {children}
    </Animated.View>
  );
}
