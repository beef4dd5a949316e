import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import type { DriverUnit } from '@/domain/units';
import type { CoverageRow } from '@/driver/dispatch/trayectos/coverage';
import type { Trayecto } from '@/driver/dispatch/trayectos/trayectos';
import { SectionHead } from '@/driver/home/kit/SectionHead';
import type { WorkZone } from '@/driver/journey/workZones';
import { NothingYet } from '@/driver/kit/NothingYet';

import { connectedText, demandSummary } from './demandSummary';
import { EmptyState } from './EmptyState';
import { TrayectoRow } from './TrayectoRow';
import { UnitPicker } from './UnitPicker';

interface Props {
  units: DriverUnit[];
  selected: DriverUnit | null;
  online: boolean;
  paused: boolean;
  trayectos: Trayecto[];
  /** Sorted by where another unit is needed most. */
  coverage: CoverageRow[];
  recommendedId: string;
  selectedTrayectoId: string;
  selectedWorkZone: WorkZone | null;
  workZones: WorkZone[];
  /** The first list is still loading. */
  isLoading: boolean;
  /** Why the last load failed, or "". The list is then the previous one. */
  loadError: string;
  onChooseUnit: (unit: DriverUnit) => void;
  onChooseTrayecto: (trayecto: Trayecto) => void;
  /** Shows the trayecto on the map. Without this, the rows have no button for it. */
  onPreviewTrayecto?: (trayecto: Trayecto) => void;
}

/** "Zonas": the authorised trayectos, and the unit with which the driver works. */
export function TrayectosView({ units, selected, online, paused, coverage, ...props }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { trayectos, selectedTrayectoId, selectedWorkZone, isLoading, loadError } = props;
  if (units.length === 0) return <EmptyState />;
  const chosen = selectedWorkZone?.remote
    ? trayectos.find(({ id }) => id === selectedTrayectoId)
    : undefined;
  const isKnown = trayectos.length > 0 || (!isLoading && !loadError);
  return (
    <View style={styles.view}>
      <SectionHead
        large
        eyebrow={online ? 'CAMBIAR TRAYECTO' : paused ? 'REANUDAR' : 'TRAYECTO DE TRABAJO'}
        title={online ? 'Elige tu nuevo trayecto' : 'Elige tu trayecto'}
        caption="Selecciona un trayecto y el sentido inicial."
      />
      {isKnown && (
        <Card style={styles.live}>
          <Icon name="git-branch-outline" size={20} color={colors.tealDark} />
          <View style={styles.words}>
            <Text style={styles.strong}>Operación Kelto</Text>
            <Text style={styles.note}>
              {demandSummary(coverage)} · {connectedText(coverage)}
            </Text>
          </View>
          <Text maxFontSizeMultiplier={1.3} style={styles.badge}>
            EN VIVO
          </Text>
        </Card>
      )}
      {!!loadError && (
        <View accessibilityRole="alert" style={styles.warning}>
          <Icon name="cloud-offline-outline" size={18} color={colors.warning} />
          <Text style={styles.warningText}>{loadError}</Text>
        </View>
      )}
      <View style={styles.head}>
        <Text accessibilityRole="header" style={styles.title}>
          Trayectos disponibles
        </Text>
        {chosen && (
          <View style={styles.chip}>
            <Icon name="checkmark" size={14} color={colors.green} />
            <Text style={styles.chipText}>{chosen.code || 'Seleccionado'}</Text>
          </View>
        )}
      </View>
      {coverage.map((row) => (
        <TrayectoRow
          key={row.trayecto.id}
          row={row}
          zones={props.workZones}
          chosenZone={row.trayecto.id === chosen?.id ? selectedWorkZone : null}
          recommended={row.trayecto.id === props.recommendedId && row.coverageGap > 0}
          onChoose={() => props.onChooseTrayecto(row.trayecto)}
          onPreview={props.onPreviewTrayecto && (() => props.onPreviewTrayecto?.(row.trayecto))}
        />
      ))}
      {isLoading && <Spinner color={colors.tealDark} />}
      {isKnown && trayectos.length === 0 && (
        <NothingYet
          icon="map-outline"
          title="No hay trayectos publicados"
          text="Cuando los actives desde Kelto Admin aparecerán aquí."
        />
      )}
      <UnitPicker units={units} selected={selected} onChoose={props.onChooseUnit} />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  view: { gap: 11 },
  live: { flexDirection: 'row', alignItems: 'center', gap: 11, padding: 12 },
  words: { flex: 1, minWidth: 0 },
  strong: { ...texts.strong, color: c.text },
  note: { ...texts.note, color: c.muted },
  badge: {
    ...texts.eyebrow,
    paddingHorizontal: 8,
    paddingVertical: 4,
    borderRadius: 8,
    overflow: 'hidden',
    color: c.green,
    backgroundColor: c.successSoft,
  },
  warning: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    padding: 11,
    borderRadius: 14,
    backgroundColor: c.warningSoft,
  },
  warningText: { flex: 1, ...texts.label, color: c.text },
  head: { flexDirection: 'row', alignItems: 'center', minHeight: 30, marginTop: 4 },
  title: { flex: 1, ...texts.section, color: c.text },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 9,
    paddingVertical: 5,
    borderRadius: 10,
    backgroundColor: c.successSoft,
  },
  chipText: { ...texts.label, color: c.text },
}));
