import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';

interface Props {
  title: string;
  text?: string;
  total: string;
}

/**
 * The largest text scale. The total is always visible, so larger text would take too much room from
 * the page.
 */
const LARGEST = 1.3;

/** The price of a ride, next to the button that requests it. */
export function RideTotal({ title, text, total }: Props) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.row}>
      <View style={styles.words}>
        <Text maxFontSizeMultiplier={LARGEST} style={styles.title}>
          {title}
        </Text>
        {!!text && (
          <Text maxFontSizeMultiplier={LARGEST} style={styles.text}>
            {text}
          </Text>
        )}
      </View>
      <Text
        numberOfLines={1}
        adjustsFontSizeToFit
        maxFontSizeMultiplier={LARGEST}
        style={styles.total}
      >
        {total}
      </Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  words: { flexGrow: 1, flexShrink: 1, minWidth: 90 },
  title: { fontFamily: fonts.black, fontSize: 13, color: c.text },
  text: { fontFamily: fonts.medium, fontSize: 11.5, color: c.muted },
  total: { flexShrink: 1, fontFamily: fonts.black, fontSize: 21, color: c.text },
}));
