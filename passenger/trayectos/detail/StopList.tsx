import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { Card } from '@/core/ui/Card';
import { texts } from '@/core/ui/texts';
import { routeTextColor } from '@/passenger/kit/routeColors';

import type { RouteAnswer } from './useRouteDetail';

type Stop = RouteAnswer['stops'][number];

/** The zones of a trayecto, like beads on a string. */
export function StopList({ stops, color }: { stops: Stop[]; color: string }) {
  const { styles } = useThemed(sheet);
  return (
    <Card style={styles.list}>
      {stops.map((stop, index) => {
        const isLast = index === stops.length - 1;
        return (
          <View key={stop.id} style={styles.row}>
            <View style={styles.rail}>
              <View style={[styles.disc, { backgroundColor: color }]}>
                <Text style={[styles.number, { color: routeTextColor(color) }]}>{index + 1}</Text>
              </View>
              {!isLast && <View style={[styles.string, { backgroundColor: color }]} />}
            </View>
            <View style={[styles.texts, isLast && styles.last]}>
              <Text style={styles.name}>{stop.name}</Text>
              <Text style={styles.place}>{stop.address || placeInWords(index, isLast)}</Text>
            </View>
            {stop.etaMinutes != null && <Text style={styles.eta}>{`+${stop.etaMinutes} min`}</Text>}
          </View>
        );
      })}
    </Card>
  );
}

function placeInWords(index: number, isLast: boolean): string {
  if (index === 0) return 'Inicio del recorrido';
  return isLast ? 'Zona de referencia del trayecto' : `Zona ${index + 1}`;
}

const sheet = createThemedStyleSheet((c) => ({
  list: { paddingVertical: 14 },
  row: { flexDirection: 'row', gap: 12 },
  rail: { alignItems: 'center', width: 28 },
  disc: {
    width: 28,
    height: 28,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
  },
  number: { fontFamily: fonts.black, fontSize: 13 },
  string: { flex: 1, width: 3, marginVertical: 2, borderRadius: 2, opacity: 0.35 },
  texts: { flex: 1, minWidth: 0, gap: 1, paddingTop: 4, paddingBottom: 16 },
  last: { paddingBottom: 0 },
  name: { ...texts.strong, color: c.text },
  place: { ...texts.note, color: c.muted },
  eta: {
    alignSelf: 'flex-start',
    marginTop: 4,
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: radius.pill,
    overflow: 'hidden',
    fontFamily: fonts.bold,
    fontSize: 11,
    color: c.tealDark,
    backgroundColor: c.sky,
  },
}));
