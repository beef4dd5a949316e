/*
 * Draws one vehicle as a card with its name, signal, route and figures, and buttons to follow it,
 * save it or close the card. It keeps no state and fetches nothing: the parent passes the unit in,
 * and each tap goes back through a callback.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { StatusChip } from '@/passenger/kit/StatusChip';
import { VehicleTypeIcon } from '@/passenger/maps/VehicleTypeIcon';
import type { ShownUnit } from '@/passenger/trayectos/tracking/shownUnits';
import {
  distanceLabel,
  routeLabel,
  routeOf,
  unitSignal,
} from '@/passenger/trayectos/tracking/unitLabels';

interface Props {
  unit: ShownUnit;
  favorite: boolean;
  /**
   * While true, the star is disabled, so a second tap can't call `onFavorite` again.
   */
  favoritePending: boolean;
  onFavorite: () => void;
  onTrack: () => void;
  onClose: () => void;
}

/**
 * Chip tone and label for each signal. `as const` keeps the tones as literal types instead of
 * plain strings. A signal without an entry would break the destructuring in the component, so a
 * new one needs a row here.
 */
const SIGNALS = {
  LIVE: ['green', 'En vivo'],
  STALE: ['warning', 'Señal débil'],
  OFFLINE_SIGNAL: ['danger', 'Sin señal reciente'],
  NO_SIGNAL: ['danger', 'Sin señal reciente'],
} as const;

/** Details of the vehicle that was tapped on the map. No screen uses this. */
export function HomeMapUnitPreview(props: Props) {
  const { unit, favorite } = props;
  const { styles, colors } = useThemed(sheet);
  // The route's own colour wins, then the one carried by the unit, then navy. `||` also skips an
  // empty string, which `??` would let through.
  const color = routeOf(unit)?.color || unit.routeColor || colors.brandNavy;
  const [tone, signal] = SIGNALS[unitSignal(unit)];
  // With a known route, its label is used. Without one, the unit's bare route code comes first,
  // and `routeLabel` is asked for a text only if that is missing or empty.
  const way = routeOf(unit)
    ? routeLabel(unit)
    : unit.routeCode || routeLabel(unit, { orText: true });
  // Missing figures are dropped before joining, so no separator is left dangling: `5 min`, nothing
  // and `Norte` give `5 min · Norte`.
  const figures = [unit.etaLabel, distanceLabel(unit), unit.direction].filter(Boolean);
  return (
    <View style={[styles.card, { borderLeftColor: color }]}>
      <View style={styles.row}>
        <VehicleTypeIcon vehicleType={unit.type} size={28} color={color} />
        <Text numberOfLines={1} style={styles.title}>
          {unit.code || unit.plate || 'Unidad Kelto'}
        </Text>
        <StatusChip tone={tone} label={signal} />
        <Press accessibilityLabel="Cerrar detalle" onPress={props.onClose} style={styles.action}>
          <Icon name="close" size={20} color={colors.muted} />
        </Press>
      </View>
      <Text numberOfLines={1} style={styles.text}>
        {way}
      </Text>
      {figures.length > 0 && <Text style={styles.text}>{figures.join(' · ')}</Text>}
      <View style={styles.row}>
        <Button label="Seguir" icon="navigate" onPress={props.onTrack} style={styles.track} />
        <Press
          accessibilityLabel={favorite ? 'Quitar de favoritas' : 'Guardar como favorita'}
          disabled={props.favoritePending}
          onPress={props.onFavorite}
          style={styles.action}
        >
          <Icon
            name={favorite ? 'star' : 'star-outline'}
            size={22}
            color={favorite ? colors.warning : colors.muted}
          />
        </Press>
      </View>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    gap: 6,
    padding: 12,
    borderRadius: radius.lg,
    borderLeftWidth: 5,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 9 },
  title: { flex: 1, ...texts.strong, color: c.text },
  text: { ...texts.note, color: c.muted },
  track: { flex: 1 },
  action: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
}));
