import type { ReactNode, Ref } from 'react';
import {
  Pressable,
  type PressableProps,
  type StyleProp,
  type View,
  type ViewStyle,
} from 'react-native';

export interface PressProps extends Omit<PressableProps, 'style' | 'children'> {
  ref?: Ref<View>;
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
  /** Opacity and size while pressed, and opacity while disabled, where one has its own. */
  pressedOpacity?: number;
  pressedScale?: number;
  disabledOpacity?: number;
}

/** Whatever can be pressed: a button unless it says otherwise, and it shows the press. */
export function Press({
  style,
  pressedOpacity = 0.78,
  pressedScale = 0.985,
  disabledOpacity = 0.55,
  ...pressable
}: PressProps) {
  return (
    <Pressable
      accessibilityRole="button"
      {...pressable}
      style={({ pressed }) => [
        style,
        pressed && { opacity: pressedOpacity, transform: [{ scale: pressedScale }] },
        pressable.disabled && { opacity: disabledOpacity },
      ]}
    />
  );
}
