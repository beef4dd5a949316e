/*
 * Draws the brand path as a square SVG in one colour, hidden from screen readers. The path is laid
 * out in a 512-unit box, so `size` only scales it.
 */
import { type StyleProp, View, type ViewStyle } from 'react-native';
import Svg, { Path } from 'react-native-svg';

import { KELTO_MARK_PATH } from '@/assets/brand/markPath';

interface Props {
  size?: number;
  color?: string;
  style?: StyleProp<ViewStyle>;
}

export function KeltoBrandMark({ size = 24, color = '#071E46', style }: Props) {
  return (
    <View aria-hidden style={[{ width: size, height: size }, style]}>
      <Svg width={size} height={size} viewBox="0 0 512 512">
        <Path d={KELTO_MARK_PATH} fill={color} fillRule="evenodd" />
      </Svg>
    </View>
  );
}
