import { type ReactNode, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { SafeDialogModal } from '@/core/ui/SafeDialogModal';
import { texts } from '@/core/ui/texts';
import { PROVIDER_GOOGLE } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';
import { KeltoMapPin } from '@/passenger/maps/KeltoMapPin';
import { MapView } from '@/passenger/maps/MapView';
import { Marker } from '@/passenger/maps/Marker';
import { Polyline } from '@/passenger/maps/Polyline';
import type { MapMiddle } from '@/passenger/maps/useMapCamera';

import { TripAlert } from './TripCard';

const SPAN = { latitudeDelta: 0.018, longitudeDelta: 0.018 };

interface Props {
  route: Coordinates[];
  center: Coordinates;
  color: string;
  busy: boolean;
  error: string;
  onChoose: (point: Coordinates) => void;
  onClose: () => void;
}

/**
 * Lets the passenger choose where to get off, by moving the map under a fixed pin. Screens load
 * this file lazily, because it imports the map's code.
 */
export default function StopPicker(props: Props) {
  const { route, color, busy, error, onChoose, onClose } = props;
  const { styles } = useThemed(sheet);
  // Keep the place where the map was opened, although the vehicle drives on meanwhile.
  const [start] = useState(props.center);
  const middle = useRef<MapMiddle>(null);
  const [hasMap, setHasMap] = useState(false);

  // Ask for the middle of the map only now. Its own events report it only once it has stopped
  // moving.
  async function choose() {
    onChoose((await middle.current?.()) ?? start);
  }

  return (
    <SafeDialogModal
      visible
      animationType="slide"
      contentOwnsInsets
      aria-label={TITLE}
      onRequestClose={() => !busy && onClose()}
    >
      <Page>
        <View style={styles.words}>
          <Text accessibilityRole="header" maxFontSizeMultiplier={1.4} style={styles.title}>
            {TITLE}
          </Text>
          <Text maxFontSizeMultiplier={1.4} style={styles.text}>
            El punto debe estar por delante del vehículo, sobre el trayecto autorizado.
          </Text>
        </View>
        <View style={styles.map}>
          <MapView
            provider={PROVIDER_GOOGLE}
            style={StyleSheet.absoluteFill}
            accessibilityLabel="Mapa para elegir el punto de bajada"
            initialRegion={{ ...start, ...SPAN }}
            middleRef={middle}
            rotateEnabled={false}
            showsMyLocationButton={false}
            onMapReady={() => setHasMap(true)}
          >
            <Polyline coordinates={route} strokeColor={color} strokeWidth={5} />
            <Marker
              markerKind="stop"
              coordinate={start}
              title="Ubicación inicial"
              anchor={{ x: 0.5, y: 0.9 }}
              tracksViewChanges={false}
            >
              <KeltoMapPin variant="origin" compact />
            </Marker>
          </MapView>
          <View pointerEvents="none" style={styles.middle}>
            <View style={styles.pin}>
              <KeltoMapPin variant="dropoff" />
              <View style={styles.tip} />
            </View>
          </View>
        </View>
        <View style={styles.foot}>
          {!!error && <TripAlert isFailure text={error} />}
          <Button
            large
            label={busy ? 'Enviando…' : 'Solicitar esta parada'}
            disabled={busy || !hasMap}
            onPress={() => void choose()}
          />
          <Button kind="quiet" label="Volver" disabled={busy} onPress={onClose} />
        </View>
      </Page>
    </SafeDialogModal>
  );
}

const TITLE = 'Mueve el mapa hasta el punto de bajada';

/** A component of its own, because a modal has its own insets. */
function Page({ children }: { children: ReactNode }) {
  const { styles } = useThemed(sheet);
  const { top, bottom } = useSafeAreaInsets();
  return (
    <View style={[styles.page, { paddingTop: top + 14, paddingBottom: bottom + 12 }]}>
      {children}
    </View>
  );
}

/** Where the pin's tip is, and the height of its picture, which continues below the tip. */
const PIN = { tip: 48, height: 54 };

const sheet = createThemedStyleSheet((c) => ({
  page: { flex: 1, gap: 12, backgroundColor: c.background },
  words: { gap: 4, paddingHorizontal: 16 },
  title: { ...texts.title, color: c.text },
  text: { ...texts.body, lineHeight: 18, color: c.muted },
  map: { flex: 1, minHeight: 0, backgroundColor: c.surfaceAlt },
  middle: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
  // Puts the pin's tip on the middle of the map.
  pin: { marginBottom: 2 * PIN.tip - PIN.height },
  // Marks the tip. The pin is navy in both themes, so on a dark map, nobody would see where it
  // points.
  tip: {
    position: 'absolute',
    top: PIN.tip - 3,
    alignSelf: 'center',
    width: 6,
    height: 6,
    borderRadius: 3,
    backgroundColor: c.accentText,
  },
  foot: { gap: 10, width: '100%', maxWidth: 560, alignSelf: 'center', paddingHorizontal: 16 },
}));
