import { useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { texts } from '@/core/ui/texts';
import { humanPlaceLabel } from '@/domain/placeLabels';
import type { PassengerReservation } from '@/domain/reservations';
import { instantOf, venezuelaTime } from '@/domain/venezuelaTime';
import { passengerPlatformAlert } from '@/passenger/kit/passengerPlatformAlert';
import { StatusChip } from '@/passenger/kit/StatusChip';
import { TextLink } from '@/passenger/kit/TextLink';

import {
  activationText,
  attendanceText,
  factsText,
  paymentText,
  seriesText,
  statusOf,
} from './cardTexts';
import { priceText } from './records';
import type { ScheduledRides } from './useScheduledRides';

interface Props {
  ride: PassengerReservation;
  rides: ScheduledRides;
}

const BACK = { text: 'Volver', style: 'cancel' } as const;
const LIVE = ['SEARCHING', 'MATCHED', 'PICKED_UP'];

export function ReservationCard({
  ride,
  rides,
  isOpen,
  onToggle,
}: Props & { isOpen: boolean; onToggle: () => void }) {
  const { styles } = useThemed(sheet);
  const router = useRouter();
  const { busy } = rides;
  const isAccepted = ride.status === 'ACCEPTED';

  function activate() {
    const goOn = () => void rides.activate(ride);
    if (ride.paymentMethod !== 'KELTO_BALANCE') return goOn();
    return passengerPlatformAlert(
      'Activar con saldo KELTO',
      ride.freeRide
        ? 'Kelto paga este viaje: es tu viaje gratis. No usaremos tu saldo.'
        : `Se reservarán ${priceText(ride.fare.totalUsd)} de tu saldo para este viaje.`,
      [BACK, { text: 'Activar', onPress: goOn }],
    );
  }

  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <Text style={styles.time}>{venezuelaTime(ride.scheduledAt)}</Text>
        <StatusChip {...statusOf(ride)} />
      </View>
      <Line text={seriesText(ride)} />
      <Line
        text={
          ride.fallbackOpenedAt ? 'Reemplazo autorizado · consulta el estado de aceptación.' : ''
        }
      />
      <End label={humanPlaceLabel(ride.originLabel, 'Recogida')} isStart />
      <End label={humanPlaceLabel(ride.destinationLabel, 'Destino')} />
      <Text style={styles.facts}>{factsText(ride)}</Text>
      <Line text={ride.walk} />
      {isAccepted && <Line text={activationText(ride)} />}
      {isAccepted && <Line text={attendanceText(ride)} />}
      <Line text={paymentText(ride)} />
      {isAccepted && ride.canConfirm && !ride.passengerConfirmedAt && (
        <Button
          kind="quiet"
          icon="checkmark-circle-outline"
          label="Confirmar mi asistencia"
          disabled={busy}
          onPress={() => rides.confirm(ride)}
        />
      )}
      {ride.canActivate && (
        <Button icon="flash-outline" label="Activar viaje" disabled={busy} onPress={activate} />
      )}
      {LIVE.includes(ride.status) && (
        <Button
          icon="navigate-outline"
          label="Ver viaje activo"
          disabled={busy}
          onPress={() => router.navigate('/passenger/(tabs)/routes')}
        />
      )}
      <TextLink
        kind="button"
        icon={isOpen ? 'chevron-up' : 'chevron-down'}
        label={isOpen ? 'Ocultar opciones' : 'Más opciones'}
        onPress={onToggle}
      />
      {isOpen && <Options ride={ride} rides={rides} />}
    </Card>
  );
}

function Options({ ride, rides }: Props) {
  const { styles } = useThemed(sheet);
  const { wizard, busy, now } = rides;
  const { seriesId } = ride;
  const isWaiting = ride.status === 'PENDING' || ride.status === 'ACCEPTED';
  const cancelOne = () =>
    passengerPlatformAlert('Cancelar reserva', '¿Deseas cancelar este viaje programado?', [
      BACK,
      { text: 'Cancelar reserva', style: 'destructive', onPress: () => rides.cancel(ride) },
    ]);
  const cancelSeries = (id: string) =>
    passengerPlatformAlert(
      'Cancelar serie',
      'Se cancelarán todas las reservas futuras pendientes o aceptadas de esta serie. Los viajes activos no se cancelan.',
      [
        BACK,
        { text: 'Cancelar serie', style: 'destructive', onPress: () => rides.cancelSeries(id) },
      ],
    );
  return (
    <View style={styles.options}>
      {ride.route && wizard.rules?.enabled && (
        <Button
          kind="quiet"
          icon="repeat"
          label="Volver a programar este recorrido"
          disabled={busy}
          onPress={() => wizard.reuse(ride)}
        />
      )}
      {seriesId && isWaiting && instantOf(ride.scheduledAt) > now && (
        <Button
          kind="quiet"
          icon="albums-outline"
          label="Cancelar reservas futuras de la serie"
          disabled={busy}
          onPress={() => cancelSeries(seriesId)}
        />
      )}
      {isWaiting && (
        <Button
          kind="quiet"
          icon="close-circle-outline"
          label="Cancelar reserva"
          disabled={busy}
          onPress={cancelOne}
        />
      )}
    </View>
  );
}

function Line({ text }: { text: string }) {
  const { styles } = useThemed(sheet);
  return text ? <Text style={styles.line}>{text}</Text> : null;
}

function End({ label, isStart = false }: { label: string; isStart?: boolean }) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.end}>
      <View style={[styles.dot, isStart && styles.start]} />
      <Text numberOfLines={2} style={styles.place}>
        {label}
      </Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: { gap: 7, padding: 13 },
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 8,
  },
  time: { ...texts.section, fontSize: 15, color: c.text },
  line: { ...texts.note, lineHeight: 17, color: c.muted },
  facts: { ...texts.label, color: c.text },
  end: { flexDirection: 'row', alignItems: 'center', gap: 9 },
  dot: { width: 9, height: 9, borderRadius: 5, backgroundColor: c.green },
  start: { backgroundColor: c.blue },
  place: { ...texts.strong, flex: 1, color: c.text },
  options: { gap: 8 },
}));
