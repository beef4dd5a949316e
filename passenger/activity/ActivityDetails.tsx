import { type Href, useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import type { IconName } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import type { ActivityEntry } from '@/domain/money';

import { activityAmount, isPendingTrip } from './entries';
import { fullDateLabel, number, paymentLabel, paymentStatusLabel } from './texts';

/** The details of an entry, and a button to what it is about, such as the trip. */
export function ActivityDetails({ entry }: { entry: ActivityEntry }) {
  const { styles } = useThemed(sheet);
  const router = useRouter();
  const action = actionOf(entry);
  const notice = noticeOf(entry);
  return (
    <View style={styles.panel}>
      <View style={styles.grid}>
        {detailsOf(entry).map(({ label, value }) => (
          <View key={label} style={styles.detail}>
            <Text style={styles.label}>{label}</Text>
            <Text numberOfLines={2} maxFontSizeMultiplier={1.4} style={styles.value}>
              {value}
            </Text>
          </View>
        ))}
      </View>
      {!!notice && <Text style={styles.notice}>{notice}</Text>}
      {action && (
        <Button
          kind="blue"
          icon={action.icon}
          label={action.label}
          onPress={() => router.push(action.href)}
        />
      )}
    </View>
  );
}

function detailsOf(entry: ActivityEntry): { label: string; value: string }[] {
  const { reference, paymentMethod, paymentStatus, unitCode, plate } = entry;
  const { distanceKm = 0, durationMinutes = 0, requestedSeats, rating } = entry;
  const details = {
    Fecha: fullDateLabel(entry.createdAt),
    Referencia: reference,
    Método: paymentMethod && paymentLabel(paymentMethod),
    Pago: paymentStatus && paymentStatusLabel(paymentStatus),
    Vehículo: [unitCode, plate].filter(Boolean).join(' · '),
    Distancia: distanceKm > 0 && `${number(distanceKm)} km`,
    'Duración estimada': durationMinutes > 0 && `${durationMinutes} min`,
    Puestos: requestedSeats && String(requestedSeats),
    'Calificación recibida': rating && `${rating}/5`,
  };
  return Object.entries(details).flatMap(([label, value]) => (value ? [{ label, value }] : []));
}

function noticeOf(entry: ActivityEntry): string {
  if (entry.kind === 'PAYMENT_REVIEW') {
    return 'Este pago o devolución requiere revisión. Te avisaremos cuando cambie de estado.';
  }
  return entry.kind === 'REFUND' && activityAmount(entry).credit
    ? 'Devolución registrada. Consulta tu saldo para verificar el importe disponible.'
    : '';
}

interface Action {
  icon: IconName;
  label: string;
  href: Href;
}

export function actionOf(entry: ActivityEntry): Action | null {
  const { kind, requestId, ticketId } = entry;
  // The type names one source, but the service may also send others.
  const source: string = entry.source;
  if (requestId && source !== 'SHARED') {
    const isToPay = isPendingTrip(entry) && entry.paymentMethod === 'PAGO_MOVIL';
    return {
      icon: 'car-sport-outline',
      label: isToPay ? 'Pagar viaje' : 'Ver viaje',
      href: {
        pathname: '/passenger/(tabs)/shared',
        // Send `pay` even if it is empty. Otherwise, the tab would keep the value from the last
        // time.
        params: { requestId, pay: isToPay ? '1' : '' },
      },
    };
  }
  if (ticketId) {
    return {
      icon: 'chatbubble-ellipses-outline',
      label: 'Abrir caso',
      href: { pathname: '/passenger/(tabs)/profile/support/[id]', params: { id: ticketId } },
    };
  }
  return kind === 'RECHARGE'
    ? { icon: 'wallet-outline', label: 'Ver saldo', href: '/passenger/(tabs)/profile/wallet' }
    : null;
}

const sheet = createThemedStyleSheet((c) => ({
  panel: {
    gap: 12,
    padding: 12,
    borderTopWidth: 1,
    borderTopColor: c.line,
  },
  grid: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 10 },
  detail: { width: '50%', paddingRight: 8 },
  label: { ...texts.note, color: c.muted },
  value: { ...texts.label, color: c.text },
  notice: {
    ...texts.note,
    lineHeight: 17,
    padding: 11,
    borderRadius: radius.md,
    color: c.text,
    backgroundColor: c.infoSoft,
  },
}));
