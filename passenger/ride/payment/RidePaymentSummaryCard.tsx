import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

import { moneyVes } from '../money';
import { type RidePaymentProps, shownAmountVes, transferSummary } from './transferOrder';

interface Props extends RidePaymentProps {
  /** A smaller version, for the panel of a live ride. */
  compact?: boolean;
  onPress: () => void;
}

/** Sums up the status of a ride's mobile transfer. A tap leads to its details. */
export function RidePaymentSummaryCard({ compact = false, onPress, ...order }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { isPaid, chip, title, line, short } = transferSummary(order);
  const amountVes = shownAmountVes(order);
  const amount = amountVes > 0 ? moneyVes(amountVes) : '';
  return (
    <Press
      onPress={onPress}
      style={[styles.card, compact && styles.compact, isPaid && styles.paid]}
    >
      <View style={[styles.icon, isPaid && styles.paidIcon]}>
        <Icon
          name={isPaid ? 'checkmark' : 'phone-portrait-outline'}
          size={compact ? 18 : 21}
          color={isPaid ? colors.white : colors.tealDark}
        />
      </View>
      <View style={styles.words}>
        <View style={styles.line}>
          <Text style={styles.eyebrow}>PAGO MÓVIL</Text>
          <Text style={styles.chip}>{chip}</Text>
        </View>
        <Text style={styles.title}>{(compact && amount) || title}</Text>
        <Text style={styles.text}>{compact ? short : line}</Text>
      </View>
      {compact ? (
        <Icon name="chevron-forward" size={18} color={colors.muted} />
      ) : (
        <View style={styles.side}>
          {!!amount && <Text style={styles.amount}>{amount}</Text>}
          <View style={styles.open}>
            <Text style={styles.openText}>{isPaid ? 'Ver' : 'Abrir'}</Text>
            <Icon name="chevron-forward" size={14} color={colors.blueText} />
          </View>
        </View>
      )}
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    padding: 14,
    borderRadius: radius.lg,
  },
  compact: { paddingHorizontal: 12, paddingVertical: 9 },
  paid: { borderColor: c.green },
  icon: {
    width: 40,
    height: 40,
    borderRadius: 13,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.sky,
  },
  paidIcon: { backgroundColor: c.green },
  words: { flex: 1, minWidth: 0, gap: 2 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  chip: {
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: 8,
    overflow: 'hidden',
    fontFamily: fonts.bold,
    fontSize: 10,
    color: c.text,
    backgroundColor: c.surfaceAlt,
  },
  title: { ...texts.strong, color: c.text },
  text: { ...texts.note, color: c.muted },
  side: { alignItems: 'flex-end', gap: 5 },
  amount: { ...texts.label, color: c.text },
  open: { flexDirection: 'row', alignItems: 'center', gap: 2 },
  openText: { ...texts.label, color: c.blueText },
}));
