import { useEffect, useState } from 'react';
import { Animated, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { useReduceMotion } from '@/core/ui/useReduceMotion';

const BEAT_MS = 760;

/** The dot next to the unit's state. It pulses while passengers can reach the unit. */
export function LivePulse({ active }: { active: boolean }) {
  const { styles } = useThemed(sheet);
  const reduceMotion = useReduceMotion();
  const [scale] = useState(() => new Animated.Value(1));

  useEffect(() => {
    if (!active || reduceMotion) return undefined;
    const beat = (toValue: number) =>
      Animated.timing(scale, { toValue, duration: BEAT_MS, useNativeDriver: true });
    const loop = Animated.loop(Animated.sequence([beat(1.45), beat(1)]));
    loop.start();
    return () => {
      loop.stop();
      scale.setValue(1);
    };
  }, [scale, active, reduceMotion]);

  const opacity = scale.interpolate({ inputRange: [1, 1.45], outputRange: [0.26, 0] });
  return (
    <View style={styles.box}>
      {active && <Animated.View style={[styles.halo, { opacity, transform: [{ scale }] }]} />}
      <View style={[styles.dot, active && styles.live]} />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  box: { width: 10, height: 10, alignItems: 'center', justifyContent: 'center' },
  halo: { position: 'absolute', width: 10, height: 10, borderRadius: 5, backgroundColor: c.green },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: '#95A6B7' },
  live: { backgroundColor: c.green },
}));
