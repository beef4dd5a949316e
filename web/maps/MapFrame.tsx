import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { MAP_SOURCE } from '@/core/settings';
import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { useKeltoDriverTheme } from '@/core/theme/KeltoDriverThemeProvider';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { texts } from '@/core/ui/texts';
import { MapView } from '@/device/map';
import type { MapProps } from '@/device/map/types';

import { NIGHT_MAP_STYLE } from './nightStyle';

/** The driver's map by day and by night, or the reason why there is none. */
export function MapFrame({ onMapFailure, ...map }: Omit<MapProps, 'source'>) {
  const { styles } = useThemed(sheet);
  const { isDark } = useKeltoDriverTheme();
  const [failure, setFailure] = useState('');
  return (
    <View style={styles.frame}>
      <MapView
        source={MAP_SOURCE}
        style={StyleSheet.absoluteFill}
        accessibilityLabel="Mapa"
        customMapStyle={isDark ? NIGHT_MAP_STYLE : undefined}
        isDark={isDark}
        rotateEnabled={false}
        onMapFailure={(reason) => {
          setFailure(reason);
          onMapFailure?.(reason);
        }}
        {...map}
      />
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
    // The provider writes its own message on a map that it refuses.
    backgroundColor: c.surfaceAlt,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    padding: 24,
  },
  title: { ...texts.section, color: c.text },
  text: { ...texts.body, textAlign: 'center', color: c.muted },
}));
