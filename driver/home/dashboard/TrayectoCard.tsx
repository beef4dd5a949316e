import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { directionDemand } from '@/driver/dispatch/trayectos/coverage';
import { trayectoLabel } from '@/driver/dispatch/trayectos/trayectos';
import { homeDemandCaption } from '@/driver/home/header/homeNotices';
import type { HomeData } from '@/driver/home/work/useHomeData';

import { directionTone } from './figures';

interface Props {
  data: Pick<HomeData, 'unit' | 'trayecto' | 'direction' | 'online'>;
  onPress: () => void;
}

/** The trayecto where the driver works, and the demand there. */
export function TrayectoCard({ data, onPress }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { direction, online } = data;
  const tone = directionTone(direction);
  const isHot = tone === 'hot';
  const { value, meta } = wordsOf(data);
  const dot = isHot ? colors.warning : tone === 'active' ? colors.green : '#91A2B2';
  return (
    <Press
      disabled={online}
      disabledOpacity={1}
      onPress={onPress}
      style={[styles.card, !direction && styles.emptyCard, isHot && styles.hotCard]}
    >
      <View style={[styles.tile, direction && styles.chosenTile]}>
        <Icon
          name={isHot ? 'flame' : 'navigate'}
          size={19}
          color={direction ? colors.onLime : colors.tealDark}
        />
      </View>
      <View style={styles.words}>
        <Text maxFontSizeMultiplier={1.3} style={styles.eyebrow}>
          {online ? 'TRAYECTO ACTIVO' : 'TRAYECTO DE TRABAJO'}
        </Text>
        <Text
          numberOfLines={1}
          adjustsFontSizeToFit
          minimumFontScale={0.75}
          maxFontSizeMultiplier={1.3}
          style={styles.value}
        >
          {value}
        </Text>
        <View style={styles.line}>
          <View style={[styles.dot, { backgroundColor: dot }]} />
          <Text numberOfLines={1} maxFontSizeMultiplier={1.3} style={styles.meta}>
            {meta}
          </Text>
        </View>
      </View>
      {online ? (
        <View style={[styles.line, styles.pill]}>
          <View style={[styles.dot, { backgroundColor: colors.green }]} />
          <Text maxFontSizeMultiplier={1.3} style={styles.pillText}>
            ACTIVA
          </Text>
        </View>
      ) : (
        <View style={styles.line}>
          <Text maxFontSizeMultiplier={1.3} style={styles.change}>
            {direction ? 'Cambiar' : 'Elegir'}
          </Text>
          <Icon name="chevron-forward" size={16} color={colors.muted} />
        </View>
      )}
    </Press>
  );
}

function wordsOf({ unit, trayecto, direction }: Props['data']) {
  if (trayecto) {
    return { value: trayectoLabel(trayecto), meta: homeDemandCaption(directionDemand(direction)) };
  }
  const { route } = unit ?? {};
  if (!route) {
    return {
      value: 'Seleccionar trayecto',
      meta: 'Elige un trayecto para ver la operación en vivo',
    };
  }
  const code = route.code || 'TRAYECTO';
  const places = [route.origin || route.name || 'Trayecto', route.destination].filter(Boolean);
  return {
    value: `${code} · ${places.join(' → ')}`,
    meta: `${code} · sincronizando datos en vivo`,
  };
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    minHeight: 64,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: 18,
  },
  emptyCard: { borderStyle: 'dashed', borderColor: c.muted },
  hotCard: { borderColor: c.warning },
  tile: {
    width: 40,
    height: 40,
    borderRadius: 13,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.softBlue,
  },
  chosenTile: { backgroundColor: c.brandLime },
  words: { flex: 1, minWidth: 0, gap: 1 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  value: { ...texts.strong, color: c.text },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { width: 7, height: 7, borderRadius: 4 },
  meta: { flexShrink: 1, ...texts.note, color: c.muted },
  change: { ...texts.label, color: c.blue },
  pill: {
    paddingHorizontal: 9,
    paddingVertical: 5,
    borderRadius: 9,
    backgroundColor: c.successSoft,
  },
  pillText: { ...texts.eyebrow, color: c.green },
}));
