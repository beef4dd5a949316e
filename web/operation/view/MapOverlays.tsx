import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press, type PressProps } from '@/core/ui/Press';
import { SwitchIcon } from '@/core/ui/SwitchIcon';
import { motionBreakdown, motionSummary } from '@/driver/journey/motionTexts';

import { goodFix } from '../figures';
import type { WebState } from '../state';
import { isBusy, useActions, useDay } from './context';

export function AutopilotChip() {
  const { styles, colors } = useThemed(sheet);
  const { toggleAutopilot } = useActions();
  const autopilot = useDay((state) => state.autopilot);
  const busy = useDay(isBusy);
  return (
    <Press
      role="switch"
      aria-checked={autopilot}
      disabled={busy}
      onPress={toggleAutopilot}
      style={styles.chip}
    >
      <Icon name="sparkles" size={16} color={colors.text} />
      <Text style={styles.chipText}>AUTOPILOTO</Text>
      <SwitchIcon isOn={autopilot} size={24} color={autopilot ? colors.green : colors.muted} />
    </Press>
  );
}

export function MapButtons({ onReload }: { onReload: () => void }) {
  const { styles } = useThemed(sheet);
  const { zoomBy, explore, comeBack } = useActions();
  const mapReady = useDay((state) => state.mapReady);
  const follow = useDay((state) => state.follow);
  return (
    <View pointerEvents="box-none" style={styles.buttons}>
      {!mapReady && <MapButton hasWord icon="refresh" label="Recargar mapa" onPress={onReload} />}
      <MapButton icon="add" label="Acercar" onPress={() => zoomBy(1)} />
      <MapButton icon="remove" label="Alejar" onPress={() => zoomBy(-1)} />
      {follow ? (
        <MapButton hasWord icon="hand-left-outline" label="Explorar" onPress={explore} />
      ) : (
        <MapButton hasWord icon="locate" label="Centrar" onPress={comeBack} />
      )}
    </View>
  );
}

interface MapButtonProps extends PressProps {
  icon: IconName;
  label: string;
  /** Whether the button shows its label, because nobody would understand the icon alone. */
  hasWord?: boolean;
}

function MapButton({ icon, label, hasWord, ...press }: MapButtonProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Press {...press} accessibilityLabel={label} style={styles.button}>
      <Icon name={icon} size={22} color={colors.text} />
      {hasWord && <Text style={styles.chipText}>{label}</Text>}
    </Press>
  );
}

function tagOf(state: WebState): string[] {
  const { journey, operation, follow, mapTurns } = state;
  const followed = mapTurns ? 'Seguimiento · rumbo' : 'Seguimiento · norte arriba';
  const fix = goodFix(state);
  const gps = fix ? `GPS ±${Math.round(fix.accuracy ?? 0)} m` : 'Sin GPS preciso';
  return [
    journey ? motionSummary(operation?.keltoMotion) : 'Trayecto oficial',
    journey ? motionBreakdown(operation?.keltoMotion) : '',
    gps,
    follow ? followed : 'Explorando · recentrado automático',
  ].filter(Boolean);
}

/** Describes what the map shows. With `isLow`, it only says how accurate the position is. */
export function MapTag({ isLow }: { isLow: boolean }) {
  const { styles } = useThemed(sheet);
  const all = useDay(tagOf);
  const lines = isLow ? all.slice(-2, -1) : all;
  return (
    <View pointerEvents="none" style={styles.tag}>
      {lines.map((line) => (
        <Text key={line} style={styles.tagText}>
          {line}
        </Text>
      ))}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  chip: {
    ...bordered(c),
    position: 'absolute',
    left: 10,
    top: 10,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 7,
    minHeight: 44,
    paddingHorizontal: 12,
    borderRadius: 22,
  },
  chipText: { fontFamily: fonts.black, fontSize: 12, color: c.text },
  // On a low map, the buttons continue in a second column.
  buttons: {
    position: 'absolute',
    right: 10,
    top: 10,
    bottom: 10,
    flexWrap: 'wrap-reverse',
    alignContent: 'flex-start',
    alignItems: 'flex-start',
    gap: 6,
  },
  button: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minWidth: 44,
    height: 44,
    paddingHorizontal: 10,
    borderRadius: 14,
  },
  tag: {
    position: 'absolute',
    left: 10,
    bottom: 10,
    maxWidth: 245,
    paddingHorizontal: 10,
    paddingVertical: 6,
    borderRadius: 10,
    backgroundColor: 'rgba(7, 30, 70, 0.86)',
    __keltoFixedColors: true,
  },
  tagText: { fontFamily: fonts.medium, fontSize: 11.5, color: '#FFFFFF' },
}));
