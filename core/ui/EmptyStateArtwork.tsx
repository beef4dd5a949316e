import { Image } from 'expo-image';
import { View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';

const BANNERS = {
  routes: require('@/assets/passenger/banners/rutas-proximas.png'),
  stops: require('@/assets/passenger/banners/paradas-cercanas.png'),
  units: require('@/assets/passenger/banners/unidades-en-movimiento.png'),
};

export type ArtworkKind = keyof typeof BANNERS;

export function EmptyStateArtwork({
  kind,
  compact = false,
}: {
  kind: ArtworkKind;
  compact?: boolean;
}) {
  const { styles } = useThemed(sheet);
  return (
    <View style={[styles.frame, { aspectRatio: compact ? 2.75 : 2.4 }]}>
      <Image
        source={BANNERS[kind]}
        aria-hidden
        accessibilityIgnoresInvertColors
        contentFit="cover"
        style={styles.picture}
      />
    </View>
  );
}

const sheet = createThemedStyleSheet(() => ({
  frame: {
    width: '100%',
    overflow: 'hidden',
    borderRadius: radius.md,
    backgroundColor: '#EAF7FA',
    __keltoFixedColors: true,
  },
  picture: { width: '100%', height: '100%' },
}));
