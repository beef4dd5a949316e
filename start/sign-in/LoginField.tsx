/*
 * Draws a bordered row with an icon, a text input and an optional action at its end. It keeps no
 * state: the caller passes the palette and says whether the field is focused. Props that the row
 * doesn't use itself go on to the input, but those written after the spread, such as
 * autoCapitalize and submitBehavior, win over the caller's.
 */
import type { ReactNode, Ref } from 'react';
import { StyleSheet, TextInput, type TextInputProps, View, type ViewProps } from 'react-native';

import { inForm } from '@/core/forms/inForm';
import { fonts } from '@/core/theme/driverTheme';
import { Icon, type IconName } from '@/core/ui/Icon';

import type { Palette } from './palettes';

interface Props extends Omit<TextInputProps, 'onLayout'> {
  ref?: Ref<TextInput>;
  label: string;
  icon: IconName;
  palette: Palette;
  isFocused: boolean;
  rightAction?: ReactNode;
  /**
   * Reports the whole row, border included, instead of the text input inside it.
   */
  onLayout: ViewProps['onLayout'];
}

/** A field of the driver's sign-in form, with its label inside. */
function LoginField({
  label,
  icon,
  palette: p,
  isFocused,
  rightAction,
  onLayout,
  ...input
}: Props) {
  // The border is 1 wide in both cases, so focus changes its colour and moves nothing.
  const borderColor = isFocused ? p.accent : p.line;
  return (
    <View onLayout={onLayout} style={[styles.field, { backgroundColor: p.surface, borderColor }]}>
      <Icon name={icon} size={20} color={p.accent} />
      <TextInput
        {...input}
        accessibilityLabel={label}
        placeholder={label}
        placeholderTextColor={p.muted}
        autoCapitalize="none"
        autoCorrect={false}
        submitBehavior="submit"
        style={[styles.input, { color: p.text }]}
      />
      {rightAction}
    </View>
  );
}

export const LoginFormField = inForm(LoginField);

const styles = StyleSheet.create({
  field: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    height: 54,
    paddingLeft: 15,
    borderWidth: 1,
    borderRadius: 16,
  },
  input: {
    flex: 1,
    minWidth: 0,
    height: '100%',
    paddingRight: 15,
    outlineStyle: 'solid',
    outlineWidth: 0,
    fontFamily: fonts.medium,
    fontSize: 16,
  },
});
