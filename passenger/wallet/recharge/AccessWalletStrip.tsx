import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { codeOf } from '@/domain/tripPayment';

import { CreditedDialog } from './CreditedDialog';
import { RechargeSheet } from './RechargeSheet';
import { type Recharge, useRecharge } from './useRecharge';

/** Opens the recharge of the balance, and shows the state of the last one. */
export function AccessWalletStrip() {
  const { styles, colors } = useThemed(sheet);
  const recharge = useRecharge();
  const { isOpen, pending, order, open, close } = recharge;
  const isCredited = isOpen && codeOf(order?.status) === 'PAID';
  return (
    <>
      <Press onPress={open} style={styles.entry}>
        <View style={styles.icon}>
          <Icon
            name={pending ? 'time-outline' : 'add-circle-outline'}
            size={24}
            color={colors.onLime}
          />
        </View>
        <View style={styles.words}>
          <Text style={styles.title}>{pending ? 'Consultar recarga' : 'Recargar saldo'}</Text>
          <Text style={styles.text}>{subtitleOf(recharge)}</Text>
        </View>
        <Icon name="chevron-forward" size={20} color={colors.muted} />
      </Press>
      <RechargeSheet recharge={recharge} />
      {isCredited && order && <CreditedDialog order={order} onClose={close} />}
    </>
  );
}

function subtitleOf({ pending, isEnabled }: Recharge): string {
  if (codeOf(pending?.status) === 'REVIEW') return 'Pago en revisión';
  if (pending) return 'Pago pendiente de confirmación';
  return isEnabled ? 'Pago Móvil' : 'Temporalmente no disponible';
}

const sheet = createThemedStyleSheet((c) => ({
  entry: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 66,
    padding: 12,
    borderRadius: radius.lg,
  },
  icon: {
    width: 42,
    height: 42,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.lime,
  },
  words: { flex: 1, minWidth: 0 },
  title: { ...texts.strong, fontSize: 15, color: c.text },
  text: { ...texts.note, color: c.muted },
}));
