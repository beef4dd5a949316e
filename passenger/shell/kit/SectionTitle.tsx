/*
 * Draws a section's heading and, if given a label for it, a pressable action at the other end of
 * the row.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';

import { TextLink } from './TextLink';

interface Props {
  title: string;
  /**
   * Without a label, or with an empty one, no action is drawn, even if `onAction` is set.
   */
  action?: string;
  onAction?: () => void;
}

export function SectionTitle({ title, action, onAction }: Props) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.row}>
      <Text accessibilityRole="header" style={styles.title}>
        {title}
      </Text>
      {!!action && <TextLink kind="button" label={action} onPress={onAction} />}
    </View>
  );
}

/**
 * Since the title may shrink, a long one wraps instead of pushing the action out of the row.
 */
const sheet = createThemedStyleSheet((c) => ({
  row: {
    flexDirection: 'row',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    gap: 12,
    marginTop: 18,
    marginBottom: 9,
  },
  title: { flexShrink: 1, fontFamily: fonts.black, fontSize: 17, color: c.text },
}));
