import type { ComponentProps } from 'react';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';

import { AuthField } from './AuthField';

interface Props extends Omit<ComponentProps<typeof AuthField>, 'icon' | 'rightAction'> {
  icon?: ComponentProps<typeof AuthField>['icon'];
  isShown: boolean;
  /**
   * Without it, the field has no eye button, and another field decides whether its text is shown.
   */
  onToggle?: () => void;
}

export function PasswordField({
  icon = 'lock-closed-outline',
  isShown,
  onToggle,
  ...field
}: Props) {
  const { styles, colors } = useThemed(sheet);
  return (
    <AuthField
      {...field}
      icon={icon}
      secureTextEntry={!isShown}
      autoCapitalize="none"
      autoCorrect={false}
      rightAction={
        onToggle && (
          <Press
            accessibilityLabel={isShown ? 'Ocultar contraseña' : 'Mostrar contraseña'}
            onPress={onToggle}
            style={styles.eye}
          >
            <Icon
              name={isShown ? 'eye-off-outline' : 'eye-outline'}
              size={21}
              color={colors.muted}
            />
          </Press>
        )
      }
    />
  );
}

const sheet = createThemedStyleSheet(() => ({
  // The touch area is as large as a thumb and reaches the edge of the field.
  eye: { padding: 13, marginRight: -13 },
}));
