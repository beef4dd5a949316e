import { type ReactNode, useEffect, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { MAP_SOURCE } from '@/core/settings';
import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { useKeltoDriverTheme } from '@/core/theme/KeltoDriverThemeProvider';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { texts } from '@/core/ui/texts';
import { MapView } from '@/device/map';
import type { MapCommands, Region } from '@/device/map/types';
import type { Point } from '@/domain/geometry';
import { anchoredCenter } from '@/driver/maps/geometry';

import { NIGHT_MAP_STYLE } from './nightStyle';

interface Props {
  center: Point;
  zoom: number;
  /** Degrees from north that are up on the map. */
  heading?: number;
  /** The map keeps the middle in sight; else it stays where a hand has left it. */
  follow?: boolean;
  /** Where the middle stands, as a share of the height from the top: below it, more of the road is seen. */
  anchor?: number;
  onExplore?: () => void;
  /** Whether the map can turn: else north is up, whatever the heading. */
  onTurnable?: (canTurn: boolean) => void;
  /** False while there is no map to look at. */
  onReady?: (isReady: boolean) => void;
  children?: ReactNode;
}

const SPAN = 0.04;

/** The driver's map in a browser: it follows a place until a hand moves it. */
export function WebMap({
  center,
  zoom,
  heading = 0,
  follow = true,
  anchor = 0.5,
  ...props
}: Props) {
  const { onExplore, onReady, onTurnable, children } = props;
  const { styles } = useThemed(sheet);
  const { isDark } = useKeltoDriverTheme();
  const map = useRef<MapCommands>(null);
  const [isDrawn, setDrawn] = useState(false);
  const [height, setHeight] = useState(0);
  const [failure, setFailure] = useState('');
  const [turns, setTurns] = useState(false);
  const canTurn = turns && failure === '';
  const up = canTurn ? heading : 0;
  const [first] = useState<Region>(() => ({
    latitude: center.lat,
    longitude: center.lng,
    latitudeDelta: SPAN,
    longitudeDelta: SPAN,
  }));

  const { lat, lng } = center;
  useEffect(() => {
    if (!isDrawn || !follow) return;
    const place = { latitude: lat, longitude: lng };
    const target = anchoredCenter(place, zoom, height, anchor, up);
    map.current?.moveCamera({ target, zoom, bearing: up, tilt: 0 });
  }, [isDrawn, follow, lat, lng, zoom, height, anchor, up]);

  const tell = useRef({ onReady, onTurnable });
  tell.current = { onReady, onTurnable };
  useEffect(() => {
    tell.current.onTurnable?.(canTurn);
  }, [canTurn]);
  const isReady = isDrawn && failure === '';
  useEffect(() => {
    tell.current.onReady?.(isReady);
    return () => tell.current.onReady?.(false);
  }, [isReady]);

  return (
    <View style={styles.frame}>
      <MapView
        ref={map}
        source={MAP_SOURCE}
        style={StyleSheet.absoluteFill}
        accessibilityLabel="Mapa"
        customMapStyle={isDark ? NIGHT_MAP_STYLE : undefined}
        initialRegion={first}
        zoomEnabled={!follow}
        rotateEnabled={false}
        turnable
        onTurnable={setTurns}
        onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
        onMapReady={() => setDrawn(true)}
        onMapFailure={setFailure}
        onPanDrag={onExplore}
        onRegionChangeComplete={(_region, { isGesture }) => isGesture && onExplore?.()}
      >
        {children}
      </MapView>
      {failure !== '' && (
        <View {...ANNOUNCED_ERROR} pointerEvents="none" style={styles.notice}>
          <Text style={styles.title}>Mapa no disponible</Text>
          <Text style={styles.text}>{failure}</Text>
        </View>
      )}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  frame: { flex: 1, overflow: 'hidden', backgroundColor: c.surfaceAlt },
  notice: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    padding: 24,
  },
  title: { ...texts.section, color: c.text },
  text: { ...texts.body, textAlign: 'center', color: c.muted },
}));
