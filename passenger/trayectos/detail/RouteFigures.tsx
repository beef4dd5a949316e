/*
 * Reduces a route to four tiles: boarding zones, vehicles, distance and duration. The counts come
 * straight from the caller, while distance and duration each take the first source that has a
 * value. A figure that can't be given shows a dash, so the row keeps its four tiles.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon, type IconName } from '@/core/ui/Icon';

import type { RouteAnswer } from './useRouteDetail';

interface Props {
  route: RouteAnswer;
  stops: RouteAnswer['stops'];
  unitCount: number;
  /**
   * Length of the drawn line, used only if the route states no distance of its own.
   */
  lineKm: number;
}

/** The trayecto in four figures. */
export function RouteFigures({ route, stops, unitCount, lineKm }: Props) {
  const { styles } = useThemed(sheet);
  // `??` stops at the first value that isn't null or undefined. With neither distance stated and a
  // line of 12.34 km, the tile reads `12.3 km`. A plain 0 is accepted here but shown as a dash
  // below.
  const distance = route.distanceKmConfigured ?? route.distanceKm ?? lineKm;
  // Without a stated duration, the last stop that has an estimate gives it: 4, null, 11, null
  // yields 11. This relies on the stops being in travel order. With no estimates at all, the
  // result is `undefined` and the tile shows a dash.
  const minutes =
    route.durationMinutes ??
    stops
      .map(({ etaMinutes }) => etaMinutes)
      .filter((eta) => eta != null)
      .at(-1);
  return (
    <View style={styles.figures}>
      <RouteStat icon="location" value={`${stops.length}`} label="zonas" />
      <RouteStat icon="bus" value={`${unitCount}`} label="unidades" />
      <RouteStat
        icon="map"
        value={distance ? `${Number(distance).toFixed(1)} km` : '—'}
        label="recorrido"
      />
      <RouteStat icon="time" value={minutes ? `${minutes} min` : '—'} label="duración" />
    </View>
  );
}

interface StatProps {
  icon: IconName;
  value: string;
  label: string;
}

/**
 * `accessible` joins the tile into one element, so a screen reader says "12.3 km recorrido" at
 * once instead of stopping at value and label separately.
 */
export function RouteStat({ icon, value, label }: StatProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View accessible accessibilityLabel={`${value} ${label}`} style={styles.tile}>
      <View style={styles.icon}>
        <Icon name={icon} size={16} color={colors.tealDark} />
      </View>
      <Text numberOfLines={1} adjustsFontSizeToFit style={styles.value}>
        {value}
      </Text>
      <Text numberOfLines={1} style={styles.label}>
        {label}
      </Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  // One row, or two with large text.
  figures: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 12 },
  tile: {
    ...bordered(c),
    flexGrow: 1,
    minWidth: 72,
    alignItems: 'center',
    gap: 3,
    paddingVertical: 11,
    paddingHorizontal: 4,
    borderRadius: radius.lg,
  },
  icon: {
    width: 30,
    height: 30,
    borderRadius: 10,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.sky,
  },
  value: { fontFamily: fonts.black, fontSize: 15, color: c.text },
  label: { fontFamily: fonts.medium, fontSize: 11, color: c.muted },
}));
