/*
 * Draws two overlapping chevrons that drift to the right and brighten in a loop while `moving` is
 * true and reduced motion is off. One animated value, running from 0 to 1, drives both the shift
 * and the opacity, so the two can't get out of step.
 */
import { useEffect, useState } from 'react';
import { Animated, Easing, StyleSheet } from 'react-native';

import { Icon } from '@/core/ui/Icon';
import { useReduceMotion } from '@/core/ui/useReduceMotion';

/** Two arrows that show in which direction to move the knob. */
export function SlideHint({ moving }: { moving: boolean }) {
  const reduceMotion = useReduceMotion();
  const [phase] = useState(() => new Animated.Value(0));
  useEffect(() => {
    if (!moving || reduceMotion) return undefined;
    const run = Animated.timing(phase, {
      toValue: 1,
      duration: 1150,
      easing: Easing.inOut(Easing.cubic),
      isInteraction: false,
      useNativeDriver: true,
    });
    const loop = Animated.loop(Animated.sequence([run, Animated.delay(220)]));
    loop.start();
    return () => {
      loop.stop();
      // Stopping leaves the value wherever it was, so this puts the arrows back at shift 0 and
      // opacity 0.35.
      phase.setValue(0);
    };
  }, [phase, moving, reduceMotion]);

  const translateX = phase.interpolate({ inputRange: [0, 1], outputRange: [0, 6] });
  // Brightest at 0.45 of the run, then fading: a phase of 0.225 gives 0.675, and the end gives
  // 0.45.
  const opacity = phase.interpolate({ inputRange: [0, 0.45, 1], outputRange: [0.35, 1, 0.45] });
  return (
    <Animated.View style={[styles.hint, { opacity, transform: [{ translateX }] }]}>
      <Icon name="chevron-forward" size={17} color="rgba(255,255,255,.58)" />
      <Icon name="chevron-forward" size={17} color="rgba(255,255,255,.88)" style={styles.second} />
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  hint: { flexDirection: 'row' },
  second: { marginLeft: -9 },
});
