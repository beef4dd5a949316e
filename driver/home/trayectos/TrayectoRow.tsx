import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { useKeltoDriverTheme } from '@/core/theme/KeltoDriverThemeProvider';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { CoverageRow } from '@/driver/dispatch/trayectos/coverage';
import { trayectoDisplayEndpoints } from '@/driver/dispatch/trayectos/trayectos';
import { openDirections } from '@/driver/home/work/choices';
import type { WorkZone } from '@/driver/journey/workZones';

interface Props {
  row: CoverageRow;
  zones: readonly WorkZone[];
  /** The driver's direction, if they have chosen this trayecto. */
  chosenZone: WorkZone | null;
  recommended: boolean;
  onChoose: () => void;
  onPreview?: () => void;
}

export function TrayectoRow({ row, zones, chosenZone, recommended, onChoose, onPreview }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { isDark } = useKeltoDriverTheme();
  const { trayecto } = row;
  const { origin, destination } = trayectoDisplayEndpoints(trayecto);
  const name = trayecto.name || `${origin} – ${destination}`;
  const isLinked = openDirections(trayecto, zones).length > 0;
  const tones: Partial<Record<CoverageRow['status'], string>> = {
    CRITICAL: isDark ? colors.danger : '#C62828',
    NEEDED: colors.warning,
    BALANCED: colors.green,
  };
  const need = isLinked ? row.label : 'Enlace pendiente';
  const details = [chosenZone && `Hacia ${chosenZone.name}`, recommended && 'Recomendado', need];
  return (
    <View style={[styles.card, chosenZone && styles.chosenCard]}>
      <View style={[styles.strip, { backgroundColor: trayecto.color || colors.brandNavy }]} />
      <Press
        accessibilityLabel={`Elegir ${name}`}
        accessibilityValue={{ text: details.filter(Boolean).join(', ') }}
        aria-selected={chosenZone !== null}
        onPress={onChoose}
        style={styles.main}
      >
        <View style={styles.line}>
          <Text style={styles.code}>{trayecto.code || 'TRAYECTO'}</Text>
          {chosenZone && <Icon name="checkmark-circle" size={16} color={colors.green} />}
          {recommended && (
            <Text maxFontSizeMultiplier={1.3} style={styles.tag}>
              Recomendado
            </Text>
          )}
          <Text
            numberOfLines={1}
            style={[styles.status, { color: tones[row.status] ?? colors.muted }]}
          >
            {need}
          </Text>
        </View>
        <Text numberOfLines={2} style={styles.name}>
          {name}
        </Text>
        <View style={styles.line}>
          <Text style={styles.meta}>
            {row.requestCount} sol. · {row.waitingSeats} puestos
          </Text>
          {row.interestRequests !== 0 && (
            <Text style={styles.meta}>
              {row.interestRequests} avisos ({row.interestSeats} puestos)
            </Text>
          )}
          <View accessible accessibilityLabel={`${row.activeVehicles} unidades`} style={styles.few}>
            <Icon name="car-outline" size={15} color={colors.muted} />
            <Text style={styles.meta}>{row.activeVehicles}</Text>
          </View>
          {trayecto.approximateDistanceKm !== null && (
            <Text style={styles.meta}>{trayecto.approximateDistanceKm.toFixed(1)} km</Text>
          )}
        </View>
        {chosenZone && (
          <Text numberOfLines={1} style={styles.toward}>
            Hacia {chosenZone.name}
          </Text>
        )}
      </Press>
      {onPreview && (
        <Press accessibilityLabel={`Ver mapa de ${name}`} onPress={onPreview} style={styles.map}>
          <Icon name="map-outline" size={20} color={colors.tealDark} />
        </Press>
      )}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    flexDirection: 'row',
    overflow: 'hidden',
    borderRadius: 17,
    borderWidth: 1.5,
    borderColor: c.line,
    backgroundColor: c.surface,
  },
  chosenCard: { borderColor: c.green },
  strip: { width: 5 },
  main: { flex: 1, minWidth: 0, gap: 4, paddingHorizontal: 13, paddingVertical: 11 },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 7 },
  few: { flexDirection: 'row', alignItems: 'center', gap: 3 },
  code: { ...texts.label, color: c.tealDark },
  tag: {
    ...texts.label,
    fontSize: 11,
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: 7,
    overflow: 'hidden',
    ...texts.onLime,
    backgroundColor: c.lime,
  },
  status: { flexGrow: 1, ...texts.label, fontSize: 12, textAlign: 'right' },
  name: { ...texts.strong, color: c.text },
  meta: { ...texts.note, color: c.muted },
  toward: { ...texts.label, color: c.text },
  map: {
    width: 52,
    alignItems: 'center',
    justifyContent: 'center',
    borderLeftWidth: 1,
    borderLeftColor: c.line,
  },
}));
