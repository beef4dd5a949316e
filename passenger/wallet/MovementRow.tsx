import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { displayedNumber } from '@/core/tools/rows';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { WalletMovement } from '@/domain/money';
import { useWordRoom } from '@/passenger/kit/useWordRoom';

import { bolivars, dateLabel } from './money';
import { movementDisplay } from './movements';

interface Props {
  movement: WalletMovement;
  isOpen: boolean;
  onToggle: () => void;
}

export function MovementRow({ movement, isOpen, onToggle }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { confirmed, pending, cancelled, credit, label, amount, icon } = movementDisplay(movement);
  const room = useWordRoom(110);
  const green = colors.timelineApproaching;
  const tile = credit ? colors.successSoft : pending ? colors.warningSoft : colors.surfaceAlt;
  return (
    <View style={styles.movement}>
      <Press aria-expanded={isOpen} onPress={onToggle} style={styles.row}>
        <View style={[styles.tile, { backgroundColor: tile }]}>
          <Icon
            name={icon}
            size={20}
            color={credit ? green : pending ? colors.warning : colors.muted}
          />
        </View>
        <View style={[styles.words, room]}>
          <Text numberOfLines={2} style={styles.title}>
            {movement.title}
          </Text>
          <Text style={styles.note}>{dateLabel(movement.createdAt)}</Text>
          <Text
            style={[styles.note, pending && styles.pending, cancelled && { color: colors.danger }]}
          >
            {label}
          </Text>
        </View>
        <View style={styles.side}>
          <Text
            style={[
              styles.amount,
              credit && { color: green },
              !confirmed && { color: colors.muted },
            ]}
          >
            {amount}
          </Text>
          <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={16} color={colors.muted} />
        </View>
      </Press>
      {isOpen && (
        <View style={styles.details}>
          <Detail label="Estado" value={label} />
          <Detail label="Concepto" value={movement.description} />
          <Detail
            label="Monto en bolívares"
            value={(displayedNumber(movement.amountVes) ?? 0) > 0 && bolivars(movement.amountVes)}
          />
          <Detail
            label="Confirmación"
            value={movement.completedAt && dateLabel(movement.completedAt)}
          />
          <Detail label="Referencia" value={movement.reference} />
          <Detail label="Banco" value={movement.bank} />
          {!confirmed && <Text style={styles.note}>Esta operación no está confirmada.</Text>}
        </View>
      )}
    </View>
  );
}

function Detail({ label, value }: { label: string; value?: string | false }) {
  const { styles } = useThemed(sheet);
  if (!value) return null;
  return (
    <View style={styles.detail}>
      <Text style={styles.note}>{label}</Text>
      <Text selectable style={styles.value}>
        {value}
      </Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  movement: { borderBottomWidth: 1, borderBottomColor: c.line },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 11, padding: 12 },
  tile: { width: 40, height: 40, borderRadius: 13, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, minWidth: 0, gap: 1 },
  title: { ...texts.strong, color: c.text },
  note: { ...texts.note, color: c.muted },
  pending: { color: c.warning },
  side: { alignItems: 'flex-end', gap: 4, marginLeft: 'auto' },
  amount: { ...texts.strong, color: c.text },
  details: { gap: 8, paddingHorizontal: 14, paddingBottom: 14 },
  detail: { flexDirection: 'row', justifyContent: 'space-between', gap: 16 },
  value: { ...texts.note, flexShrink: 1, textAlign: 'right', color: c.text },
}));
