import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

import { ComfortIcon } from './ComfortIcon';
import type { ShownUnit } from './shownUnits';
import {
  directionLabel,
  distanceLabel,
  lastSeen,
  occupancyTone,
  routeLabel,
  routeOf,
  seatsLabel,
  signalTone,
  unitSignal,
  vehicleIcon,
} from './unitLabels';
import { useScreenClock } from './useScreenClock';

interface Props {
  unit: ShownUnit;
  selected: boolean;
  onPress: () => void;
}

/** A vehicle in the list of the tracking screen. */
export function LiveUnitCard({ unit, selected, onPress }: Props) {
  const { styles, colors } = useThemed(sheet);
  const now = useScreenClock();
  const distance = distanceLabel(unit);
  return (
    <Press
      aria-selected={selected}
      onPress={onPress}
      style={[styles.card, selected && styles.chosen]}
    >
      <View style={[styles.tile, { backgroundColor: routeOf(unit)?.color || colors.brandNavy }]}>
        <Icon name={vehicleIcon(unit)} size={21} color={colors.white} />
        <View
          style={[styles.signal, { backgroundColor: colors[signalTone(unitSignal(unit, now))] }]}
        />
      </View>
      <View style={styles.texts}>
        <View style={styles.row}>
          <Text numberOfLines={1} style={styles.title}>
            {unit.code || unit.plate || 'Unidad Kelto'}
          </Text>
          {unit.isFavorite && <Icon name="star" size={13} color={colors.warning} />}
          <Text style={styles.eta}>{unit.etaLabel || 'Calculando'}</Text>
        </View>
        <Text numberOfLines={1} style={styles.route}>
          {routeLabel(unit, { orText: true })}
        </Text>
        <View style={styles.details}>
          <Meta icon="people" label={seatsLabel(unit)} color={colors[occupancyTone(unit)]} />
          {distance && <Meta icon="navigate" label={distance} />}
          <Meta icon="swap-horizontal" label={directionLabel(unit)} />
          <ComfortIcon comfort={unit.comfort} size={18} />
          <Meta icon="time-outline" label={lastSeen(unit.lastSeenAt, now)} />
        </View>
      </View>
      <Icon name="chevron-forward" size={18} color={selected ? colors.tealDark : colors.muted} />
    </Press>
  );
}

function Meta({ icon, label, color }: { icon: IconName; label: string; color?: string }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.meta}>
      <Icon name={icon} size={12} color={color ?? colors.muted} />
      <Text style={styles.metaText}>{label}</Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    padding: 12,
    borderRadius: radius.lg,
  },
  chosen: { borderColor: c.limeDark, backgroundColor: c.sky },
  tile: {
    width: 44,
    height: 44,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
  },
  signal: {
    position: 'absolute',
    top: -3,
    right: -3,
    width: 13,
    height: 13,
    borderRadius: 7,
    borderWidth: 2,
    borderColor: c.surface,
  },
  texts: { flex: 1, minWidth: 0, gap: 3 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  title: { flexShrink: 1, ...texts.strong, color: c.text },
  eta: { marginLeft: 'auto', fontFamily: fonts.black, fontSize: 13, color: c.tealDark },
  route: { ...texts.note, color: c.muted },
  details: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 5, rowGap: 2 },
  meta: { flexDirection: 'row', alignItems: 'center', gap: 3 },
  // Only the icon is coloured: coloured text this small would be hard to read.
  metaText: { fontFamily: fonts.medium, fontSize: 11, color: c.muted },
}));
