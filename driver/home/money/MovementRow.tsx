import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { financeDateText, financeUsdText } from '@/driver/kit/formats';

import { isSettlement, type Movement, type Settlement } from './finance';
import { Lines } from './Lines';
import { accountImpact, isDirect, movementDisplayTitle, paidWith } from './movements';

interface Props {
  movement: Movement;
  isFirst: boolean;
  isOpen: boolean;
  onPress: () => void;
}

export function MovementRow({ movement, isFirst, isOpen, onPress }: Props) {
  const { styles, colors } = useThemed(sheet);
  const direct = isDirect(movement);
  const settled = isSettlement(movement);
  const tone = direct ? colors.warning : colors.green;
  return (
    <View style={!isFirst && styles.parted}>
      <Press aria-expanded={isOpen} onPress={onPress} style={styles.row}>
        <View style={[styles.tile, { backgroundColor: `${tone}1A` }]}>
          <Icon name={direct ? 'cash-outline' : 'wallet-outline'} size={19} color={tone} />
        </View>
        <View style={styles.content}>
          <View style={styles.words}>
            <Text style={styles.title}>
              {settled
                ? `Viaje · cobro ${direct ? 'directo' : 'KELTO'}`
                : movementDisplayTitle(movement)}
            </Text>
            <Text style={styles.note}>
              {financeDateText(movement.createdAt)}
              {settled && surcharge(movement)}
            </Text>
            {settled && (
              <Text style={styles.note}>
                Cuenta KELTO: {financeUsdText(accountImpact(movement))}
              </Text>
            )}
          </View>
          <View style={styles.amounts}>
            <Text style={styles.amount}>{financeUsdText(movement.amountUsd)}</Text>
            <Text style={styles.small}>{settled ? 'Ganancia neta' : 'Movimiento'}</Text>
          </View>
        </View>
        <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={16} color={colors.muted} />
      </Press>
      {isOpen && (
        <View style={styles.details}>
          {settled ? (
            <SettlementDetails movement={movement} />
          ) : (
            <Text style={styles.note}>{movement.description || 'Movimiento de cuenta'}</Text>
          )}
        </View>
      )}
    </View>
  );
}

function surcharge({ timeSurcharge }: Settlement): string {
  if (!timeSurcharge) return '';
  const name = timeSurcharge.kind === 'NIGHT' ? 'Nocturno' : 'Feriado';
  return ` · ${name} +${timeSurcharge.percent}%`;
}

function SettlementDetails({ movement }: { movement: Settlement }) {
  const { styles } = useThemed(sheet);
  const { originLabel, destinationLabel, commissionPercent, paymentMethod } = movement;
  const commission = commissionPercent == null ? '' : ` (${commissionPercent}%)`;
  return (
    <>
      {(originLabel || destinationLabel) && (
        <Text style={styles.route}>
          {originLabel || 'Origen'} → {destinationLabel || 'Destino'}
        </Text>
      )}
      <Lines
        lines={[
          ['Bruto del viaje', financeUsdText(movement.grossUsd)],
          [`Comisión${commission}`, financeUsdText(movement.commissionUsd)],
          ['Ganancia neta', financeUsdText(movement.amountUsd)],
          ['Impacto en cuenta KELTO', financeUsdText(accountImpact(movement))],
        ]}
      />
      {!!paymentMethod && <Text style={styles.note}>Método: {paidWith(paymentMethod)}</Text>}
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  parted: { borderTopWidth: 1, borderTopColor: c.line },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 64, paddingVertical: 10 },
  tile: {
    width: 38,
    height: 38,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
  },
  content: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 10 },
  // With large text, the amount moves below them.
  words: { flex: 1, minWidth: 120, gap: 1 },
  title: { ...texts.label, color: c.text },
  note: { ...texts.note, lineHeight: 16, color: c.muted },
  amounts: { alignItems: 'flex-end', marginLeft: 'auto' },
  amount: { ...texts.strong, color: c.text },
  small: { ...texts.note, fontSize: 10.5, color: c.muted },
  details: {
    gap: 9,
    padding: 12,
    marginBottom: 12,
    borderRadius: 13,
    backgroundColor: c.surfaceAlt,
  },
  route: { ...texts.label, color: c.text },
}));
