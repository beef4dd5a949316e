import { useState } from 'react';
import { Image, type ImageStyle, type StyleProp } from 'react-native';

import { Icon } from '@/core/ui/Icon';

import { accents } from './requestVisual';

interface Props {
  uri?: string;
  style?: StyleProp<ImageStyle>;
  /** Of the icon that stands in. */
  size: number;
}

/** The vehicle to look out for; a car while there is no picture of it. */
export function VehiclePhotoOrIcon({ uri, style, size }: Props) {
  const [failed, setFailed] = useState('');
  if (!uri || failed === uri) return <Icon name="car-sport" size={size} color={accents.navy} />;
  return <Image source={{ uri }} resizeMode="cover" style={style} onError={() => setFailed(uri)} />;
}
