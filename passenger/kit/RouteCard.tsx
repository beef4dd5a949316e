import { useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

import { routeColor, routeTextColor, routeTint } from './routeColors';
import { StatusChip } from './StatusChip';

export interface RouteRow {
  id: string;
  code?: string;
  name?: string;
  color?: string;
  origin?: string;
  destination?: string;
  activeUnits?: number;
  etaLabel?: string;
}

export function RouteCard({ route }: { route: RouteRow }) {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  const color = routeColor(route.color);
  return (
    <Press
      onPress={() =>
        router.push({ pathname: '/passenger/(tabs)/routes/[id]', params: { id: route.id } })
      }
      style={[
        styles.card,
        {
          backgroundColor: routeTint(color),
          borderColor: `${color}55`,
          borderLeftColor: color,
        },
      ]}
    >
      <View style={[styles.code, { backgroundColor: color }]}>
        <Text style={[styles.codeText, { color: routeTextColor(color) }]}>{route.code}</Text>
      </View>
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.name}>
          {route.name}
        </Text>
        <Text numberOfLines={1} style={styles.ends}>
          {route.origin || 'Origen'} → {route.destination || 'Destino'}
        </Text>
        <View style={styles.foot}>
          <StatusChip tone="green" label={`${route.activeUnits ?? 0} activas`} />
          <Text style={styles.eta}>{route.etaLabel || 'Ver recorrido'}</Text>
        </View>
      </View>
      <Icon name="chevron-forward" size={18} color={colors.muted} />
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    padding: 12,
    marginBottom: 10,
    borderRadius: radius.lg,
    borderWidth: 1,
    borderLeftWidth: 5,
  },
  code: { minWidth: 46, paddingHorizontal: 8, paddingVertical: 9, borderRadius: radius.md },
  codeText: { fontFamily: fonts.black, fontSize: 13, textAlign: 'center' },
  texts: { flex: 1, minWidth: 0, gap: 3 },
  name: { ...texts.strong, color: c.text },
  ends: { ...texts.note, color: c.muted },
  foot: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 8 },
  eta: { fontFamily: fonts.bold, fontSize: 12, color: c.text },
}));
