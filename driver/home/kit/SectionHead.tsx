import type { ReactNode } from 'react';
import { Text, View, type ViewProps } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { texts } from '@/core/ui/texts';

interface Props extends ViewProps {
  eyebrow: string;
  title: string;
  /** On the right: a text, or something to press. */
  side?: ReactNode;
  /** For the heading of a whole section of the home. */
  large?: boolean;
  caption?: string;
}

export function SectionHead({ eyebrow, title, caption, side, large, style, ...view }: Props) {
  const { styles } = useThemed(sheet);
  return (
    <View {...view} style={[styles.head, style]}>
      <View style={styles.words}>
        <Text style={styles.eyebrow}>{eyebrow}</Text>
        <Text
          accessibilityRole="header"
          // With larger text, a word could be wider than its line and would be split.
          maxFontSizeMultiplier={1.4}
          style={large ? styles.largeTitle : styles.title}
        >
          {title}
        </Text>
        {!!caption && <Text style={styles.caption}>{caption}</Text>}
      </View>
      {typeof side === 'string' ? <Text style={styles.side}>{side}</Text> : side}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, minWidth: 0, gap: 1 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { ...texts.section, color: c.text },
  largeTitle: { ...texts.title, color: c.text },
  caption: { ...texts.note, color: c.muted },
  side: { ...texts.label, color: c.muted },
}));
