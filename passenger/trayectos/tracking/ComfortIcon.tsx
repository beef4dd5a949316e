import { View } from 'react-native';

import { useColors } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';

/** Shows whether a vehicle has air conditioning, or nothing if that isn't known. */
export function ComfortIcon({ comfort, size }: { comfort?: string; size: number }) {
  const colors = useColors();
  if (comfort !== 'AIR' && comfort !== 'NO_AIR') return null;
  const isCooled = comfort === 'AIR';
  return (
    <View
      accessible
      accessibilityRole="image"
      accessibilityLabel={isCooled ? 'Con aire acondicionado' : 'Sin aire acondicionado'}
      style={{
        width: size,
        height: size,
        borderRadius: size / 2,
        alignItems: 'center',
        justifyContent: 'center',
        backgroundColor: isCooled ? colors.infoSoft : colors.sky,
      }}
    >
      <Icon
        name={isCooled ? 'snow' : 'leaf'}
        size={size * 0.62}
        color={isCooled ? colors.blueText : colors.tealDark}
      />
    </View>
  );
}
