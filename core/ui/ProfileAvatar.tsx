import { Image } from 'expo-image';
import { useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, shadow, useThemed } from '@/core/theme/passengerTheme';

import { mediaUrl } from './mediaUrl';

interface Props {
  name?: string | null;
  uri?: string | null;
  size?: number;
}

/** A person's picture, or the first letter of the name. */
export function ProfileAvatar({ name, uri, size = 92 }: Props) {
  const { styles } = useThemed(sheet);
  const address = mediaUrl(uri);
  // The address that failed to load. It is tried again after another one was shown.
  const [failed, setFailed] = useState('');
  if (failed && failed !== address) setFailed('');
  const round = { width: size, height: size, borderRadius: size / 2 };
  return (
    <View style={[styles.circle, round]}>
      {address && address !== failed ? (
        <Image
          source={address}
          aria-hidden
          contentFit="cover"
          onError={() => setFailed(address)}
          style={styles.picture}
        />
      ) : (
        <Text style={[styles.letter, { fontSize: Math.round(size * 0.34) }]}>
          {(Array.from(name?.trim() ?? '')[0] ?? 'U').toUpperCase()}
        </Text>
      )}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  circle: {
    ...shadow,
    overflow: 'hidden',
    borderWidth: 4,
    borderColor: c.white,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.teal,
    // The ring is white in both themes.
    __keltoFixedColors: true,
  },
  picture: { width: '100%', height: '100%' },
  letter: { fontFamily: fonts.black, color: c.white },
}));
