/*
 * Shows one passenger of a recommended group as a row: position, name, both places, detours,
 * payment and seats. It keeps no state and calls nothing back. The candidate's fields pass through
 * shared helpers that turn them into words, and each of the two detours becomes a chip whose
 * colour tells whether the stop is on the way.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { texts } from '@/core/ui/texts';
import type { JourneyCandidate } from '@/domain/journeys';
import { plural } from '@/domain/plural';
import { keltoPaymentShort } from '@/driver/journey/paymentTexts';
import { placeLabel } from '@/driver/kit/placeLabel';

import { detourChip, type DetourChip } from './bundleTexts';

interface Props {
  /**
   * Name, pickup and drop-off may be missing: the name falls back to the position, such as
   * "Pasajero 2", and `placeLabel` is also called without a label.
   */
  candidate: JourneyCandidate;
  /** From 1. */
  position: number;
}

export function BundlePassenger({ candidate, position }: Props) {
  const { styles } = useThemed(sheet);
  const { passengerName, partySize, exclusiveRide, pickup, dropoff } = candidate;
  // `accessible` joins the row into one element, so a screen reader reads the passenger as a whole
  // and not text by text.
  return (
    <View accessible style={styles.row}>
      <Text style={styles.position}>{position}</Text>
      <View style={styles.words}>
        <Text numberOfLines={1} style={styles.name}>
          {passengerName || `Pasajero ${position}`}
        </Text>
        <Text numberOfLines={1} style={styles.way}>
          {placeLabel(pickup?.label)}
        </Text>
        <Text numberOfLines={1} style={styles.way}>
          → {placeLabel(dropoff?.label)}
        </Text>
        <View style={styles.chips}>
          {exclusiveRide && <Text style={[styles.chip, styles.detour]}>VIAJE PRIVADO</Text>}
          <Chip chip={detourChip(candidate, 'pickup')} />
          <Chip chip={detourChip(candidate, 'dropoff')} />
        </View>
        <Text style={styles.payment}>{keltoPaymentShort(candidate)}</Text>
      </View>
      <View style={styles.seats}>
        <Text style={styles.count}>{partySize}</Text>
        <Text style={styles.unit}>puesto{plural(partySize)}</Text>
      </View>
    </View>
  );
}

/**
 * The success colour marks a stop on the way, the warning colour a detour. The private ride's chip
 * borrows the warning colour too.
 */
function Chip({ chip: { isOnTheWay, text } }: { chip: DetourChip }) {
  const { styles } = useThemed(sheet);
  return <Text style={[styles.chip, isOnTheWay ? styles.onTheWay : styles.detour]}>{text}</Text>;
}

/**
 * The position is a circle because its radius of 13 is half of its 26 points, and the equal line
 * height centres the number. `overflow: 'hidden'` clips the backgrounds of the texts to their
 * rounded corners. `minWidth: 0` lets long names shrink and be cut off before they push the seats
 * aside.
 */
const sheet = createThemedStyleSheet((c) => ({
  row: {
    flexDirection: 'row',
    gap: 11,
    paddingVertical: 11,
    borderTopWidth: 1,
    borderTopColor: c.line,
  },
  position: {
    ...texts.label,
    width: 26,
    height: 26,
    lineHeight: 26,
    borderRadius: 13,
    overflow: 'hidden',
    textAlign: 'center',
    color: c.text,
    backgroundColor: c.surfaceAlt,
  },
  words: { flex: 1, minWidth: 0, gap: 4 },
  name: { ...texts.strong, fontSize: 15, color: c.text },
  way: { ...texts.body, color: c.muted },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 5 },
  chip: {
    ...texts.eyebrow,
    letterSpacing: 0.2,
    paddingVertical: 3,
    paddingHorizontal: 7,
    borderRadius: 7,
    overflow: 'hidden',
    color: c.text,
  },
  onTheWay: { backgroundColor: c.successSoft },
  detour: { backgroundColor: c.warningSoft },
  payment: { ...texts.label, color: c.text },
  seats: { alignItems: 'center', minWidth: 44 },
  count: { ...texts.title, color: c.text },
  unit: { ...texts.note, fontSize: 11, color: c.muted },
}));
