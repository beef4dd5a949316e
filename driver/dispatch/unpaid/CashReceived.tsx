import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { texts } from '@/core/ui/texts';
import type { RidePaymentIncident } from '@/domain/payments';
import { keltoPaymentAmount, keltoPaymentLabel } from '@/driver/journey/paymentTexts';

import type { useUnpaidReports } from './useUnpaidReports';

interface Props {
  trip: RidePaymentIncident;
  reports: ReturnType<typeof useUnpaidReports>;
  canAct: boolean;
}

/**
 * Asks inside the dialog whether the driver has received the cash. A second dialog would cover the
 * first.
 */
export function CashReceived({ trip, reports, canAct }: Props) {
  const { styles } = useThemed(sheet);
  const { sending, select, confirm } = reports;
  return (
    <View style={styles.question}>
      <Text accessibilityRole="header" style={styles.name}>
        {trip.passengerName}
      </Text>
      <Text style={styles.text}>
        Confirma únicamente si recibiste {keltoPaymentAmount(trip)} en{' '}
        {keltoPaymentLabel(trip.paymentMethod)}.
      </Text>
      <Button
        label="Sí, recibí el pago"
        loading={sending}
        disabled={!canAct}
        disabledOpacity={0.5}
        onPress={() => void confirm()}
      />
      <Button kind="quiet" label="Volver" disabled={sending} onPress={() => select(null)} />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  question: { gap: 12 },
  name: { ...texts.section, color: c.text },
  text: { ...texts.body, lineHeight: 19, color: c.text },
}));
