import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';

import { usePlan, usePlanActions } from '../plannerContext';
import type { PlanState } from '../state';

function aimedTexts({ params, quote }: PlanState) {
  const { demoUnitId, quickUnitId, quickUnitCode, quickDriverName } = params;
  if (demoUnitId) {
    return {
      title: `Solicitud de prueba · ${quickUnitCode || 'KELTO'}`,
      line: 'Solo el vehículo elegido · Sin cobro real',
      leave: 'Salir de solicitud de prueba',
    };
  }
  if (!quickUnitId) return { title: '', line: '', leave: '' };
  const { driverName, targetZone } = quote?.selectedVehicle ?? {};
  const toward = targetZone?.name ? ` · Hacia ${targetZone.name}` : '';
  return {
    title: `Solicitud a ${driverName || quickDriverName || 'KELTO seleccionado'}`,
    line: `Unidad ${quickUnitCode || quickUnitId.slice(-4)}${toward}`,
    leave: 'Salir de solicitud rápida',
  };
}

/** Shows which vehicle the request goes to, if it was chosen on the map. */
export function AimedRow() {
  const { styles, colors } = useThemed(sheet);
  const { returnToTravelMap } = usePlanActions();
  const { title, line, leave } = usePlan(aimedTexts);
  const comfort = usePlan(({ params }) => (params.quickUnitId ? params.quickComfort : null));
  if (!title) return null;
  return (
    <View style={styles.row}>
      <View style={styles.tile}>
        <Icon name="car-sport" size={20} color={colors.navy} />
      </View>
      <View style={styles.words}>
        <Text numberOfLines={2} style={styles.title}>
          {title}
        </Text>
        <Text numberOfLines={2} style={styles.text}>
          {line}
        </Text>
      </View>
      {comfort && (
        <View accessible accessibilityLabel={comfort === 'AIR' ? 'Con aire' : 'Sin aire'}>
          <Icon
            name={comfort === 'AIR' ? 'snow-outline' : 'leaf-outline'}
            size={18}
            color={colors.blueText}
          />
        </View>
      )}
      <Press accessibilityLabel={leave} onPress={returnToTravelMap} style={styles.close}>
        <Icon name="close" size={18} color={colors.muted} />
      </Press>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  row: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    paddingLeft: 9,
    paddingVertical: 4,
    borderRadius: 14,
  },
  tile: {
    width: 36,
    height: 36,
    borderRadius: 11,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.sky,
  },
  words: { flex: 1, minWidth: 0 },
  title: { fontFamily: fonts.black, fontSize: 13, color: c.text },
  text: { fontFamily: fonts.medium, fontSize: 11.5, lineHeight: 15, color: c.muted },
  close: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
}));
