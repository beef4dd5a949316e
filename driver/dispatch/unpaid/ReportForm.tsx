import { Text, TextInput, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { texts } from '@/core/ui/texts';
import type { RidePaymentIncident } from '@/domain/payments';
import { keltoPaymentShort } from '@/driver/journey/paymentTexts';

import type { useUnpaidReports } from './useUnpaidReports';

interface Props {
  trip: RidePaymentIncident;
  reports: ReturnType<typeof useUnpaidReports>;
  canAct: boolean;
}

export function ReportForm({ trip, reports, canAct }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { note, sending, setNote, select, send } = reports;
  return (
    <View style={styles.form}>
      <View>
        <Text style={styles.name}>{trip.passengerName}</Text>
        <Text style={styles.payment}>{keltoPaymentShort(trip)}</Text>
      </View>
      <Text style={styles.text}>
        El pago no está confirmado. El reporte no modifica el saldo ni el estado del viaje.
      </Text>
      <TextInput
        multiline
        accessibilityLabel="¿Qué ocurrió?"
        placeholder="¿Qué ocurrió? (opcional)"
        placeholderTextColor={colors.muted}
        maxLength={500}
        editable={!sending && canAct}
        value={note}
        onChangeText={setNote}
        style={styles.input}
      />
      <Button
        label={sending ? 'Enviando…' : 'Enviar reporte'}
        disabled={sending || !canAct}
        disabledOpacity={0.5}
        onPress={() => void send()}
      />
      <Button kind="quiet" label="Volver" disabled={sending} onPress={() => select(null)} />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  form: { gap: 12 },
  name: { ...texts.section, color: c.text },
  payment: { ...texts.label, color: c.text },
  text: { ...texts.body, lineHeight: 19, color: c.muted },
  input: {
    ...texts.body,
    fontSize: 15,
    minHeight: 96,
    padding: 14,
    borderWidth: 1,
    borderRadius: 14,
    borderColor: c.line,
    textAlignVertical: 'top',
    color: c.text,
    backgroundColor: c.surfaceAlt,
  },
}));
