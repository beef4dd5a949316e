import { View } from 'react-native';

import { useSideColors } from '@/core/theme/side';

import { Icon } from '../Icon';

interface Props {
  size: number;
  /**
   * Whether somebody from the staff is there, shown by the colour of a dot. Undefined shows no dot.
   */
  isPresent?: boolean;
}

/** The picture of Kelto's staff in conversations. */
export function StaffAvatar({ size, isPresent }: Props) {
  const { lime, onLime, green, muted, surface } = useSideColors();
  return (
    <View
      style={{
        width: size,
        height: size,
        borderRadius: size / 2,
        alignItems: 'center',
        justifyContent: 'center',
        backgroundColor: lime,
      }}
    >
      <Icon name="headset" size={size * 0.5} color={onLime} />
      {isPresent !== undefined && (
        <View
          testID={isPresent ? 'present' : 'absent'}
          style={{
            position: 'absolute',
            right: 0,
            bottom: 0,
            width: 12,
            height: 12,
            borderRadius: 6,
            borderWidth: 2,
            borderColor: surface,
            backgroundColor: isPresent ? green : muted,
          }}
        />
      )}
    </View>
  );
}
