import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { seatFigures, seatSlots } from '@/driver/journey/figures';
import { initials, paid } from '@/driver/journey/passengers';
import type { OperationPassenger } from '@/driver/journey/readJourney';
import { useTones } from '@/driver/kit/useTones';

import { useActions, useOperation } from './operationContext';

/** Shows who has which seat and how many are free. Opens the list of passengers. */
export function CapacityButton({ isNarrow = false }) {
  const { styles, colors } = useThemed(sheet);
  const tones = useTones();
  const { toggleCapacity } = useActions();
  const { capacity, freeSeats, takenSeats, manualFull } = useOperation(seatFigures);
  const most = isNarrow ? 4 : 6;
  const slots = useOperation(seatSlots).slice(0, most);
  const isOpen = useOperation((state) => state.capacityIsOpen);
  const free = manualFull ? 'Cerrado' : `${freeSeats} libres`;
  const taken = takenSeats > 0 ? `${takenSeats} ocupados/reservados` : 'sin pasajeros';
  return (
    <Press
      accessibilityLabel={`Cupos: ${free}, ${taken}`}
      aria-expanded={isOpen}
      onPress={toggleCapacity}
      style={[styles.capacity, manualFull && styles.closed]}
    >
      <View style={styles.slots}>
        {slots.map((passenger, index) => (
          // Seats have no ids, only their position.
          // oxlint-disable-next-line react/no-array-index-key
          <Seat key={index} passenger={passenger} isClosed={manualFull} />
        ))}
        {capacity > most && (
          <Text maxFontSizeMultiplier={1.1} style={styles.more}>
            +{capacity - most}
          </Text>
        )}
      </View>
      <View style={styles.capacityWords}>
        <View style={styles.words}>
          <Text
            numberOfLines={1}
            maxFontSizeMultiplier={1.1}
            style={[styles.free, manualFull && { color: tones.attention }]}
          >
            {free}
          </Text>
          <Text numberOfLines={1} maxFontSizeMultiplier={1.1} style={styles.taken}>
            {taken}
          </Text>
        </View>
        <Icon name="chevron-down" size={18} color={colors.text} />
      </View>
    </Press>
  );
}

function Seat({
  passenger,
  isClosed,
}: {
  passenger: OperationPassenger | null;
  isClosed: boolean;
}) {
  const { styles, colors } = useThemed(sheet);
  const tones = useTones();
  if (!passenger) {
    return (
      <View style={[styles.seat, isClosed && styles.seatClosed]}>
        <Icon name="person-outline" size={13} color={isClosed ? tones.attention : tones.good} />
      </View>
    );
  }
  const isAboard = passenger.status === 'BOARDED';
  return (
    <View style={[styles.seat, isAboard ? styles.seatOccupied : styles.seatReserved]}>
      <Text
        maxFontSizeMultiplier={1}
        style={[styles.initials, isAboard ? styles.onNavy : styles.onLime]}
      >
        {initials(passenger.passengerName)}
      </Text>
      <View
        style={[styles.paidDot, { backgroundColor: paid(passenger) ? '#16875E' : colors.warning }]}
      />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  capacity: {
    ...bordered(c),
    flexShrink: 1,
    gap: 3,
    paddingHorizontal: 10,
    paddingVertical: 6,
    borderRadius: 16,
  },
  closed: { borderColor: '#F59E0B', backgroundColor: c.warningSoft },
  slots: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  more: { fontFamily: fonts.black, fontSize: 12, color: c.text },
  // On a narrow phone, the seats of a van shrink to make room for the number of further seats.
  seat: {
    flexShrink: 1,
    width: 25,
    height: 25,
    borderRadius: 9,
    borderWidth: 1,
    borderColor: c.line,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.surfaceAlt,
  },
  seatOccupied: { backgroundColor: '#0B3C7C', borderColor: '#0B3C7C', __keltoFixedColors: true },
  seatReserved: { backgroundColor: '#B6F000', borderColor: '#B6F000', __keltoFixedColors: true },
  seatClosed: { borderColor: '#F59E0B', backgroundColor: c.warningSoft },
  initials: { fontFamily: fonts.black, fontSize: 10 },
  onNavy: { color: c.white },
  onLime: texts.onLime,
  paidDot: {
    position: 'absolute',
    right: -2,
    bottom: -2,
    width: 9,
    height: 9,
    borderRadius: 5,
    borderWidth: 1,
    borderColor: '#FFFFFF',
  },
  capacityWords: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  words: { flexShrink: 1, minWidth: 0 },
  free: { fontFamily: fonts.black, fontSize: 15, color: c.text },
  taken: { ...texts.note, fontSize: 11.5, color: c.muted },
}));
