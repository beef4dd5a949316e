import {
  type ReactNode,
  type Ref,
  useId,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
} from 'react';
import {
  Pressable,
  type PressableProps,
  type StyleProp,
  StyleSheet,
  Text,
  type View,
  type ViewStyle,
} from 'react-native';

import { keyboard } from '@/device/keyboard';

export interface PressProps extends Omit<PressableProps, 'style' | 'children'> {
  ref?: Ref<View>;
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
  /** Set these three only where the look differs from the usual one. */
  pressedOpacity?: number;
  pressedScale?: number;
  disabledOpacity?: number;
}

/**
 * Marks a chosen button: screen readers in browsers know it only as "pressed", phones only as
 * "selected".
 */
function chosenButton(props: PressableProps) {
  const { role = props.accessibilityRole ?? 'button', 'aria-selected': isChosen } = props;
  if (role !== 'button' || isChosen === undefined) return undefined;
  return {
    'aria-selected': undefined,
    'aria-pressed': isChosen,
    accessibilityState: { selected: isChosen === true },
  };
}

/**
 * A pressable (a button by default) with the app's look while pressed and while disabled. An
 * accessibility label hides the text inside from screen readers, so pass the important part of it
 * as `accessibilityValue`.
 */
export function Press({
  style,
  pressedOpacity = 0.78,
  pressedScale = 0.985,
  disabledOpacity = 0.55,
  ref,
  children,
  ...pressable
}: PressProps) {
  // Phones read the value after the name. Browsers allow a value only on sliders, so there it
  // becomes the button's description.
  const value = pressable.accessibilityValue?.text;
  const valueId = useId();
  const own = useRef<View>(null);
  useImperativeHandle(ref, () => own.current!);
  const isOff = pressable.disabled === true;
  useLayoutEffect(() => {
    if (isOff) keyboard.keepFocus(own.current);
  }, [isOff]);
  return (
    <Pressable
      ref={own}
      accessibilityRole="button"
      aria-describedby={value ? valueId : undefined}
      {...pressable}
      {...chosenButton(pressable)}
      style={({ pressed }) => [
        style,
        pressed && { opacity: pressedOpacity, transform: [{ scale: pressedScale }] },
        pressable.disabled && { opacity: disabledOpacity },
      ]}
    >
      {children}
      {!!value && (
        <Text id={valueId} style={styles.onlyRead}>
          {value}
        </Text>
      )}
    </Pressable>
  );
}

const styles = StyleSheet.create({ onlyRead: { display: 'none' } });
