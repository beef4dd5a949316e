import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

interface Props {
  title: string;
  /** Shown under the title while it is closed. */
  summary?: string;
  isOpen: boolean;
  onToggle: () => void;
  children: ReactNode;
}

export function FoldOut({ title, summary, isOpen, onToggle, children }: Props) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.card}>
      <Press
        accessibilityLabel={title}
        accessibilityValue={summary && !isOpen ? { text: summary } : undefined}
        aria-expanded={isOpen}
        onPress={onToggle}
        style={styles.head}
      >
        <View style={styles.words}>
          <Text style={styles.title}>{title}</Text>
          {!!summary && !isOpen && <Text style={styles.summary}>{summary}</Text>}
        </View>
        <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={18} color={colors.muted} />
      </Press>
      {isOpen && <View style={styles.content}>{children}</View>}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    paddingHorizontal: 13,
    borderRadius: 14,
  },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 50, paddingVertical: 6 },
  words: { flex: 1, minWidth: 0 },
  title: { ...texts.label, color: c.text },
  summary: { ...texts.note, color: c.muted },
  content: { gap: 10, paddingBottom: 13 },
}));
