import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { DriverUnit } from '@/domain/units';

interface Props {
  units: DriverUnit[];
  selected: DriverUnit | null;
  onChoose: (unit: DriverUnit) => void;
}

const isCar = ({ type }: DriverUnit) => String(type).includes('CARRO');

/** Lets a driver with several units choose one of them. A single unit is only shown. */
export function UnitPicker({ units, selected, onChoose }: Props) {
  const { styles, colors } = useThemed(sheet);
  if (units.length < 2) {
    if (!selected) return null;
    return (
      <View accessible style={styles.own}>
        <Icon
          name={isCar(selected) ? 'car-sport-outline' : 'bus-outline'}
          size={19}
          color={colors.tealDark}
        />
        <Text style={styles.hint}>Tu unidad</Text>
        <Text numberOfLines={1} style={styles.ownName}>
          {[selected.code, selected.plate].filter(Boolean).join(' · ')}
        </Text>
        <Icon name="checkmark-circle" size={18} color={colors.green} />
      </View>
    );
  }
  return (
    <>
      <View style={styles.head}>
        <Text accessibilityRole="header" style={styles.title}>
          Unidad
        </Text>
        <Text style={styles.hint}>Toca para cambiar</Text>
      </View>
      <View style={styles.units}>
        {units.map((unit) => {
          const isChosen = unit.id === selected?.id;
          return (
            <Press
              key={unit.id}
              aria-selected={isChosen}
              onPress={() => onChoose(unit)}
              style={[styles.unit, isChosen && styles.chosen]}
            >
              <Icon
                name={isCar(unit) ? 'car-sport' : 'bus'}
                size={22}
                color={isChosen ? colors.white : colors.navy}
              />
              <View style={styles.words}>
                <Text numberOfLines={1} style={[styles.code, isChosen && styles.chosenCode]}>
                  {unit.code}
                </Text>
                <Text numberOfLines={1} style={[styles.plate, isChosen && styles.chosenPlate]}>
                  {unit.plate}
                </Text>
              </View>
              {isChosen && <Icon name="checkmark-circle" size={18} color={colors.lime} />}
            </Press>
          );
        })}
      </View>
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  own: { flexDirection: 'row', alignItems: 'center', gap: 9, minHeight: 44, paddingHorizontal: 4 },
  ownName: { flex: 1, ...texts.strong, color: c.text },
  head: { flexDirection: 'row', alignItems: 'baseline', gap: 8, marginTop: 4 },
  title: { flex: 1, ...texts.section, color: c.text },
  hint: { ...texts.note, color: c.muted },
  units: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  unit: {
    ...bordered(c),
    flexGrow: 1,
    flexBasis: '45%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 58,
    paddingHorizontal: 12,
    borderRadius: 15,
  },
  chosen: { borderColor: c.brandNavy, backgroundColor: c.brandNavy },
  words: { flex: 1, minWidth: 0 },
  code: { ...texts.strong, color: c.navy },
  chosenCode: { color: c.white },
  plate: { ...texts.note, color: c.muted },
  chosenPlate: { color: '#D9EAF1', __keltoFixedColors: true },
}));
