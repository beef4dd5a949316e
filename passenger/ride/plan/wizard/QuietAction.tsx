import { Text } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';

interface Props {
  icon: IconName;
  label: string;
  /** Whether it leads to another page. */
  hasChevron?: boolean;
  onPress: () => unknown;
}

/** A less prominent button, such as the one to try again when there is no price. */
export function QuietAction({ icon, label, hasChevron = false, onPress }: Props) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Press onPress={onPress} style={styles.action}>
      <Icon name={icon} size={16} color={colors.blueText} />
      <Text style={styles.word}>{label}</Text>
      {hasChevron && <Icon name="chevron-forward" size={16} color={colors.blueText} />}
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  action: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 7,
    minHeight: 46,
    borderWidth: 1,
    borderRadius: 12,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  word: { fontFamily: fonts.bold, fontSize: 13, color: c.blueText },
}));
