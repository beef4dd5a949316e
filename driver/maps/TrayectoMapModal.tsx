import { type ComponentType, Suspense, useMemo } from 'react';
import { Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { CloseButton } from '@/core/ui/CloseButton';
import { Icon } from '@/core/ui/Icon';
import { SafeDialogModal } from '@/core/ui/SafeDialogModal';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import type { Region } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';
import { decodePolyline, trayectoRegion } from '@/driver/dispatch/trayectos/lines';
import { type Trayecto, trayectoDisplayEndpoints } from '@/driver/dispatch/trayectos/trayectos';

export interface TrayectoMapProps {
  /** The region that shows the whole line, with some room around it. */
  region: Region;
  line: Coordinates[];
  origin: string;
  destination: string;
}

interface Props {
  /** The map for phones or for browsers, which is loaded when it's first shown. */
  Map: ComponentType<TrayectoMapProps>;
  open: boolean;
  trayecto: Trayecto | null;
  /** How many units work on the trayecto now. */
  activeUnits: number;
  onClose: () => void;
}

/** Shows a trayecto's line on the map, before the driver chooses it. */
export function TrayectoMapModal({ Map, open, trayecto, activeUnits, onClose }: Props) {
  const { styles, colors } = useThemed(sheet);
  const line = useMemo(() => decodePolyline(trayecto?.polyline), [trayecto?.polyline]);
  const region = useMemo(() => trayectoRegion(trayecto), [trayecto]);
  const { origin, destination } = trayectoDisplayEndpoints(trayecto);
  const km = trayecto?.approximateDistanceKm;
  return (
    <SafeDialogModal
      visible={open}
      animationType="slide"
      presentationStyle="fullScreen"
      contentOwnsInsets
      aria-label={trayecto?.name ?? 'Trayecto'}
      onRequestClose={onClose}
    >
      <SafeAreaView style={styles.page}>
        <View style={styles.head}>
          <CloseButton onPress={onClose} />
          <View style={styles.words}>
            <Text style={styles.eyebrow}>{trayecto?.code || 'TRAYECTO'}</Text>
            <Text
              accessibilityRole="header"
              numberOfLines={1}
              adjustsFontSizeToFit
              minimumFontScale={0.7}
              maxFontSizeMultiplier={1.2}
              style={styles.title}
            >
              {trayecto?.name ?? 'Trayecto'}
            </Text>
          </View>
        </View>
        {region && line.length > 1 ? (
          <Suspense fallback={<Spinner size="large" color={colors.tealDark} style={styles.map} />}>
            <Map
              region={region}
              line={line}
              origin={trayecto?.origin || 'Origen'}
              destination={trayecto?.destination || 'Destino'}
            />
          </Suspense>
        ) : (
          <View style={[styles.map, styles.empty]}>
            <Icon name="map-outline" size={40} color={colors.muted} />
            <Text style={styles.emptyTitle}>Este trayecto aún no tiene línea</Text>
            <Text style={styles.emptyText}>Dibújalo desde Kelto Admin para verlo aquí.</Text>
          </View>
        )}
        <View style={styles.info}>
          <Text style={styles.eyebrow}>RECORRIDO</Text>
          <Text style={styles.ends}>
            {origin} ↔ {destination}
          </Text>
          <Text style={styles.meta}>
            {km != null && `${km.toFixed(1)} km aprox. · `}
            {activeUnits} unidades activas ahora
          </Text>
        </View>
      </SafeAreaView>
    </SafeDialogModal>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  page: { flex: 1, backgroundColor: c.bg },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 14 },
  words: { flex: 1, minWidth: 0 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { ...texts.title, color: c.text },
  map: { flex: 1 },
  empty: { alignItems: 'center', justifyContent: 'center', gap: 8, padding: 24 },
  emptyTitle: { ...texts.section, textAlign: 'center', color: c.text },
  emptyText: { ...texts.body, textAlign: 'center', color: c.muted },
  info: { gap: 4, padding: 18, backgroundColor: c.surface },
  ends: { fontFamily: fonts.black, fontSize: 18, lineHeight: 24, color: c.text },
  meta: { ...texts.body, color: c.muted },
}));
