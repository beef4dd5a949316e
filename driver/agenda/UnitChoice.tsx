/*
 * Draws the driver's units as a radio group and passes a tap on to the agenda it is given. It
 * holds no choice of its own: the chosen unit comes from the agenda hook, a press hands an id back
 * through `selectUnit`, and the next render moves the mark. The hook's `accept` sends that same
 * unit with the reservation.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

import type { DriverAgenda } from './useDriverAgenda';

/** Lets the driver choose the unit for the next reservation that they accept. */
export function UnitChoice({ agenda }: { agenda: DriverAgenda }) {
  const { styles, colors } = useThemed(sheet);
  // `unit` is undefined only while `units` is empty, because the hook falls back to the first
  // unit.
  const { units, unit: chosen, busy, selectUnit } = agenda;
  return (
    <View accessibilityRole="radiogroup" style={styles.block}>
      <Text accessibilityRole="header" style={styles.title}>
        Unidad para reservas
      </Text>
      {units.length === 0 && (
        <Text style={styles.note}>No tienes una unidad disponible para aceptar reservas.</Text>
      )}
      {units.map(({ id, plate, code, capacity }) => {
        // Compares ids, since a new reading may bring other objects for the same units.
        const isChosen = id === chosen?.id;
        return (
          <Press
            key={id}
            accessibilityRole="radio"
            aria-checked={isChosen}
            disabled={busy}
            onPress={() => selectUnit(id)}
            style={[styles.unit, isChosen && styles.chosen]}
          >
            <Icon name="car-outline" size={19} color={colors.muted} />
            <Text numberOfLines={1} style={styles.plate}>
              {plate || code}
            </Text>
            <Text style={styles.note}>{capacity} puestos</Text>
            <Icon
              name={isChosen ? 'checkmark-circle' : 'ellipse-outline'}
              size={20}
              color={isChosen ? colors.green : colors.muted}
            />
          </Press>
        );
      })}
    </View>
  );
}

/**
 * `chosen` changes just the border colour, so it has to follow `unit` in the row's style array,
 * where later entries win.
 */
const sheet = createThemedStyleSheet((c) => ({
  block: { gap: 6 },
  title: { ...texts.label, color: c.text },
  note: { ...texts.note, color: c.muted },
  unit: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 46,
    paddingHorizontal: 12,
    borderRadius: 12,
  },
  chosen: { borderColor: c.green },
  plate: { ...texts.strong, flex: 1, color: c.text },
}));
