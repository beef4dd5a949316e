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
  /** Only where the look differs from the usual one. */
  pressedOpacity?: number;
  pressedScale?: number;
  disabledOpacity?: number;
}

/** Browsers tell of a chosen button only as a pressed one, which phones don't know. */
function chosenButton(props: PressableProps) {
  const { role = props.accessibilityRole ?? 'button', 'aria-selected': isChosen } = props;
  if (role !== 'button' || isChosen === undefined) return undefined;
  return {
    'aria-selected': undefined,
    'aria-pressed': isChosen,
    accessibilityState: { selected: isChosen === true },
  };
}

/** A pressable (a button by default) with the app's look while pressed and while disabled. */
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
      {...chosenButton(pressable)}
      style={({ pressed }) => [
        style,
        pressed && { opacity: pressedOpacity, transform: [{ scale: pressedScale }] },
        pressable.disabled && { opacity: disabledOpacity },
      ]}
    />
  );
}
