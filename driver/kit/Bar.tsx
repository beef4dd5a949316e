import { View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';

/**
 * A progress bar, filled from 0 to 1. Screen readers skip it, since the text beside it says the
 * same.
 */
export function Bar({ filled, color }: { filled: number; color?: string }) {
  const { styles } = useThemed(sheet);
  const share = Math.min(1, Math.max(0, filled || 0));
  return (
    <View aria-hidden style={styles.track}>
      <View
        style={[styles.fill, { width: `${share * 100}%` }, !!color && { backgroundColor: color }]}
      />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  track: { height: 8, borderRadius: 4, overflow: 'hidden', backgroundColor: c.line },
  fill: { height: '100%', borderRadius: 4, backgroundColor: c.lime },
}));
