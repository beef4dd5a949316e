import { Text } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';

/** The error message for the field above it. */
export function FieldError({ text }: { text?: string }) {
  const { styles } = useThemed(sheet);
  if (!text) return null;
  return (
    <Text {...ANNOUNCED_ERROR} style={styles.text}>
      {text}
    </Text>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  text: { fontFamily: fonts.regular, fontSize: 10, color: c.danger },
}));
