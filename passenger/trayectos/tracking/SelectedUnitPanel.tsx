import { useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

import { ComfortIcon } from './ComfortIcon';
import type { ShownUnit } from './shownUnits';
import {
  directionLabel,
  distanceLabel,
  freshnessMessage,
  occupancyLabel,
  occupancyOf,
  occupancyTone,
  routeLabel,
  routeOf,
  signalLabel,
  unitSignal,
  vehicleIcon,
  vehicleLabel,
} from './unitLabels';
import { useScreenClock } from './useScreenClock';

interface Props {
  unit: ShownUnit;
  onClose: () => void;
  alertActive: boolean;
  alertPending: boolean;
  /** An alert needs the passenger's position. */
  canCreateAlert: boolean;
  onToggleAlert: () => void;
  favoriteActive: boolean;
  favoritePending: boolean;
  onToggleFavorite: () => void;
}

/** The details of the chosen vehicle, and what a passenger can do with it. */
export function SelectedUnitPanel(props: Props) {
  const { unit, alertActive, alertPending, canCreateAlert, favoriteActive } = props;
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  const now = useScreenClock();
  const route = routeOf(unit);
  const { occupancy, capacity, seats, percent } = occupancyOf(unit);
  const tone = colors[occupancyTone(unit)];

  function alertLabel(): string {
    if (alertPending) return 'Guardando…';
    if (alertActive) return 'Alerta activa';
    return canCreateAlert ? 'Avisarme cuando se acerque' : 'Activa tu ubicación';
  }

  return (
    <View style={styles.panel}>
      <View style={styles.head}>
        <View style={[styles.tile, { backgroundColor: route?.color || colors.brandNavy }]}>
          <Icon name={vehicleIcon(unit)} size={24} color={colors.white} />
        </View>
        <View style={styles.texts}>
          <Text style={styles.eyebrow}>
            {`${vehicleLabel(unit)} · ${signalLabel(unitSignal(unit, now))}`.toUpperCase()}
          </Text>
          <Text accessibilityRole="header" numberOfLines={1} style={styles.title}>
            {[unit.code || 'Unidad', unit.plate].filter(Boolean).join(' · ')}
          </Text>
          <View style={styles.row}>
            <Text numberOfLines={1} style={styles.route}>
              {routeLabel(unit)}
            </Text>
            <ComfortIcon comfort={unit.comfort} size={22} />
          </View>
        </View>
        <Press accessibilityLabel="Cerrar detalle" onPress={props.onClose} style={styles.close}>
          <Icon name="close" size={21} color={colors.muted} />
        </Press>
      </View>

      <View style={styles.metrics}>
        <Metric icon="time" value={unit.etaLabel || '—'} label="llegada" />
        <Metric icon="navigate" value={distanceLabel(unit) ?? '—'} label="distancia" />
        <Metric icon="people" value={`${seats}`} label="puestos libres" />
        <Metric icon="swap-horizontal" value={directionLabel(unit)} label="sentido" />
      </View>

      <View style={styles.row}>
        <Text style={styles.caption}>Ocupación estimada</Text>
        <View style={[styles.dot, { backgroundColor: tone }]} />
        <Text style={styles.occupancy}>{`${occupancyLabel(unit)} · ${occupancy}/${capacity}`}</Text>
      </View>
      <View style={styles.bar}>
        <View style={[styles.filled, { width: `${percent}%`, backgroundColor: tone }]} />
      </View>
      <Text style={styles.note}>{freshnessMessage(unit, now)}</Text>

      <View style={styles.actions}>
        <Button
          kind={alertActive ? 'quiet' : 'navy'}
          icon={alertActive ? 'notifications' : 'notifications-outline'}
          label={alertLabel()}
          disabled={!canCreateAlert || alertPending}
          onPress={props.onToggleAlert}
          style={styles.alert}
        />
        <Press
          accessibilityLabel={favoriteActive ? 'Quitar unidad favorita' : 'Guardar unidad favorita'}
          disabled={props.favoritePending}
          onPress={props.onToggleFavorite}
          style={[styles.action, favoriteActive && styles.favorite]}
        >
          <Icon
            name={favoriteActive ? 'star' : 'star-outline'}
            size={21}
            color={favoriteActive ? colors.warning : colors.navy}
          />
        </Press>
        {route?.id && (
          <Press
            accessibilityLabel="Abrir recorrido"
            onPress={() =>
              router.push(
                {
                  pathname: '/passenger/(tabs)/routes/[id]',
                  params: { id: route.id ?? '', code: route.code ?? '' },
                },
                // Put the planner beneath the trayecto's screen. Otherwise, "Viajar" would always
                // open this trayecto.
                { withAnchor: true },
              )
            }
            style={styles.action}
          >
            <Icon name="map-outline" size={21} color={colors.navy} />
          </Press>
        )}
      </View>
    </View>
  );
}

function Metric({ icon, value, label }: { icon: IconName; value: string; label: string }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.metric}>
      <Icon name={icon} size={16} color={colors.tealDark} />
      <Text numberOfLines={1} adjustsFontSizeToFit style={styles.value}>
        {value}
      </Text>
      <Text numberOfLines={2} style={styles.label}>
        {label}
      </Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => {
  const centred = { alignItems: 'center', justifyContent: 'center' } as const;
  return {
    panel: {
      ...bordered(c),
      gap: 12,
      padding: 14,
      borderRadius: radius.xl,
    },
    head: { flexDirection: 'row', alignItems: 'center', gap: 11 },
    tile: { ...centred, width: 48, height: 48, borderRadius: 15 },
    texts: { flex: 1, minWidth: 0, gap: 1 },
    eyebrow: { ...texts.eyebrow, color: c.muted },
    title: { ...texts.section, color: c.text },
    row: { flexDirection: 'row', alignItems: 'center', gap: 7 },
    route: { flexShrink: 1, ...texts.note, color: c.muted },
    close: { ...centred, width: 44, height: 44, alignSelf: 'flex-start', margin: -8 },
    // One row, or two with large text.
    metrics: { flexDirection: 'row', flexWrap: 'wrap', gap: 7 },
    metric: {
      flexGrow: 1,
      minWidth: 62,
      alignItems: 'center',
      gap: 2,
      paddingVertical: 9,
      paddingHorizontal: 3,
      borderRadius: radius.md,
      backgroundColor: c.surfaceAlt,
    },
    value: { fontFamily: fonts.black, fontSize: 14, color: c.text },
    label: { fontFamily: fonts.medium, fontSize: 10, textAlign: 'center', color: c.muted },
    caption: { flex: 1, ...texts.note, color: c.muted },
    dot: { width: 8, height: 8, borderRadius: 4 },
    occupancy: { ...texts.label, color: c.text },
    bar: { height: 7, marginTop: -5, borderRadius: 4, backgroundColor: c.line, overflow: 'hidden' },
    filled: { height: 7, borderRadius: 4 },
    note: { ...texts.note, lineHeight: 17, color: c.muted },
    actions: { flexDirection: 'row', gap: 8 },
    alert: { flex: 1 },
    action: {
      ...centred,
      width: 50,
      minHeight: 50,
      borderRadius: 14,
      borderWidth: 1,
      borderColor: c.line,
      backgroundColor: c.surfaceAlt,
    },
    favorite: { borderColor: c.warning, backgroundColor: c.warningSoft },
  };
});
