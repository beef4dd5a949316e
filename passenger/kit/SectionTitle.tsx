import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { texts } from '@/core/ui/texts';

import { TextLink } from './TextLink';

interface Props {
  title: string;
  /** The text at the other end of the row. It is a button if `onAction` is set. */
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
      {!!action && onAction && <TextLink kind="button" label={action} onPress={onAction} />}
      {!!action && !onAction && <Text style={styles.note}>{action}</Text>}
    </View>
  );
}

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
  note: { ...texts.note, color: c.muted },
}));
