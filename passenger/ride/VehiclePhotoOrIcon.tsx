import { useState } from 'react';
import { Image, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';

import { Icon } from '@/core/ui/Icon';

import { accents } from './requestVisual';

interface Props {
  uri?: string;
  style?: StyleProp<ViewStyle>;
  /** Of the icon that stands in. */
  size: number;
}

/** The vehicle to look out for; a car while there is no picture of it. */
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
  // Under a navy car, so it is light in both themes.
  tile: {
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    backgroundColor: '#E2F2B7',
  },
});
