import { type ReactNode, type Ref, useState } from 'react';
import {
  type StyleProp,
  Text,
  TextInput,
  type TextInputProps,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon, type IconName } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';

import { FieldError } from './FieldError';

interface Props extends Omit<TextInputProps, 'style'> {
  ref?: Ref<TextInput>;
  label: string;
  icon: IconName;
  error?: string;
  /** Stands inside the field, after the input. */
  rightAction?: ReactNode;
  containerStyle?: StyleProp<ViewStyle>;
  inputStyle?: StyleProp<TextStyle>;
}

export function AuthField({
  ref,
  label,
  icon,
  error,
  rightAction,
  containerStyle,
  inputStyle,
  onFocus,
  onBlur,
  ...input
}: Props) {
  const { styles, colors } = useThemed(sheet);
  const [focused, setFocused] = useState(false);
  return (
    <View style={[styles.block, containerStyle]}>
      <Text style={styles.label}>{label}</Text>
      <View style={[styles.field, focused && styles.focused, !!error && styles.wrong]}>
        <View style={styles.icon}>
          <Icon name={icon} size={19} color={focused ? colors.tealDark : colors.blueText} />
        </View>
        <TextInput
          placeholderTextColor="#7890A8"
          {...input}
          ref={ref}
          accessibilityLabel={label}
          accessibilityHint={error}
          maxFontSizeMultiplier={1.5}
          selectionColor={colors.teal}
          cursorColor={colors.tealDark}
          underlineColorAndroid="transparent"
          onFocus={(event) => {
            setFocused(true);
            onFocus?.(event);
          }}
          onBlur={(event) => {
            setFocused(false);
            onBlur?.(event);
          }}
          style={[styles.input, inputStyle]}
        />
        {rightAction}
      </View>
      <FieldError text={error} />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  block: { gap: 6 },
  label: { ...texts.note, color: c.text },
  field: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 56,
    paddingHorizontal: 13,
    borderRadius: radius.md,
  },
  focused: { borderWidth: 1.5, borderColor: c.teal, backgroundColor: c.surfaceAlt },
  wrong: { borderColor: c.danger },
  icon: { width: 22, height: 22, alignItems: 'center', justifyContent: 'center' },
  input: {
    flex: 1,
    minWidth: 0,
    minHeight: 52,
    paddingVertical: 0,
    // The border shows the focus; a browser would draw a second one.
    outlineStyle: 'solid',
    outlineWidth: 0,
    fontFamily: fonts.regular,
    fontSize: 15,
    letterSpacing: 0,
    color: c.text,
  },
}));
