import { Image } from 'expo-image';
import { useEffect, useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';

import { UNTIL_DRAWN_MS } from './MapArtwork';

/** The point of the artwork that stands on the passenger's position: the tip below the picture. */
export const PASSENGER_TIP = { x: 0.5, y: 0.858 };

interface Props {
  avatarUrl?: string | null;
  avatarInitial?: string;
  onReady: () => void;
}

/** The passenger on a map, with their own picture. */
export function PassengerArtwork({ avatarUrl, avatarInitial, onReady }: Props) {
  const { styles } = useThemed(sheet);
  // The picture that has loaded or failed. A new URL starts over.
  const [settled, setSettled] = useState<{ url: string; failed: boolean } | null>(null);
  const isSettled = !avatarUrl || settled?.url === avatarUrl;
  const hasPicture = avatarUrl && !(isSettled && settled?.failed);

  useEffect(() => {
    if (!isSettled) return undefined;
    const timer = setTimeout(onReady, UNTIL_DRAWN_MS);
    return () => clearTimeout(timer);
  }, [isSettled, onReady]);

  return (
    <View pointerEvents="none" style={styles.canvas}>
      <View style={styles.halo} />
      <View style={styles.pointer} />
      <View style={styles.ring}>
        <View style={styles.face}>
          <Text style={styles.initial}>{(avatarInitial || 'U').charAt(0).toUpperCase()}</Text>
          {hasPicture && (
            <Image
              source={avatarUrl}
              aria-hidden
              contentFit="cover"
              cachePolicy="memory-disk"
              priority="high"
              transition={0}
              style={styles.picture}
              onLoad={() => setSettled({ url: avatarUrl, failed: false })}
              onError={() => setSettled({ url: avatarUrl, failed: true })}
            />
          )}
        </View>
      </View>
      <View style={styles.tip} />
    </View>
  );
}

const sheet = createThemedStyleSheet(() => ({
  canvas: { width: 88, height: 112, alignItems: 'center' },
  halo: {
    position: 'absolute',
    top: 4,
    width: 72,
    height: 72,
    borderRadius: 36,
    backgroundColor: 'rgba(182, 240, 0, 0.18)',
  },
  ring: {
    position: 'absolute',
    top: 10,
    width: 60,
    height: 60,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 3,
    borderColor: '#B6F000',
    borderRadius: 30,
    backgroundColor: '#071E46',
  },
  face: {
    width: 48,
    height: 48,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    borderRadius: 24,
    backgroundColor: '#0757E8',
  },
  initial: { fontFamily: fonts.black, fontSize: 20, color: '#FFFFFF' },
  picture: { position: 'absolute', width: 48, height: 48 },
  pointer: {
    position: 'absolute',
    top: 66,
    width: 18,
    height: 18,
    transform: [{ rotate: '45deg' }],
    backgroundColor: '#071E46',
  },
  tip: {
    position: 'absolute',
    top: 88,
    width: 11,
    height: 11,
    borderWidth: 2,
    borderColor: '#071E46',
    borderRadius: 6,
    backgroundColor: '#B6F000',
  },
}));
