import { Text, View, type ViewProps } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { useKeltoDriverTheme } from '@/core/theme/KeltoDriverThemeProvider';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { motionFigures, routeFigures } from '@/driver/journey/figures';
import { useTones } from '@/driver/kit/useTones';

import { CapacityButton } from './CapacityButton';
import { offerInFront } from './mainRow';
import { useActions, useOperation } from './operationContext';

interface Props {
  top: number;
  /** The height above the buttons and the dock. Rows that don't fit into it are hidden. */
  room: number;
  onLayout: ViewProps['onLayout'];
}

/**
 * What the driver reads at a glance: the GPS signal, the seats, the autopilot, and the laps and
 * kilometres of the workday.
 */
export function Hud({ top, room, onLayout }: Props) {
  const { styles } = useThemed(sheet);
  // While an offer is shown, hide the figures that can wait. They mustn't cover the pin of the next
  // stop, since the driver's answer depends on where it is.
  const hasOffer = useOperation((state) => offerInFront(state) !== null);
  return (
    <View
      pointerEvents="box-none"
      onLayout={onLayout}
      style={[styles.hud, { top }, Number.isFinite(room) && { maxHeight: Math.max(room, 80) }]}
    >
      <View pointerEvents="box-none" style={[styles.row, styles.first]}>
        <View pointerEvents="box-none" style={styles.column}>
          <GpsChip />
          {hasOffer && <AutopilotSwitch isNarrow />}
        </View>
        <CapacityButton isNarrow={hasOffer} />
      </View>
      {!hasOffer && (
        <>
          <View pointerEvents="box-none" style={styles.row}>
            <AutopilotSwitch />
          </View>
          <View pointerEvents="box-none" style={[styles.row, styles.figures]}>
            <Telemetry />
            <RoutePill />
          </View>
          <Breakdown />
        </>
      )}
    </View>
  );
}

function GpsChip() {
  const { styles } = useThemed(sheet);
  const tones = useTones();
  const signal = useOperation(({ operation }) => {
    if (operation?.gps?.healthy) return 'GPS activo';
    return operation?.gps?.weak ? 'GPS débil' : 'Sin GPS';
  });
  const color = { 'GPS activo': tones.good, 'GPS débil': tones.attention, 'Sin GPS': tones.bad };
  return (
    <View style={styles.chip}>
      <View style={[styles.dot, { backgroundColor: color[signal] }]} />
      <Text maxFontSizeMultiplier={1.1} style={styles.chipText}>
        {signal}
      </Text>
    </View>
  );
}

function AutopilotSwitch({ isNarrow = false }) {
  const { styles, colors } = useThemed(sheet);
  const { toggleAutopilot } = useActions();
  const isOn = useOperation(({ autopilot }) => autopilot);
  const isKnown = useOperation(({ autopilotIsKnown }) => autopilotIsKnown);
  return (
    <Press
      accessibilityRole="switch"
      accessibilityLabel="Autopiloto Kelto"
      aria-checked={isOn}
      disabled={!isKnown}
      disabledOpacity={0.6}
      onPress={toggleAutopilot}
      style={styles.autopilot}
    >
      {!isNarrow && <Icon name={isOn ? 'sparkles' : 'options'} size={20} color={colors.text} />}
      <View style={styles.words}>
        <Text maxFontSizeMultiplier={1.1} style={styles.switchTitle}>
          {isOn ? 'AUTOPILOTO' : 'MANUAL'}
        </Text>
        {!isNarrow && (
          <Text numberOfLines={1} maxFontSizeMultiplier={1.1} style={styles.taken}>
            {isOn ? 'Optimiza tu vuelta' : 'Tú eliges cada solicitud'}
          </Text>
        )}
      </View>
      <View style={[styles.track, isOn && styles.trackOn]}>
        <View style={[styles.knob, isOn && styles.knobOn]} />
      </View>
    </Press>
  );
}

function Telemetry() {
  const { styles } = useThemed(sheet);
  const { isDark } = useKeltoDriverTheme();
  const { laps, km } = useOperation(motionFigures);
  const ink = isDark ? styles.telemetryNight : styles.telemetryDay;
  const color = isDark ? '#FFFFFF' : '#071E46';
  const ground = isDark ? styles.groundNight : styles.groundDay;
  return (
    <View pointerEvents="none" style={[styles.telemetry, ground]}>
      <Icon name="repeat" size={17} color={color} />
      <Text maxFontSizeMultiplier={1.1} style={[styles.figure, ink]}>
        {laps}
      </Text>
      <Text maxFontSizeMultiplier={1.1} style={[styles.unit, ink]}>
        vueltas
      </Text>
      <View style={[styles.separator, { backgroundColor: color }]} />
      <Icon name="speedometer" size={17} color={color} />
      <Text maxFontSizeMultiplier={1.1} style={[styles.figure, ink]}>
        {km}
      </Text>
      <Text maxFontSizeMultiplier={1.1} style={[styles.unit, ink]}>
        km
      </Text>
    </View>
  );
}

function RoutePill() {
  const { styles, colors } = useThemed(sheet);
  const { open } = useActions();
  const { minutes, km } = useOperation(routeFigures);
  const isHidden = useOperation(({ capacityIsOpen }) => capacityIsOpen);
  if (isHidden || (minutes === null && km === null)) return null;
  const words = [
    minutes === null ? 'Ruta' : `${minutes} min`,
    ...(km === null ? [] : [`${km} km`]),
  ];
  return (
    <Press
      accessibilityLabel={`Recorrido: ${words.join(' · ')}`}
      hitSlop={8}
      onPress={() => open('stops')}
      style={styles.chip}
    >
      <Text maxFontSizeMultiplier={1.1} style={styles.chipText}>
        {words.join(' · ')}
      </Text>
      <Icon name="chevron-forward" size={16} color={colors.text} />
    </Press>
  );
}

function Breakdown() {
  const { styles } = useThemed(sheet);
  const { isDark } = useKeltoDriverTheme();
  const { breakdown } = useOperation(motionFigures);
  if (!breakdown) return null;
  return (
    <Text
      numberOfLines={2}
      maxFontSizeMultiplier={1.1}
      style={[
        styles.breakdown,
        isDark ? styles.telemetryNight : styles.telemetryDay,
        isDark ? styles.groundNight : styles.groundDay,
      ]}
    >
      {breakdown}
    </Text>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  // Rows that don't fit move to a second column, which is out of sight.
  hud: {
    position: 'absolute',
    left: 12,
    right: 12,
    flexWrap: 'wrap',
    columnGap: 12,
    rowGap: 8,
    overflow: 'hidden',
  },
  first: { alignItems: 'flex-start' },
  // The seats beside this column shrink, so that they don't cover the switch.
  column: { alignItems: 'flex-start', gap: 8 },
  // On a narrow phone, the figures of a long workday need a second row.
  figures: { flexWrap: 'wrap' },
  row: {
    width: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 8,
  },
  chip: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 36,
    paddingHorizontal: 12,
    borderRadius: 18,
  },
  dot: { width: 10, height: 10, borderRadius: 5 },
  chipText: { ...texts.label, color: c.text },
  words: { flexShrink: 1, minWidth: 0 },
  taken: { ...texts.note, fontSize: 11.5, color: c.muted },
  autopilot: {
    ...bordered(c),
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    minHeight: 48,
    paddingHorizontal: 12,
    paddingVertical: 5,
    borderRadius: 16,
  },
  switchTitle: { fontFamily: fonts.black, fontSize: 12.5, letterSpacing: 0.4, color: c.text },
  track: { width: 40, height: 24, padding: 3, borderRadius: 12, backgroundColor: '#8495A8' },
  trackOn: { backgroundColor: c.lime },
  knob: {
    width: 18,
    height: 18,
    borderRadius: 9,
    backgroundColor: '#FFFFFF',
    __keltoFixedColors: true,
  },
  knobOn: { marginLeft: 16, backgroundColor: '#071E46', __keltoFixedColors: true },
  telemetry: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    minHeight: 32,
    paddingHorizontal: 7,
    borderRadius: 16,
  },
  // The figures are drawn over the map, where a text shadow alone wouldn't make them readable.
  groundDay: { backgroundColor: 'rgba(255,255,255,.78)', __keltoFixedColors: true },
  groundNight: { backgroundColor: 'rgba(2,13,25,.72)', __keltoFixedColors: true },
  figure: { fontFamily: fonts.black, fontSize: 17 },
  unit: { fontFamily: fonts.bold, fontSize: 12 },
  separator: { width: 1, height: 16, marginHorizontal: 2, opacity: 0.4 },
  telemetryDay: {
    color: '#071E46',
    textShadowColor: 'rgba(255,255,255,.98)',
    textShadowOffset: { width: 0, height: 1 },
    textShadowRadius: 4,
    __keltoFixedColors: true,
  },
  telemetryNight: {
    color: '#FFFFFF',
    textShadowColor: 'rgba(2,13,25,.98)',
    textShadowOffset: { width: 0, height: 1 },
    textShadowRadius: 5,
    __keltoFixedColors: true,
  },
  breakdown: {
    alignSelf: 'flex-start',
    maxWidth: '100%',
    fontFamily: fonts.bold,
    fontSize: 11.5,
    lineHeight: 15,
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: 12,
    overflow: 'hidden',
  },
}));
