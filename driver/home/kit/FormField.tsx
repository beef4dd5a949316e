/*
 * Draws a text input with a label above and an optional note below, and exports it wrapped by
 * `inForm`. The bare component stays private, so screens use the wrapped one. The label and the
 * note also serve assistive technology, as the name and the hint of the input.
 */
import type { Ref } from 'react';
import { Text, TextInput, type TextInputProps, View } from 'react-native';

import { inForm } from '@/core/forms/inForm';
import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { texts } from '@/core/ui/texts';

/**
 * `style` is left out because the field sets its own after the spread props. The remaining input
 * props reach the `TextInput` unchanged.
 */
interface Props extends Omit<TextInputProps, 'style'> {
  ref?: Ref<TextInput>;
  /**
   * Also the placeholder, unless the caller passes another one: the caller's props are spread
   * after these defaults.
   */
  label: string;
  /** Under the field. */
  note?: string;
}

function Field({ label, note, ...input }: Props) {
  const { styles, colors } = useThemed(sheet);
  // Only an explicit `false` counts. With `editable` left undefined the input can be edited, and
  // must not look frozen.
  const isFrozen = input.editable === false;
  return (
    <View style={styles.field}>
      <Text style={styles.label}>{label}</Text>
      <TextInput
        accessibilityLabel={label}
        accessibilityHint={note}
        placeholder={label}
        placeholderTextColor={colors.muted}
        {...input}
        style={[styles.input, input.multiline && styles.multiline, isFrozen && styles.frozen]}
      />
      {!!note && <Text style={styles.note}>{note}</Text>}
    </View>
  );
}

/** A text field of a form with its label above it. Read-only fields look different. */
export const FormField = inForm(Field);

const sheet = createThemedStyleSheet((c) => ({
  field: { gap: 5 },
  label: { ...texts.label, color: c.text },
  input: {
    minHeight: 50,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: c.line,
    ...texts.body,
    fontSize: 15,
    color: c.text,
    backgroundColor: c.surfaceAlt,
  },
  multiline: { minHeight: 82, textAlignVertical: 'top' },
  frozen: { color: c.muted, backgroundColor: '#EDF2F4' },
  note: { ...texts.note, color: c.muted },
}));
