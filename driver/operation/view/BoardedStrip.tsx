import { type StyleProp, Text, View, type ViewStyle } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { ProfileAvatar } from '@/core/ui/ProfileAvatar';
import { texts } from '@/core/ui/texts';
import {
  activePassengers,
  boardedPassengers,
  featuredNotice,
  seatFigures,
} from '@/driver/journey/figures';
import { shortNameOf } from '@/driver/journey/passengers';
import { paymentLook } from '@/driver/journey/paymentLook';
import { paymentState } from '@/driver/journey/paymentTexts';
import type { OperationPassenger } from '@/driver/journey/readJourney';
import { useTones } from '@/driver/kit/useTones';

import { useActions, useOperation } from './operationContext';

export const IN_ONE_ROW = 4;
/** With more passengers than this, there is no room for the names beside the pictures. */
const SIDE_BY_SIDE = 2;

export function BoardedStrip() {
  const { styles } = useThemed(sheet);
  const passengers = useOperation(boardedPassengers);
  const { occupiedSeats, capacity } = useOperation(seatFigures);
  const hasNextStop = useOperation(({ journey }) => Boolean(journey?.nextStop));
  const hasNotice = useOperation((state) => featuredNotice(state) !== null);
  return (
    <View style={styles.strip}>
      <View style={styles.head}>
        <Text maxFontSizeMultiplier={1.2} style={styles.title}>
          Pasajeros a bordo
        </Text>
        <Text maxFontSizeMultiplier={1.2} style={styles.seats}>
          {occupiedSeats}/{capacity} puestos
        </Text>
      </View>
      <View style={styles.chips}>
        {passengers.map((passenger) => (
          <Chip
            key={passenger.id}
            passenger={passenger}
            style={[
              passengers.length > SIDE_BY_SIDE && styles.upright,
              passengers.length > IN_ONE_ROW && styles.third,
            ]}
          />
        ))}
      </View>
      {!hasNextStop && (
        <Text maxFontSizeMultiplier={1.2} style={styles.note}>
          {hasNotice
            ? 'Parada solicitada · revisa el aviso'
            : 'En recorrido · Sin paradas solicitadas'}
        </Text>
      )}
    </View>
  );
}

interface ChipProps {
  passenger: OperationPassenger;
  style: StyleProp<ViewStyle>;
}

function Chip({ passenger, style }: ChipProps) {
  const { styles } = useThemed(sheet);
  const tones = useTones();
  const { selectPassenger } = useActions();
  const { passengerName, passengerAvatarUrl, seats, riders, requestId } = passenger;
  const { word, icon, tone } = paymentLook(passenger);
  const name = passengerName || 'Pasajero';
  const shortName = shortNameOf(passenger, useOperation(activePassengers)) || 'Pasajero';
  return (
    <Press
      accessibilityLabel={`${name}, ${seats || 1} puestos, ${paymentState(passenger)}`}
      disabled={!requestId}
      onPress={() => selectPassenger(requestId)}
      style={[styles.chip, style]}
    >
      <View>
        <ProfileAvatar name={name} uri={passengerAvatarUrl} size={30} />
        <View style={styles.badge}>
          <Icon name={icon} size={15} color={tones[tone]} />
        </View>
      </View>
      <View style={styles.words}>
        {/* A long name is cut off, but never the number of people. */}
        <View style={styles.party}>
          <Text
            numberOfLines={1}
            maxFontSizeMultiplier={1.1}
            style={[styles.name, { flexShrink: 1 }]}
          >
            {shortName}
          </Text>
          {riders > 1 && (
            <Text maxFontSizeMultiplier={1.1} style={styles.name}>
              ×{riders}
            </Text>
          )}
        </View>
        <Text
          numberOfLines={1}
          maxFontSizeMultiplier={1.1}
          style={[styles.state, { color: tones[tone] }]}
        >
          {word}
        </Text>
      </View>
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  strip: { gap: 8 },
  head: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between', gap: 8 },
  title: { ...texts.strong, color: c.text },
  seats: { ...texts.label, color: c.muted },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  chip: {
    flexGrow: 1,
    flexBasis: 0,
    minWidth: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 50,
    padding: 6,
    borderRadius: 14,
    backgroundColor: c.surfaceAlt,
  },
  upright: { flexDirection: 'column', gap: 2 },
  third: { flexBasis: '29%' },
  badge: {
    position: 'absolute',
    right: -4,
    bottom: -4,
    borderRadius: 8,
    backgroundColor: c.surface,
  },
  words: { flexGrow: 1, flexShrink: 1, minWidth: 0, maxWidth: '100%' },
  party: { flexDirection: 'row', gap: 3 },
  name: { fontFamily: fonts.bold, fontSize: 13, color: c.text },
  state: { fontFamily: fonts.bold, fontSize: 11.5 },
  note: { ...texts.body, fontSize: 14, color: c.text },
}));
