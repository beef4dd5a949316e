import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { useTones } from '@/driver/kit/useTones';

import { directionName, isKnown } from '../figures';
import { isOffRoute } from '../gate';
import type { OperationState } from '../state';
import { useActions, useOperation } from './operationContext';
import { useLeave } from './useLeave';

export function Header() {
  const { styles, colors } = useThemed(sheet);
  const { goBack } = useLeave();
  const { open } = useActions();
  const name = useOperation(directionName);
  const isAutomatic = useOperation(({ journey }) => journey?.autoDirectionEnabled === true);
  return (
    <View style={styles.header}>
      <Press accessibilityLabel="Volver" onPress={goBack} style={styles.back}>
        <Icon name="chevron-back" size={26} color={colors.text} />
      </Press>
      <View style={styles.words}>
        <Text numberOfLines={1} maxFontSizeMultiplier={1.2} style={styles.kicker}>
          TRAYECTORIA ACTIVA
        </Text>
        <Press
          accessibilityLabel={`Cambiar sentido, actualmente hacia ${name}`}
          hitSlop={{ top: 14, bottom: 10 }}
          onPress={() => open('direction')}
          style={styles.direction}
        >
          <Text numberOfLines={1} maxFontSizeMultiplier={1.2} style={styles.name}>
            Hacia {name}
          </Text>
          {isAutomatic && <Text style={styles.auto}>AUTO</Text>}
          <Icon name="swap-horizontal" size={20} color={colors.text} />
        </Press>
      </View>
      <StatusPill />
    </View>
  );
}

function StatusPill() {
  const { styles } = useThemed(sheet);
  const tones = useTones();
  const status = useOperation(statusOf);
  const color = status === 'En ruta' ? tones.good : tones.attention;
  return (
    <View style={styles.pill}>
      <View style={[styles.dot, { backgroundColor: color }]} />
      <Text numberOfLines={1} maxFontSizeMultiplier={1.1} style={[styles.status, { color }]}>
        {status}
      </Text>
    </View>
  );
}

function statusOf(state: OperationState): string {
  if (!state.online) return 'Sin red';
  if (isOffRoute(state)) return 'Fuera de ruta';
  if (state.requestsAreStale || !isKnown(state)) return 'Sin actualizar';
  const { status } = state.operation?.unit ?? {};
  if (status === 'OFFLINE') return 'Fuera de línea';
  return status === 'PAUSED' ? 'Pausado' : 'En ruta';
}

const sheet = createThemedStyleSheet((c) => ({
  header: { flexDirection: 'row', alignItems: 'center', gap: 4, paddingRight: 12, minHeight: 50 },
  back: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, minWidth: 0, gap: 1 },
  kicker: { ...texts.eyebrow, color: c.muted },
  direction: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  name: { flexShrink: 1, fontFamily: fonts.black, fontSize: 18, color: c.text },
  auto: {
    paddingHorizontal: 6,
    paddingVertical: 2,
    borderRadius: 6,
    overflow: 'hidden',
    fontFamily: fonts.black,
    fontSize: 10,
    ...texts.onLime,
    backgroundColor: c.lime,
  },
  pill: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 10,
    minHeight: 32,
    borderRadius: 16,
  },
  dot: { width: 9, height: 9, borderRadius: 5 },
  status: { fontFamily: fonts.bold, fontSize: 12.5 },
}));
