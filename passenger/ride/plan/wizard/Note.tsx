import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { Icon, type IconName } from '@/core/ui/Icon';

interface Props {
  icon: IconName;
  tone?: 'quiet' | 'warning';
  children: string;
}

/**
 * The largest text scale. Above it, a long note beside the buttons would push them off the screen.
 */
const LARGEST = 1.5;

/**
 * A note or a warning for the passenger. Screen readers announce a warning at once, before the rest
 * of a new page.
 */
export function Note({ icon, tone = 'quiet', children }: Props) {
  const { styles, colors } = useThemed(sheet);
  const isWarning = tone === 'warning';
  return (
    <View {...(isWarning && ANNOUNCED_ERROR)} style={[styles.note, isWarning && styles.warning]}>
      <Icon name={icon} size={16} color={isWarning ? colors.warning : colors.muted} />
      <Text maxFontSizeMultiplier={LARGEST} style={styles.text}>
        {children}
      </Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  note: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    padding: 9,
    borderRadius: 12,
    backgroundColor: c.surfaceAlt,
  },
  warning: { backgroundColor: c.warningSoft },
  text: { flex: 1, fontFamily: fonts.medium, fontSize: 12, lineHeight: 16, color: c.text },
}));
