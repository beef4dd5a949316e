import type { ComponentProps } from 'react';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';

import { AuthField } from './AuthField';

type Props = Omit<ComponentProps<typeof AuthField>, 'icon' | 'placeholder' | 'inputStyle'>;

/**
 * For the six-digit code from an e-mail. There is no `maxLength`: a pasted code with a space, such
 * as "123 456", would be cut off before the space is removed.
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
