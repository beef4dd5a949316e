import { ScrollView, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { CloseButton } from '@/core/ui/CloseButton';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { activePassengers, seatFigures } from '@/driver/journey/figures';
import { initials, paid } from '@/driver/journey/passengers';
import { paymentState } from '@/driver/journey/paymentTexts';
import type { OperationPassenger } from '@/driver/journey/readJourney';
import { useTones } from '@/driver/kit/useTones';

import { useActions, useOperation } from './operationContext';

/** Lists the passengers with their seats, and lets the driver mark the unit as full. */
export function CapacityPopover({ top, bottom }: { top: number; bottom: number }) {
  const { styles, colors } = useThemed(sheet);
  const tones = useTones();
  const { toggleCapacity, toggleManualFull } = useActions();
  const seats = useOperation(seatFigures);
  const passengers = useOperation(activePassengers);
  const isDisabled = useOperation(({ busy, journey }) => busy || !journey);
  const { manualFull } = seats;
  return (
    <View pointerEvents="box-none" style={[styles.place, { top, bottom }]}>
      <View style={styles.card}>
        <View style={styles.head}>
          <View style={styles.words}>
            <Text style={styles.kicker}>CAPACIDAD</Text>
            <Text style={styles.title}>{seats.capacity} puestos</Text>
          </View>
          <CloseButton onPress={toggleCapacity} />
        </View>
        <View style={styles.figures}>
          <Figure color={colors.navy} text={`${seats.occupiedSeats} a bordo`} />
          <Figure color={colors.lime} text={`${seats.reservedSeats} reservados`} />
          <Figure
            color={manualFull ? colors.warning : colors.green}
            text={`${manualFull ? seats.physicalSeatsFree : seats.freeSeats} libres`}
          />
        </View>
        <ScrollView style={styles.list}>
          {passengers.map((passenger) => (
            <PassengerRow key={passenger.id} passenger={passenger} />
          ))}
        </ScrollView>
        <Press
          disabled={isDisabled}
          onPress={() => {
            toggleCapacity();
            void toggleManualFull();
          }}
          style={styles.action}
        >
          <Icon
            name={manualFull ? 'people' : 'ban'}
            size={20}
            color={manualFull ? tones.good : tones.bad}
          />
          <Text style={[styles.actionText, { color: manualFull ? tones.good : tones.bad }]}>
            {manualFull ? 'Volver a recibir pasajeros' : 'Marcar unidad llena'}
          </Text>
        </Press>
      </View>
    </View>
  );
}

function Figure({ color, text }: { color: string; text: string }) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.figure}>
      <View style={[styles.dot, { backgroundColor: color }]} />
      <Text style={styles.figureText}>{text}</Text>
    </View>
  );
}

function PassengerRow({ passenger }: { passenger: OperationPassenger }) {
  const { styles, colors } = useThemed(sheet);
  const tones = useTones();
  const { selectPassenger } = useActions();
  const { passengerName, seats, status, requestId } = passenger;
  const isPaid = paid(passenger);
  return (
    <Press onPress={() => selectPassenger(requestId)} style={styles.row}>
      <View style={styles.tile}>
        <Text maxFontSizeMultiplier={1} style={styles.initials}>
          {initials(passengerName)}
        </Text>
      </View>
      <View style={styles.words}>
        <Text numberOfLines={1} style={styles.name}>
          {passengerName || 'Pasajero'} · {seats || 1}
        </Text>
        <Text numberOfLines={1} style={[styles.state, isPaid && { color: tones.good }]}>
          {status === 'BOARDED' ? 'A bordo' : 'Reservado'} ·{' '}
          {isPaid ? 'Pagado' : paymentState(passenger)}
        </Text>
      </View>
      <Icon name="chevron-forward" size={20} color={colors.muted} />
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  place: { position: 'absolute', left: 12, right: 12 },
  card: {
    ...bordered(c),
    maxHeight: '100%',
    gap: 10,
    padding: 14,
    // As round as the button below it, whose corner would stick out otherwise.
    borderRadius: 16,
  },
  head: { flexDirection: 'row', alignItems: 'center' },
  words: { flex: 1, minWidth: 0, gap: 1 },
  kicker: { ...texts.eyebrow, color: c.muted },
  title: { ...texts.title, color: c.text },
  figures: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
  figure: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { width: 10, height: 10, borderRadius: 5, borderWidth: 1, borderColor: c.line },
  figureText: { ...texts.label, color: c.text },
  list: { flexGrow: 0, flexShrink: 1 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 56 },
  tile: {
    width: 40,
    height: 40,
    borderRadius: 13,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.softBlue,
  },
  initials: { fontFamily: fonts.black, fontSize: 14, color: c.text },
  name: { ...texts.strong, fontSize: 15, color: c.text },
  state: { ...texts.body, color: c.muted },
  action: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    minHeight: 52,
    borderRadius: 14,
    backgroundColor: c.surfaceAlt,
  },
  actionText: { ...texts.strong, fontSize: 15 },
}));
