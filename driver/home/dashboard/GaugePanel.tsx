import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { useServiceClock } from '@/core/tools/useServiceClock';
import { showKeltoAlert } from '@/core/ui/dialogs';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import { directionDemand } from '@/driver/dispatch/trayectos/coverage';
import type { HomeWays } from '@/driver/home/ways';
import type { HomeData } from '@/driver/home/work/useHomeData';

import { coverageReading, demandReading, seatsReading } from './figures';
import { coverageDetails, demandDetails, seatsDetails } from './gaugeDetails';
import { MiniTachometer } from './MiniTachometer';

interface Props {
  data: Pick<HomeData, 'unit' | 'trayecto' | 'direction' | 'isMarkedFull'>;
  compact: boolean;
  readGps: HomeWays['readGps'];
}

/** A position becomes outdated even if nothing new arrives. */
const CHECK_MS = 10_000;

/** "Trayecto en vivo": demand, coverage and seats at a glance. */
export function GaugePanel({ data, compact, readGps }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { unit, trayecto, direction, isMarkedFull } = data;
  const demand = directionDemand(direction);
  const { signal, text } = readGps(unit, useServiceClock(CHECK_MS));
  const dot = { Activo: colors.green, Débil: colors.warning, Revisar: '#91A2B2' }[signal];
  return (
    <View style={[styles.panel, compact && styles.compact]}>
      <View style={styles.head}>
        <Icon name="speedometer-outline" size={17} color={colors.tealDark} />
        <Text accessibilityRole="header" style={styles.title}>
          Trayecto en vivo
        </Text>
        <View style={[styles.chip, signal !== 'Activo' && styles.weakChip]}>
          <View style={[styles.dot, { backgroundColor: dot }]} />
          <Text maxFontSizeMultiplier={1.3} style={styles.chipText}>
            GPS {text}
          </Text>
        </View>
      </View>
      <View style={styles.gauges}>
        <MiniTachometer
          {...demandReading(demand)}
          onPress={() => void showKeltoAlert(demandDetails(trayecto, direction))}
        />
        <MiniTachometer
          {...coverageReading(demand)}
          onPress={() => void showKeltoAlert(coverageDetails(trayecto, direction))}
        />
        <MiniTachometer
          {...seatsReading(unit, isMarkedFull)}
          onPress={() => void showKeltoAlert(seatsDetails(data))}
        />
      </View>
      <Text style={styles.hint}>Toca un tacómetro para ver el detalle.</Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  panel: { marginVertical: 2, paddingTop: 5, paddingBottom: 3, gap: 4 },
  compact: { marginVertical: 1, paddingTop: 4, paddingBottom: 2 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  title: { flex: 1, ...texts.strong, color: c.text },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 9,
    paddingVertical: 4,
    borderRadius: 10,
    backgroundColor: 'rgba(24,169,107,.06)',
  },
  weakChip: { backgroundColor: 'rgba(245,158,11,.07)' },
  chipText: { ...texts.label, fontSize: 11, color: c.text },
  dot: { width: 7, height: 7, borderRadius: 4 },
  gauges: { flexDirection: 'row', gap: 4 },
  hint: { ...texts.note, fontSize: 10.5, textAlign: 'center', color: c.muted },
}));
