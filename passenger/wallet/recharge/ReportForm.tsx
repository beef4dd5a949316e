/*
 * Collects the reference, bank and phone of a transfer. It keeps no values itself: each keystroke
 * goes to the parent as a whole new report, and comes back as a prop. Sending only calls the
 * parent, since the checks on the values are made by the recharge's report action, whose errors
 * the sheet shows.
 */
import { type Ref, useEffect, useRef } from 'react';
import { Text, TextInput, type TextInputProps, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { texts } from '@/core/ui/texts';

import type { Report } from './useRecharge';

interface Props {
  report: Report;
  busy: boolean;
  onChange: (report: Report) => void;
  onSend: () => void;
}

/** For a transfer that was made but hasn't been found automatically. */
export function ReportForm({ report, busy, onChange, onSend }: Props) {
  const { styles } = useThemed(sheet);
  const reference = useRef<TextInput>(null);
  // Scrolls the form into view, since it opens below the edge of most phones.
  useEffect(() => reference.current?.focus(), []);
  // Ties an input to one key of the report and locks it during sending, so that what is on the
  // screen stays what was sent.
  const field = (name: keyof Report) => ({
    value: report[name],
    editable: !busy,
    // Copies the other values from the current report, because the parent replaces the whole
    // object. Typing "0102" as the bank leaves the reference as it was.
    onChangeText: (text: string) => onChange({ ...report, [name]: text }),
  });
  return (
    <View style={styles.form}>
      <Text style={styles.title}>Reportar pago</Text>
      <Text style={styles.text}>
        Si ya pagaste y el saldo aún no se acredita, envía la referencia para revisión.
      </Text>
      <Field
        {...field('reference')}
        ref={reference}
        placeholder="Referencia"
        keyboardType="number-pad"
      />
      <Field {...field('bank')} placeholder="Banco de origen" autoCapitalize="characters" />
      <Field
        {...field('senderPhone')}
        placeholder="Teléfono pagador (opcional)"
        keyboardType="phone-pad"
      />
      <Button
        icon="send"
        label={busy ? 'Enviando…' : 'Enviar'}
        waiting={busy}
        disabled={busy}
        onPress={onSend}
      />
    </View>
  );
}

/**
 * The placeholder doubles as the accessible name, since there is no visible label. The caller's
 * props are spread after the defaults and can override them, but the style comes last and can't be
 * replaced. The ref is an ordinary prop here and reaches the input through the same spread.
 */
function Field(props: TextInputProps & { ref?: Ref<TextInput> }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <TextInput
      accessibilityLabel={props.placeholder}
      maxFontSizeMultiplier={1.3}
      placeholderTextColor={colors.muted}
      {...props}
      style={styles.field}
    />
  );
}

const sheet = createThemedStyleSheet((c) => ({
  form: { gap: 10, padding: 14, borderRadius: radius.lg, backgroundColor: c.surfaceAlt },
  title: { ...texts.strong, color: c.text },
  text: { ...texts.note, lineHeight: 17, color: c.muted },
  field: {
    ...bordered(c),
    ...texts.strong,
    minHeight: 48,
    paddingHorizontal: 14,
    borderRadius: radius.md,
    color: c.text,
  },
}));
