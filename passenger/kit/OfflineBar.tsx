import { useEffect, useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { ageOf } from '@/core/tools/ageOf';
import { useConnected } from '@/core/tools/useConnected';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';

/**
 * How long the connection must be lost before the bar appears. In shorter gaps, it would only push
 * the page down and back.
 */
const PATIENCE_MS = 3000;
/**
 * The largest font scale. With larger text, the bar would leave too little room for a page that
 * scrolls below it.
 */
const LARGEST = 1.3;
/**
 * When the connection was lost. All screens share it, so that a new one shows the bar without
 * another wait.
 */
let cutAt: number | null = null;

export function OfflineBar() {
  const { styles, colors } = useThemed(sheet);
  const connected = useConnected();
  const isOffline = connected === false;
  const [isLong, setIsLong] = useState(false);
  useEffect(() => {
    if (connected) cutAt = null;
    if (!isOffline) return undefined;
    cutAt ??= Date.now();
    const timer = setTimeout(() => setIsLong(true), Math.max(0, PATIENCE_MS - ageOf(cutAt)));
    return () => {
      clearTimeout(timer);
      setIsLong(false);
    };
  }, [connected, isOffline]);
  if (!isOffline || !isLong) return null;
  return (
    <View {...ANNOUNCED_NEWS} style={styles.bar}>
      <Icon name="cloud-offline" size={20} color={colors.brandNavy} />
      <View style={styles.texts}>
        <Text maxFontSizeMultiplier={LARGEST} style={styles.title}>
          Sin internet
        </Text>
        <Text maxFontSizeMultiplier={LARGEST} style={styles.text}>
          Tu viaje sigue guardado. Kelto volverá a conectarse automáticamente.
        </Text>
      </View>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 12,
    marginBottom: 12,
    borderRadius: radius.md,
    backgroundColor: c.warning,
  },
  texts: { flex: 1 },
  // Navy on amber in both themes.
  title: { ...texts.label, ...texts.onLime },
  text: { ...texts.note, ...texts.onLime },
}));
