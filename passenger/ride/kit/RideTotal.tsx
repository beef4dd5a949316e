import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';

interface Props {
  title: string;
  text?: string;
  total: string;
}

/** The total is always in sight: in larger letters it would take too much room from the page. */
const LARGEST = 1.3;

/** What a ride costs, beside the button that asks for it. */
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
