import { useState } from 'react';
import { Image, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';

import { Icon } from '@/core/ui/Icon';

import { accents } from './requestVisual';

interface Props {
  uri?: string;
  style?: StyleProp<ViewStyle>;
  /** Size of the icon that stands in for a missing photo. */
  size: number;
}

/** The vehicle's photo, or a car icon if there is none. */
export function VehiclePhotoOrIcon({ uri, style, size }: Props) {
  const [failed, setFailed] = useState('');
  const hasPhoto = uri && failed !== uri;
  return (
    <View style={[styles.tile, style]}>
      {hasPhoto ? (
        <Image
          source={{ uri }}
          resizeMode="cover"
          style={StyleSheet.absoluteFill}
          onError={() => setFailed(uri)}
        />
      ) : (
        <Icon name="car-sport" size={size} color={accents.navy} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  // The icon on it is navy, so the tile is light in both themes.
  tile: {
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    backgroundColor: '#E2F2B7',
  },
});
