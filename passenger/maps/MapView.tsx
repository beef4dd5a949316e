import { useEffect, useMemo, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { MAP_SOURCE } from '@/core/settings';
import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { texts } from '@/core/ui/texts';
import { MapView as PlatformMap, PROVIDER_GOOGLE } from '@/device/map';
import type { MapCommands, MapProps, Region } from '@/device/map/types';
import { useKeltoTheme } from '@/passenger/kit/KeltoThemeProvider';

import { safeRegion } from './mapRegions';
import { CLEAN_MOBILITY_MAP_STYLE, DARK_MOBILITY_MAP_STYLE } from './mapStyles';
import { areaOf, ShownAreaContext } from './shownArea';
import { type CameraProps, useMapCamera } from './useMapCamera';

type Props = Omit<MapProps, 'ref' | 'source' | 'onMapFailure'> & CameraProps;

/**
 * The passengers' map, in the colours of their theme. It limits the regions that screens ask for to
 * the size of the town, and replaces invalid ones.
 */
export function MapView({
  cameraCommand,
  vehiclePointRef,
  middleRef,
  followVehicleId,
  followCoordinate,
  vehicleFollowRef,
  region,
  initialRegion,
  customMapStyle,
  onMapReady,
  onLayout,
  onRegionChangeComplete,
  children,
  ...platform
}: Props) {
  const { mode } = useKeltoTheme();
  const { styles } = useThemed(sheet);
  const [failure, setFailure] = useState('');
  const [attempt, setAttempt] = useState(0);
  const map = useRef<MapCommands>(null);
  const camera = useMapCamera(map, {
    cameraCommand,
    vehiclePointRef,
    middleRef,
    followVehicleId,
    followCoordinate,
    vehicleFollowRef,
  });

  const { reframe } = camera;
  const free = JSON.stringify(platform.mapPadding);
  const framedFor = useRef(free);
  useEffect(() => {
    if (framedFor.current !== free) reframe();
    framedFor.current = free;
  }, [reframe, free]);

  const asked = useSafeRegion(region);
  const begun = useSafeRegion(initialRegion);
  const first = useRef(begun).current;
  const shown = useRef<Region | null>(asked ?? begun ?? null);
  const [area] = useState(() => areaOf(() => shown.current));

  return (
    <View style={[styles.frame, platform.style]}>
      <PlatformMap
        {...platform}
        key={attempt}
        ref={map}
        source={MAP_SOURCE}
        provider={platform.provider ?? PROVIDER_GOOGLE}
        style={StyleSheet.absoluteFill}
        customMapStyle={
          customMapStyle ?? (mode === 'dark' ? DARK_MOBILITY_MAP_STYLE : CLEAN_MOBILITY_MAP_STYLE)
        }
        region={cameraCommand ? undefined : asked}
        initialRegion={cameraCommand ? first : begun}
        onMapReady={() => {
          camera.ready();
          onMapReady?.();
        }}
        onLayout={(event) => {
          onLayout?.(event);
          reframe();
        }}
        onPanDrag={() => {
          camera.touched();
          platform.onPanDrag?.();
        }}
        onRegionChangeComplete={(next, details) => {
          if (details.isGesture) camera.touched();
          shown.current = next;
          onRegionChangeComplete?.(next, details);
        }}
        onMapFailure={setFailure}
      >
        <ShownAreaContext value={area}>{children}</ShownAreaContext>
      </PlatformMap>
      {failure !== '' && (
        // The button works even if the screen has turned off touches on the map.
        <View {...ANNOUNCED_ERROR} pointerEvents="auto" style={styles.notice}>
          <Text style={styles.title}>Mapa no disponible</Text>
          <Text style={styles.text}>{failure}</Text>
          <Button
            kind="quiet"
            icon="refresh"
            label="Reintentar"
            onPress={() => {
              camera.lost();
              setFailure('');
              setAttempt(attempt + 1);
            }}
          />
        </View>
      )}
    </View>
  );
}

/** Returns the same object as long as its numbers stay the same. */
function useSafeRegion(region: Region | undefined): Region | undefined {
  const numbers = region && JSON.stringify(safeRegion(region));
  return useMemo(() => numbers && JSON.parse(numbers), [numbers]);
}

const sheet = createThemedStyleSheet((c) => ({
  frame: { overflow: 'hidden', backgroundColor: c.surfaceAlt },
  notice: {
    ...StyleSheet.absoluteFill,
    // The provider writes its own message on a map that it refuses.
    backgroundColor: c.surfaceAlt,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    padding: 24,
  },
  title: { ...texts.section, color: c.text },
  text: { ...texts.body, marginBottom: 6, textAlign: 'center', color: c.muted },
}));
