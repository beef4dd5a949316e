import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import type { HomeData } from '@/driver/home/work/useHomeData';

import { seatsOf } from './figures';
import { KeltoVehicleHero } from './KeltoVehicleHero';
import { LivePulse } from './LivePulse';

interface Props {
  data: Pick<HomeData, 'unit' | 'online' | 'paused' | 'isUnreached'>;
  busy: boolean;
  /** The driver gets no new passengers until they have paid off some debt. */
  blocked: boolean;
  size: 'low' | 'compact' | 'usual' | 'tall';
  short: boolean;
}

/** The vehicle and its state. */
export function VehicleScene({ data, busy, blocked, size, short }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { unit, online, paused } = data;
  return (
    <View style={[styles.scene, styles[size], !short && styles.filling]}>
      <View style={[styles.state, !short && styles.floating]}>
        <LivePulse active={online && !blocked} />
        <Text
          accessibilityLiveRegion="polite"
          maxFontSizeMultiplier={1.3}
          style={[
            styles.word,
            online && { color: colors.green },
            (paused || (online && blocked)) && { color: colors.warning },
          ]}
        >
          {stateWord(data, blocked)}
        </Text>
        <View style={styles.seats}>
          <Icon name="people-outline" size={15} color={colors.muted} />
          <Text numberOfLines={1} maxFontSizeMultiplier={1.3} style={styles.seatsText}>
            {[unit?.plate || unit?.code, `${seatsOf(unit).capacity} puestos`]
              .filter(Boolean)
              .join(' · ')}
          </Text>
        </View>
      </View>
      <View style={size === 'low' && styles.smaller}>
        <KeltoVehicleHero online={online} working={busy} />
      </View>
    </View>
  );
}

function stateWord({ online, paused, isUnreached }: Props['data'], blocked: boolean): string {
  if (isUnreached) return 'SIN CONEXIÓN';
  if (online) return blocked ? 'RECEPCIÓN BLOQUEADA' : 'DISPONIBLE';
  return paused ? 'PAUSADO' : 'FUERA DE LÍNEA';
}

const sheet = createThemedStyleSheet((c) => ({
  scene: {},
  // No minimum height: the slide below must stay visible, even with a browser's own bars.
  low: {},
  smaller: { width: '80%', marginTop: 7, alignSelf: 'center' },
  compact: { minHeight: 188 },
  usual: { minHeight: 218 },
  tall: { minHeight: 230 },
  filling: { flexGrow: 1, justifyContent: 'center', paddingTop: 26 },
  state: { zIndex: 1, height: 27, flexDirection: 'row', alignItems: 'center', gap: 7 },
  floating: { position: 'absolute', top: 2, left: 0, right: 0 },
  word: { ...texts.eyebrow, fontSize: 12, color: c.muted },
  seats: {
    flex: 1,
    flexDirection: 'row',
    justifyContent: 'flex-end',
    alignItems: 'center',
    gap: 5,
  },
  seatsText: { ...texts.label, flexShrink: 1, color: c.muted },
}));
