import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Icon, type IconName } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import { useTones } from '@/driver/kit/useTones';

interface Props {
  icon: IconName;
  caption: string;
  amount: string;
  text: string;
  isPaid?: boolean;
  /** Puts a small icon above the amount. In a narrow box, the amount would break otherwise. */
  isNarrow?: boolean;
}

/** What a trip costs and whether it is paid. */
export function PaymentBox(props: Props) {
  const { icon, caption, amount, text, isPaid = false, isNarrow = false } = props;
  const { styles, colors } = useThemed(sheet);
  const tones = useTones();
  const color = isPaid ? tones.good : colors.text;
  return (
    <View accessible style={[styles.box, isPaid && styles.paid]}>
      {!isNarrow && <Icon name={icon} size={26} color={color} />}
      <View style={styles.words}>
        <View style={styles.head}>
          {isNarrow && <Icon name={icon} size={15} color={color} />}
          <Text maxFontSizeMultiplier={1.3} style={styles.caption}>
            {caption}
          </Text>
        </View>
        <Text maxFontSizeMultiplier={1.3} style={styles.amount}>
          {amount.replace('Bs. ', 'Bs.\u00a0')}
        </Text>
        <Text maxFontSizeMultiplier={1.3} style={[styles.text, isPaid && { color: tones.good }]}>
          {text}
        </Text>
      </View>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  box: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 14,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  paid: { backgroundColor: c.successSoft },
  words: { flex: 1, minWidth: 0, gap: 2 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  caption: { ...texts.eyebrow, flex: 1, fontSize: 11, color: c.muted },
  amount: { fontFamily: fonts.black, fontSize: 18, color: c.text },
  text: { ...texts.body, fontSize: 14, color: c.text },
}));
