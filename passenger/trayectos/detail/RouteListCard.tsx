import { useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { displayedNumber } from '@/core/tools/rows';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { PublishedRoute } from '@/domain/corridors';
import { routeColor, routeSolidTint, routeTextColor } from '@/passenger/kit/routeColors';

interface Props {
  route: Pick<PublishedRoute, 'id' | 'code' | 'name'> & Partial<PublishedRoute>;
  favorite: boolean;
  favoritePending: boolean;
  onFavorite: () => void;
}

const SHOWN_SECTORS = 2;

/** A trayecto in a list. No screen uses this. */
export function RouteListCard({ route, favorite, favoritePending, onFavorite }: Props) {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  const { id, code, name, origin, destination, distanceKm, durationMinutes } = route;
  const color = routeColor(route.color);
  const ink = routeTextColor(color);
  const units = displayedNumber(route.activeUnits) ?? 0;
  const sectors = (route.sectors ?? []).filter(Boolean);
  const more = sectors.length - SHOWN_SECTORS;
  const chips = [...sectors.slice(0, SHOWN_SECTORS), ...(more > 0 ? [`+${more}`] : [])];
  const figures = [
    distanceKm != null && `${distanceKm.toFixed(1)} km`,
    Boolean(durationMinutes) && `${durationMinutes} min`,
  ].filter(Boolean);
  return (
    // The colours of a trayecto need a light surface, even in the dark theme.
    <View
      style={[
        styles.card,
        { backgroundColor: routeSolidTint(color, 0.1), borderColor: routeSolidTint(color, 0.34) },
      ]}
    >
      <View style={[styles.stripe, { backgroundColor: color }]} />
      <Press
        onPress={() =>
          router.push({ pathname: '/passenger/(tabs)/routes/[id]', params: { id, code } })
        }
        style={styles.body}
      >
        <View style={[styles.code, { backgroundColor: color }]}>
          <Icon name="bus" size={20} color={ink} />
          <Text style={[styles.eyebrow, { color: ink }]}>TRAYECTO</Text>
          <Text numberOfLines={2} adjustsFontSizeToFit style={[styles.codeText, { color: ink }]}>
            {code}
          </Text>
        </View>
        <View style={styles.texts}>
          <Text numberOfLines={2} style={styles.name}>
            {name}
          </Text>
          <Text numberOfLines={1} style={styles.line}>
            {`ORIGEN ${origin || 'Origen por definir'}`}
          </Text>
          <Text numberOfLines={1} style={styles.line}>
            {`DESTINO ${destination || 'Destino por definir'}`}
          </Text>
          {chips.length > 0 && <Text style={styles.line}>{chips.join(' · ')}</Text>}
          <Text style={[styles.units, units === 0 && styles.none]}>
            {units === 0 ? 'Sin unidades' : `${units} ${units === 1 ? 'unidad' : 'unidades'}`}
            {figures.map((figure) => ` · ${figure}`)}
          </Text>
        </View>
      </Press>
      <Press
        accessibilityLabel={favorite ? 'Quitar de favoritos' : 'Guardar en favoritos'}
        disabled={favoritePending}
        onPress={onFavorite}
        style={styles.favorite}
      >
        <Icon
          name={favorite ? 'heart' : 'heart-outline'}
          size={22}
          color={favorite ? colors.danger : color}
        />
      </Press>
    </View>
  );
}

const INK = { __keltoFixedColors: true, color: '#0B2441' } as const;

const sheet = createThemedStyleSheet(() => ({
  card: { overflow: 'hidden', borderRadius: radius.lg, borderWidth: 1 },
  stripe: { height: 5 },
  body: { flexDirection: 'row', gap: 12, padding: 12, paddingRight: 50 },
  code: { width: 82, alignItems: 'center', gap: 3, padding: 9, borderRadius: radius.md },
  eyebrow: { ...texts.eyebrow },
  codeText: { fontFamily: fonts.black, fontSize: 16, textAlign: 'center' },
  texts: { flex: 1, minWidth: 0, gap: 3 },
  name: { ...texts.strong, ...INK },
  line: { ...texts.note, ...INK },
  units: { ...texts.label, __keltoFixedColors: true, color: '#156B4D' },
  none: { __keltoFixedColors: true, color: '#5A6B7F' },
  favorite: {
    position: 'absolute',
    top: 8,
    right: 4,
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
  },
}));
