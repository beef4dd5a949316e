import { type ReactNode, useEffect, useState } from 'react';
import { Animated, Easing, type StyleProp, type ViewStyle } from 'react-native';

import { useKept } from '@/core/tools/useKept';
import { motion } from '@/device/motion';

interface Props {
  children: ReactNode;
  /** Milliseconds; what comes later still comes soon. */
  delay?: number;
  style?: StyleProp<ViewStyle>;
}

const LONGEST_DELAY_MS = 30;
const isReduced = () => motion.isReduced();

/** How a section of the home comes up. */
export function ScreenReveal({ children, delay = 0, style }: Props) {
  const [shown] = useState(() => new Animated.Value(0));
  const reduceMotion = useKept(isReduced);

  useEffect(() => {
    if (reduceMotion) {
      shown.setValue(1);
      return undefined;
    }
    const run = Animated.timing(shown, {
      toValue: 1,
      duration: 220,
      delay: Math.min(delay, LONGEST_DELAY_MS),
      easing: Easing.out(Easing.cubic),
      isInteraction: false,
      useNativeDriver: true,
    });
    run.start();
    return () => run.stop();
  }, [shown, delay, reduceMotion]);

  const opacity = shown.interpolate({ inputRange: [0, 1], outputRange: [0.82, 1] });
  const translateY = shown.interpolate({ inputRange: [0, 1], outputRange: [4, 0] });
  return (
    <Animated.View style={[style, { opacity, transform: [{ translateY }] }]}>
      {children}
    </Animated.View>
  );
}
