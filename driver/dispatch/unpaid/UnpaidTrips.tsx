import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import type { RidePaymentIncident } from '@/domain/payments';
import { isManualKeltoPayment } from '@/domain/tripPayment';
import { keltoPaymentAmount, keltoPaymentLabel } from '@/driver/journey/paymentTexts';
import { dateText } from '@/driver/kit/formats';

import type { UnpaidReport, useUnpaidReports } from './useUnpaidReports';

interface Props {
  reports: ReturnType<typeof useUnpaidReports>;
  canAct: boolean;
  onOpenReport: (report: UnpaidReport) => void;
}

export function UnpaidTrips({ reports, canAct, onOpenReport }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { trips, loading, sending, error, load, select } = reports;
  return (
    <View style={styles.list}>
      {loading && <Spinner color={colors.blueText} style={styles.loader} />}
      {!loading &&
        trips.map((trip) => (
          <Card key={trip.id} style={styles.trip}>
            <Trip trip={trip} />
            {isManualKeltoPayment(trip.paymentMethod) && (
              <Button
                label="Confirmar que recibí el pago"
                disabled={!canAct}
                disabledOpacity={0.5}
                onPress={() => select(trip.id, 'confirm')}
              />
            )}
            {trip.report ? (
              <Button
                kind="quiet"
                label="Reporte registrado · Ver soporte"
                onPress={() => trip.report && onOpenReport(trip.report)}
              />
            ) : (
              <Button
                kind={isManualKeltoPayment(trip.paymentMethod) ? 'quiet' : undefined}
                label="Reportar pago pendiente"
                disabled={!canAct}
                disabledOpacity={0.5}
                onPress={() => select(trip.id)}
              />
            )}
          </Card>
        ))}
      {!loading && trips.length === 0 && !error && (
        <Text style={styles.nothing}>No hay viajes finalizados con pagos pendientes.</Text>
      )}
      <Button
        kind="quiet"
        label="Actualizar"
        disabled={loading || sending}
        disabledOpacity={0.5}
        onPress={load}
      />
    </View>
  );
}

function Trip({ trip }: { trip: RidePaymentIncident }) {
  const { styles } = useThemed(sheet);
  const { passengerName, completedAt, paymentMethod, orderStatus } = trip;
  const time = completedAt ? dateText(completedAt) : '';
  return (
    <View accessible style={styles.line}>
      <View style={styles.words}>
        <Text style={styles.name}>{passengerName}</Text>
        <Text style={styles.note}>
          {time} · {keltoPaymentLabel(paymentMethod)}
        </Text>
        <Text style={styles.note}>
          {orderStatus === 'REVIEW' ? 'Pago en revisión' : 'Pago por confirmar'}
        </Text>
      </View>
      <Text style={styles.amount}>{keltoPaymentAmount(trip)}</Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  list: { gap: 10 },
  loader: { padding: 30 },
  trip: { gap: 10, padding: 14 },
  line: { flexDirection: 'row', gap: 10 },
  words: { flex: 1, minWidth: 0, gap: 2 },
  name: { ...texts.strong, color: c.text },
  note: { ...texts.note, color: c.muted },
  amount: { ...texts.strong, color: c.text },
  nothing: { ...texts.body, padding: 14, textAlign: 'center', color: c.muted },
}));
