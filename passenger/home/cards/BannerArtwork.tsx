import { Image } from 'expo-image';
import { useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { mediaUrl } from '@/core/ui/mediaUrl';
import { texts } from '@/core/ui/texts';

interface Props {
  imageUrl?: string | null;
  title?: string;
  /** Receives the picture's own size once it has loaded. */
  onSize: (address: string, width: number, height: number) => void;
}

/** The picture of a banner, or its title if there is none. */
export function BannerArtwork({ imageUrl, title, onSize }: Props) {
  const { styles, colors } = useThemed(sheet);
  const address = mediaUrl(imageUrl);
  const [failed, setFailed] = useState('');
  if (!/^https?:/i.test(address) || failed === address) {
    return (
      <View style={styles.placeholder}>
        <Icon name="car-sport" size={26} color={colors.lime} />
        <Text numberOfLines={2} style={styles.title}>
          {title || 'KELTO'}
        </Text>
      </View>
    );
  }
  return (
    <Image
      source={address}
      aria-hidden
      contentFit="contain"
      cachePolicy="memory-disk"
      onLoad={({ source }) => onSize(address, source.width, source.height)}
      onError={() => setFailed(address)}
      style={styles.picture}
    />
  );
}

const sheet = createThemedStyleSheet((c) => ({
  picture: { width: '100%', height: '100%', borderRadius: radius.lg },
  placeholder: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    padding: 12,
    borderRadius: radius.lg,
    backgroundColor: c.brandNavy,
  },
  title: { ...texts.strong, textAlign: 'center', color: c.white },
}));
