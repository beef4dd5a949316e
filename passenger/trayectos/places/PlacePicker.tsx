import { useIsFocused, useLocalSearchParams, useNavigation, useRouter } from 'expo-router';
import { lazy, Suspense, useRef, useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { useAction } from '@/core/tools/useAction';
import { useWayBack } from '@/core/tools/useWayBack';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { IconButton } from '@/core/ui/IconButton';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import { pointParam } from '@/passenger/kit/routeParams';
import { Screen } from '@/passenger/kit/Screen';
import { DEFAULT_REGION } from '@/passenger/maps/mapRegions';
import { resolvePlaceLabel } from '@/passenger/maps/resolvePlaceLabel';
import type { MapMiddle } from '@/passenger/maps/useMapCamera';

import { modeOf, type PickerParams, placeReturn } from './placeReturn';

const PickerMap = lazy(() => import('./PickerMap'));

const MODES = {
  origin: {
    eyebrow: 'PUNTO DE RECOGIDA',
    title: '¿Dónde te recogemos?',
    badge: 'Recogida Kelto',
    badgeIcon: 'navigate-circle',
    pin: 'person',
    button: 'Usar este punto de recogida',
    unnamed: 'Punto de recogida',
  },
  destination: {
    eyebrow: 'DESTINO',
    title: 'Elige tu destino',
    badge: 'Destino Kelto',
    badgeIcon: 'location',
    pin: 'flag',
    button: 'Usar este destino',
    unnamed: 'Destino seleccionado',
  },
} as const;

/**
 * Chooses the point under a fixed pin. The tabs keep their screens open, so every visit starts
 * afresh.
 */
export function PlacePicker() {
  const params = useLocalSearchParams<PickerParams>();
  return useIsFocused() && <Picker key={JSON.stringify(params)} params={params} />;
}

function Picker({ params }: { params: PickerParams }) {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  const screen = useNavigation();
  const goBack = useWayBack('/passenger/(tabs)');
  const { busy, error, run } = useAction();
  const mode = modeOf(params);
  const look = MODES[mode];
  const start = pointParam(params.lat, params.lng) ?? {
    latitude: DEFAULT_REGION.latitude,
    longitude: DEFAULT_REGION.longitude,
  };
  const middle = useRef<MapMiddle>(null);
  // Until the map is there, the passenger can't see what lies under the pin.
  const [hasMap, setHasMap] = useState(false);

  const choose = () =>
    run(async () => {
      // Ask the map now: it reports its region only once it has stopped moving.
      const chosen = await middle.current?.();
      if (!chosen) throw new Error();
      const label = await resolvePlaceLabel(chosen, look.unnamed);
      if (screen.isFocused()) router.replace(placeReturn(params, chosen, label));
    }, 'No pudimos usar ese punto.');

  return (
    <Screen scroll={false} fill edgeToEdge>
      <View style={styles.head}>
        <IconButton icon="arrow-back" label="Volver" onPress={goBack} />
        <View style={styles.texts}>
          <Text style={styles.eyebrow}>{look.eyebrow}</Text>
          <Text accessibilityRole="header" maxFontSizeMultiplier={1.3} style={styles.title}>
            {look.title}
          </Text>
          <Text maxFontSizeMultiplier={1.3} style={styles.text}>
            Mueve el mapa hasta colocar el pin exactamente donde lo necesitas.
          </Text>
        </View>
      </View>

      <View style={styles.map}>
        <Suspense fallback={<Spinner color={colors.tealDark} style={styles.loading} />}>
          <PickerMap start={start} middleRef={middle} onReady={() => setHasMap(true)} />
        </Suspense>
        <View pointerEvents="none" style={styles.middle}>
          <View style={styles.pin}>
            <View
              style={[
                styles.disc,
                { backgroundColor: mode === 'origin' ? colors.navyLight : colors.brandNavy },
              ]}
            >
              <Icon name={look.pin} size={22} color={colors.white} />
            </View>
            <View
              style={[
                styles.tip,
                { borderTopColor: mode === 'origin' ? colors.navyLight : colors.navy },
              ]}
            />
          </View>
        </View>
        <View pointerEvents="none" style={styles.badge}>
          <Icon name={look.badgeIcon} size={16} color={colors.tealDark} />
          <Text style={styles.badgeText}>{look.badge}</Text>
        </View>
      </View>

      <View style={styles.foot}>
        {error !== '' && (
          <View {...ANNOUNCED_ERROR} style={styles.problem}>
            <Icon name="warning" size={18} color={colors.danger} />
            <Text style={styles.problemText}>{error}</Text>
          </View>
        )}
        <Button
          large
          icon="checkmark-circle"
          label={busy ? 'Ubicando punto…' : look.button}
          disabled={busy || !hasMap}
          onPress={() => void choose()}
        />
      </View>
    </Screen>
  );
}

const PIN = { disc: 48, tip: 13 };

const sheet = createThemedStyleSheet((c) => ({
  head: { flexDirection: 'row', gap: 12, paddingHorizontal: 16, paddingBottom: 14 },
  texts: { flex: 1, gap: 2 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { ...texts.title, color: c.text },
  text: { ...texts.note, lineHeight: 17, color: c.muted },
  map: { flex: 1, minHeight: 0, backgroundColor: c.surfaceAlt },
  loading: { flex: 1 },
  middle: {
    position: 'absolute',
    top: 0,
    right: 0,
    bottom: 0,
    left: 0,
    alignItems: 'center',
    justifyContent: 'center',
  },
  // The margin equals the pin's height, so that its tip points at the middle of the map.
  pin: { alignItems: 'center', marginBottom: PIN.disc + PIN.tip - 2 },
  disc: {
    width: PIN.disc,
    height: PIN.disc,
    borderRadius: PIN.disc / 2,
    borderWidth: 3,
    borderColor: '#FFFFFF',
    alignItems: 'center',
    justifyContent: 'center',
    __keltoFixedColors: true,
  },
  tip: {
    width: 0,
    height: 0,
    marginTop: -2,
    borderLeftWidth: 8,
    borderRightWidth: 8,
    borderTopWidth: PIN.tip,
    borderLeftColor: 'transparent',
    borderRightColor: 'transparent',
  },
  badge: {
    position: 'absolute',
    top: 12,
    left: 12,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: radius.pill,
    backgroundColor: c.surface,
  },
  badgeText: { fontFamily: fonts.bold, fontSize: 12, color: c.text },
  foot: { gap: 10, paddingHorizontal: 16, paddingTop: 14, paddingBottom: 12 },
  problem: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    padding: 11,
    borderRadius: radius.md,
    backgroundColor: c.dangerSoft,
  },
  problemText: { flex: 1, ...texts.note, color: c.text },
}));
