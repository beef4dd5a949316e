import { useState } from 'react';
import { Image, type ImageSourcePropType, StyleSheet } from 'react-native';

import type { PreferredMode } from '@/core/session/preferredMode';
import { packageImage } from '@/device/package-image';

/** Tried in this order; null where this platform has none. */
const SOURCES: Record<PreferredMode, (ImageSourcePropType | null)[]> = {
  passenger: [
    packageImage.source('kelto_mode_passenger_native'),
    require('@/assets/kelto/modes/passenger-selector-static.png'),
    require('@/assets/kelto/modes/passenger-static.jpg'),
  ],
  driver: [
    packageImage.source('kelto_mode_driver_native'),
    require('@/assets/kelto/modes/driver-selector-static.png'),
    require('@/assets/kelto/modes/driver-static.jpg'),
  ],
};

const firstFrom = (mode: PreferredMode, index: number) =>
  SOURCES[mode].findIndex((source, each) => each >= index && source !== null);

interface Props {
  mode: PreferredMode;
  height: number;
  /** Called when the picture shows, or when none of its sources could be loaded. */
  onReady: (mode: PreferredMode) => void;
}

export function StaticModeArtwork({ mode, height, onReady }: Props) {
  const [index, setIndex] = useState(() => firstFrom(mode, 0));
  const source = SOURCES[mode][index];
  if (!source) return null;

  function tryNext(problem?: string) {
    console.warn(`[KELTO SELECTOR V9] ${mode} fuente ${index}: ${problem || 'Error de carga'}`);
    const next = firstFrom(mode, index + 1);
    setIndex(next);
    if (next < 0) onReady(mode);
  }

  return (
    <Image
      key={index}
      source={source}
      role="img"
      accessibilityLabel={mode === 'passenger' ? 'Pasajero Kelto' : 'Conductor Kelto'}
      resizeMode="contain"
      fadeDuration={0}
      onLoad={() => onReady(mode)}
      onError={({ nativeEvent }) => tryNext(nativeEvent?.error)}
      style={[styles.picture, { height }]}
    />
  );
}

const styles = StyleSheet.create({
  picture: { width: '100%' },
});
