/*
 * Draws a tab's icon in a box of fixed size and hands MOTION to useFocusMotion, whose result
 * styles the box as the tab gains or loses focus.
 */
import { Animated, type ColorValue, Easing, StyleSheet } from 'react-native';

import { Icon, type IconName } from '@/core/ui/Icon';

import { type FocusMotion, useFocusMotion } from './focusMotion';

interface Props {
  name: IconName;
  color: ColorValue;
  size: number;
  focused: boolean;
}

const MOTION: FocusMotion = {
  rest: { scale: 1, lift: 0 },
  focus: { scale: 1.08, lift: -1 },
  // Both run at once and in both directions. The spring is damped lightly enough to overshoot its
  // target a little before it settles, while the lift slows down and stops after 170 ms.
  animate: (scale, lift, focused) =>
    Animated.parallel([
      Animated.spring(scale, {
        toValue: focused ? 1.12 : 1,
        damping: 15,
        stiffness: 260,
        mass: 0.55,
        useNativeDriver: true,
      }),
      Animated.timing(lift, {
        toValue: focused ? -2 : 0,
        duration: 170,
        easing: Easing.out(Easing.quad),
        useNativeDriver: true,
      }),
    ]),
};

export function AnimatedTabIcon({ name, color, size, focused }: Props) {
  return (
    <Animated.View style={[styles.box, useFocusMotion(focused, MOTION)]}>
      <Icon name={name} size={size} color={color} />
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  box: {
    width: 36,
    height: 30,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
