import type { ComponentProps } from 'react';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';

import { AuthField } from './AuthField';

type Props = Omit<ComponentProps<typeof AuthField>, 'icon' | 'placeholder' | 'inputStyle'>;

/**
 * For the six digits of a mailed code. Without `maxLength`, which would cut a pasted "123 456" before
 * the blank is removed.
 */
export function CodeField(props: Props) {
  const { styles } = useThemed(sheet);
  return (
    <AuthField
      {...props}
      icon="keypad-outline"
      placeholder="000000"
      keyboardType="number-pad"
      inputStyle={styles.digits}
    />
  );
}

const sheet = createThemedStyleSheet(() => ({
  digits: { fontFamily: fonts.bold, fontSize: 21, letterSpacing: 7, textAlign: 'center' },
}));
