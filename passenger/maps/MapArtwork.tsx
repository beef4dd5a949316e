import { Asset } from 'expo-asset';
import { useEffect, useState } from 'react';
import { Image, StyleSheet, View } from 'react-native';

import { type ArtworkKey, MAP_ARTWORK } from './vehicleArtwork';

/**
 * How long to wait after a picture has loaded until it is drawn. Only then can the map take its
 * snapshot of the marker.
 */
export const UNTIL_DRAWN_MS = 300;

const USUAL: ArtworkKey[] = ['live', 'live-selected', 'stale', 'stale-selected'];
let hasUsual = false;

/**
 * Loads the usual pictures early. Browsers load a picture only when it is first shown, but the one
 * for stale vehicles is needed just when the connection is lost.
 */
function fetchUsual(): void {
  if (hasUsual) return;
  hasUsual = true;
  for (const key of USUAL) {
    Image.prefetch(Asset.fromModule(MAP_ARTWORK[key]).uri).catch(() => undefined);
  }
}

interface Props {
  artwork: ArtworkKey;
  small?: boolean;
  onReady: () => void;
}

/**
 * A vehicle or the passenger's dot on a map. Until the picture has loaded, a plain shape stands in
 * for it.
 */
export function MapArtwork({ artwork, small = false, onReady }: Props) {
  const [state, setState] = useState<'loading' | 'loaded' | 'failed'>('loading');
  const isPassenger = artwork === 'passenger';

  useEffect(() => {
    if (state === 'loading') return undefined;
    const timer = setTimeout(onReady, UNTIL_DRAWN_MS);
    return () => clearTimeout(timer);
  }, [state, onReady]);

  return (
    <View
      pointerEvents="none"
      style={[isPassenger ? styles.dotCanvas : styles.vehicleCanvas, small && styles.small]}
    >
      {state !== 'loaded' && <View style={isPassenger ? styles.dot : styles.vehicle} />}
      {state !== 'failed' && (
        <Image
          source={MAP_ARTWORK[artwork]}
          resizeMode="contain"
          fadeDuration={0}
          style={styles.picture}
          onLoad={() => {
            setState('loaded');
            fetchUsual();
          }}
          onError={() => setState('failed')}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  vehicleCanvas: { width: 48, height: 62, alignItems: 'center', justifyContent: 'center' },
  // Only the picture shrinks. The touch area stays the same.
  small: { transform: [{ scale: 0.4 }] },
  dotCanvas: { width: 36, height: 36, alignItems: 'center', justifyContent: 'center' },
  vehicle: {
    width: 17,
    height: 30,
    borderWidth: 2,
    borderColor: '#B6F000',
    borderRadius: 5,
    backgroundColor: '#071E46',
  },
  dot: {
    width: 18,
    height: 18,
    borderWidth: 2,
    borderColor: '#FFFFFF',
    borderRadius: 9,
    backgroundColor: '#0757E8',
  },
  picture: { ...StyleSheet.absoluteFill, width: '100%', height: '100%' },
});
