import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';

import { requestVisual as visual } from '../requestVisual';

interface Props {
  eyebrow?: string;
  title: string;
  subtitle?: string;
}

/**
 * The largest text scale. On some pages, the header doesn't scroll, so larger text would leave
 * little room for the content below.
 */
const LARGEST = 1.3;

/** The header of the pages on which a passenger requests a ride. */
export function RideHeader({ eyebrow, title, subtitle }: Props) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.header}>
      {!!eyebrow && (
        <Text maxFontSizeMultiplier={LARGEST} style={styles.eyebrow}>
          {eyebrow}
        </Text>
      )}
      <Text accessibilityRole="header" maxFontSizeMultiplier={LARGEST} style={styles.title}>
        {title}
      </Text>
      {!!subtitle && (
        <Text maxFontSizeMultiplier={LARGEST} style={styles.subtitle}>
          {subtitle}
        </Text>
      )}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  header: { gap: 2 },
  eyebrow: { fontFamily: fonts.black, fontSize: 10, letterSpacing: 1.2, color: c.blueText },
  title: {
    fontFamily: fonts.black,
    fontSize: visual.title,
    lineHeight: visual.titleLine,
    color: c.text,
  },
  subtitle: { fontFamily: fonts.medium, fontSize: 12, lineHeight: 16, color: c.muted },
}));
