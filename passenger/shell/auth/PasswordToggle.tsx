import { Pressable } from 'react-native';

import { colors } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';

interface Props {
  isShown: boolean;
  onToggle: () => void;
}

/** Stands in a password field. */
export function PasswordToggle({ isShown, onToggle }: Props) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={isShown ? 'Ocultar contraseña' : 'Mostrar contraseña'}
      hitSlop={10}
      onPress={onToggle}
    >
      <Icon name={isShown ? 'eye-off-outline' : 'eye-outline'} size={21} color={colors.muted} />
    </Pressable>
  );
}
