import { View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Spinner } from '@/core/ui/Spinner';

/** A placeholder in the shape of the page, so that nothing jumps when the data arrives. */
export function Waiting() {
  const { styles, colors } = useThemed(sheet);
  return (
    <View {...ANNOUNCED_NEWS} style={styles.page}>
      <View style={styles.hero}>
        <View style={styles.badge} />
        <View style={styles.words}>
          <View style={[styles.line, styles.short]} />
          <View style={styles.line} />
          <View style={[styles.line, styles.short]} />
        </View>
      </View>
      <View style={styles.block} />
      <View style={styles.block} />
      <Spinner size="large" color={colors.navy} />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  page: { gap: 12 },
  hero: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 15,
    padding: 17,
    borderRadius: 22,
    backgroundColor: c.surface,
  },
  badge: { width: 92, height: 92, borderRadius: 22, backgroundColor: c.line },
  words: { flex: 1, gap: 10 },
  line: { height: 14, borderRadius: 7, backgroundColor: c.line },
  short: { width: '60%' },
  block: { height: 94, borderRadius: 16, backgroundColor: c.surface },
}));
