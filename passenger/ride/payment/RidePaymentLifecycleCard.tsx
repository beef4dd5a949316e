import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import type { RideRequest } from '@/domain/rides';

import { paymentMethodLabel } from '../money';
import { paymentLifecycleCopy } from './paymentTexts';

interface Props {
  ride: Partial<RideRequest>;
  /** A smaller version, for the panel of a live ride. */
  compact?: boolean;
}

/** Shows the payment status of a ride that isn't paid by mobile transfer. */
export function RidePaymentLifecycleCard({ ride, compact = false }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { title, text, icon, ok } = paymentLifecycleCopy(ride);
  return (
    <View style={[styles.card, compact && styles.compact, ok && styles.ok]}>
      <View style={[styles.icon, compact && styles.compactIcon, ok && styles.okIcon]}>
        <Icon name={icon} size={compact ? 16 : 18} color={ok ? colors.white : colors.tealDark} />
      </View>
      <View style={styles.words}>
        <Text style={styles.title}>
          {title} · {paymentMethodLabel(ride.paymentMethod)}
        </Text>
        <Text style={styles.text}>{text}</Text>
      </View>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    padding: 13,
    borderRadius: radius.lg,
  },
  compact: { paddingHorizontal: 12, paddingVertical: 9 },
  ok: { borderColor: c.green },
  icon: {
    width: 36,
    height: 36,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.sky,
  },
  compactIcon: { width: 30, height: 30, borderRadius: 10 },
  okIcon: { backgroundColor: c.green },
  words: { flex: 1, minWidth: 0, gap: 2 },
  title: { ...texts.label, color: c.text },
  text: { ...texts.note, lineHeight: 16, color: c.muted },
}));
