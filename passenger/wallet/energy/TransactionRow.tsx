import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { displayedNumber } from '@/core/tools/rows';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import type { WalletMovement } from '@/domain/money';
import { type ChipTone, StatusChip } from '@/passenger/kit/StatusChip';

import { movementDisplay } from '../movements';
import { format, formatDate } from './formats';

const STATUSES: Record<string, string> = {
  PAID: 'Completado',
  CONFIRMED: 'Completado',
  PENDING: 'Pendiente',
  REVIEW: 'En revisión',
  REJECTED: 'Rechazado',
  EXPIRED: 'Vencido',
};

export function TransactionRow({ item }: { item: WalletMovement }) {
  const { styles, colors } = useThemed(sheet);
  const isDeposit = item.kind === 'DEPOSIT';
  const { text, isCredit, label, tone } = transactionTexts(item);
  return (
    <View style={styles.row}>
      <View
        style={[styles.tile, { backgroundColor: isDeposit ? colors.successSoft : colors.infoSoft }]}
      >
        <Icon
          name={isDeposit ? 'arrow-down' : 'bus-outline'}
          size={20}
          color={isDeposit ? colors.timelineApproaching : colors.blueText}
        />
      </View>
      <View style={styles.words}>
        <Text numberOfLines={1} style={styles.title}>
          {item.title}
        </Text>
        <Text numberOfLines={1} style={styles.note}>
          {item.description || item.reference || 'Movimiento Kelto'}
        </Text>
        <Text numberOfLines={1} style={styles.note}>
          {formatDate(item.completedAt || item.createdAt)}
        </Text>
      </View>
      <View style={styles.side}>
        <Text style={[styles.title, isCredit && { color: colors.timelineApproaching }]}>
          {text}
        </Text>
        <Text style={styles.note}>Bs. {format(item.amountVes)}</Text>
        <StatusChip label={label} tone={tone} />
      </View>
    </View>
  );
}

/** The texts of a movement's row. The amount has a sign only if the money has really moved. */
export function transactionTexts(item: WalletMovement) {
  const { credit, debit, confirmed, pending, label } = movementDisplay(item);
  const usd = displayedNumber(item.amountUsd) ?? 0;
  const isReview = item.status === 'REVIEW';
  const tone: ChipTone = confirmed ? 'green' : pending && !isReview ? 'warning' : 'danger';
  return {
    text: `${credit ? '+' : debit ? '−' : ''}$${usd.toFixed(2)}`,
    isCredit: credit,
    label: STATUSES[item.status] ?? label,
    tone,
  };
}

const sheet = createThemedStyleSheet((c) => ({
  row: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    padding: 12,
    borderRadius: radius.lg,
  },
  tile: { width: 40, height: 40, borderRadius: 13, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, minWidth: 0, gap: 1 },
  title: { ...texts.strong, color: c.text },
  note: { ...texts.note, color: c.muted },
  side: { alignItems: 'flex-end', gap: 3 },
}));
