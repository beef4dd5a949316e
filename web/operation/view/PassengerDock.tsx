import { ScrollView, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { ProfileAvatar } from '@/core/ui/ProfileAvatar';
import { texts } from '@/core/ui/texts';
import { activePassengers, seatFigures, seatSlots } from '@/driver/journey/figures';
import { shortNameOf } from '@/driver/journey/passengers';
import { paymentLook } from '@/driver/journey/paymentLook';
import { paymentState } from '@/driver/journey/paymentTexts';
import type { OperationPassenger } from '@/driver/journey/readJourney';
import { useTones } from '@/driver/kit/useTones';

import { canAct, topNotice } from '../figures';
import { instructionToStop } from '../instructions';
import { useActions, useDay } from './context';

/** The passengers who are aboard or still to be picked up, and whether they have paid. */
export function PassengerDock() {
  const { styles, colors } = useThemed(sheet);
  const passengers = useDay(activePassengers);
  const { occupiedSeats, reservedSeats } = useDay(seatFigures);
  const free = useDay((state) => seatSlots(state).filter((passenger) => !passenger).length);
  const isQuiet = useDay((state) => !state.journey?.nextStop && !topNotice(state));
  if (passengers.length === 0) return null;
  return (
    <View style={styles.dock}>
      <View style={styles.head}>
        <Text style={styles.title}>Pasajeros</Text>
        <Text style={styles.note}>
          {occupiedSeats} a bordo · {reservedSeats} reservados
        </Text>
      </View>
      <ScrollView style={styles.room} contentContainerStyle={styles.tiles}>
        {passengers.map((passenger) => (
          <Tile key={passenger.id} passenger={passenger} />
        ))}
        {Array.from({ length: free }, (_none, index) => (
          <View key={index} style={[styles.tile, styles.free]}>
            <Icon name="person-outline" size={20} color={colors.muted} />
            <Text style={styles.note}>Libre</Text>
          </View>
        ))}
      </ScrollView>
      {isQuiet && <Text style={styles.note}>En recorrido · Sin paradas solicitadas</Text>}
    </View>
  );
}

function Tile({ passenger }: { passenger: OperationPassenger }) {
  const { styles } = useThemed(sheet);
  const tones = useTones();
  const { selectPassenger, say } = useActions();
  // While an action is running, the driver can already ask for the details. They open afterwards.
  const mayOpen = useDay((state) => state.busy || canAct(state));
  const { passengerName, passengerAvatarUrl, seats, riders, requestId } = passenger;
  const { word, icon, tone } = paymentLook(passenger);
  const stage = stageOf(passenger);
  const instruction = useDay((state) => instructionToStop(state));
  // Two words stand below each other, so that four passengers fit in one row.
  const words = shortNameOf(passenger, useDay(activePassengers)).split(' ');
  const open = () => (mayOpen ? selectPassenger(requestId) : say(instruction));
  return (
    <Press
      accessibilityLabel={`${passengerName}, ${seats || 1} puestos, ${paymentState(passenger)}${stage && `, ${stage}`}`}
      onPress={open}
      style={styles.tile}
    >
      <View>
        <ProfileAvatar name={passengerName} uri={passengerAvatarUrl} size={32} />
        <View style={styles.badge}>
          <Icon name={icon} size={15} color={tones[tone]} />
        </View>
      </View>
      {/* A long name is cut off, but never the number of people. */}
      <View style={styles.party}>
        <Text numberOfLines={words.length} style={[styles.name, styles.names]}>
          {words.join('\n')}
        </Text>
        {riders > 1 && <Text style={styles.name}>×{riders}</Text>}
      </View>
      <Text style={[styles.state, { color: tones[tone] }]}>{word}</Text>
      {!!stage && <Text style={styles.state}>{stage}</Text>}
    </Press>
  );
}

/**
 * Says whether a passenger still has to be picked up, has reported getting off, or may have got off.
 * Until the driver confirms a reported drop-off, or five minutes have passed, the passenger can't
 * request another ride.
 */
function stageOf({ status, dropoffVerification }: OperationPassenger): string {
  if (status === 'ASSIGNED') return 'Por recoger';
  if (dropoffVerification?.reportedAt) return 'Avisó que bajó';
  return dropoffVerification?.suggestedAt ? '¿Ya bajó?' : '';
}

const sheet = createThemedStyleSheet((c) => ({
  dock: {
    flexShrink: 1,
    gap: 6,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderTopWidth: 1,
    borderTopColor: c.line,
    backgroundColor: c.surface,
  },
  head: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between', gap: 8 },
  title: { ...texts.strong, color: c.text },
  note: { ...texts.note, color: c.muted },
  room: { flexGrow: 0 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  tile: {
    alignItems: 'center',
    justifyContent: 'center',
    gap: 1,
    minWidth: 54,
    minHeight: 54,
    maxWidth: 96,
    paddingHorizontal: 6,
    paddingVertical: 4,
    borderRadius: 12,
    backgroundColor: c.surfaceAlt,
  },
  free: { borderWidth: 1, borderColor: c.line, backgroundColor: 'transparent' },
  badge: {
    position: 'absolute',
    right: -5,
    bottom: -4,
    borderRadius: 8,
    backgroundColor: c.surface,
  },
  party: { flexDirection: 'row', gap: 3, maxWidth: '100%' },
  name: { fontFamily: fonts.bold, fontSize: 12.5, color: c.text },
  names: { flexShrink: 1, textAlign: 'center' },
  state: { fontFamily: fonts.bold, fontSize: 11, color: c.text },
}));
