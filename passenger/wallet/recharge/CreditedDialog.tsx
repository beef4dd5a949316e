/*
 * Shows how many dollars a completed recharge has added, with the order's code if there is one.
 * Going back and pressing the button both call the same callback, so the parent has a single way
 * out to handle.
 */
import { Text } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { DialogCard, DialogHead } from '@/core/ui/DialogCard';
import { texts } from '@/core/ui/texts';
import type { RechargeOrder } from '@/domain/money';

interface Props {
  order: RechargeOrder;
  onClose: () => void;
}

/** Tells the passenger that the money of a recharge has arrived. */
export function CreditedDialog({ order, onClose }: Props) {
  const { styles, colors } = useThemed(sheet);
  // The wallet's amount comes first, then the order's, then 0. Since ?? passes over only null and
  // undefined, a walletUsd of 0 stays 0. Number also accepts an amount given as text: "10" is
  // shown as +$10.00.
  const usd = Number(order.walletUsd ?? order.amountUsd ?? 0);
  return (
    <DialogCard title="¡Saldo acreditado!" onBack={onClose}>
      <DialogHead
        icon="checkmark-circle"
        kicker="RECARGA COMPLETADA"
        title="¡Saldo acreditado!"
        text="Tu saldo Kelto ya está disponible para usar."
        color={colors.green}
        tile={colors.successSoft}
      />
      <Text style={styles.amount}>+${usd.toFixed(2)}</Text>
      <Text style={styles.text}>Pago confirmado</Text>
      {!!order.code && <Text style={styles.text}>Orden {order.code}</Text>}
      <Button large label="Ver mi saldo" onPress={onClose} />
    </DialogCard>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  amount: { fontFamily: fonts.black, fontSize: 36, textAlign: 'center', color: c.text },
  text: { ...texts.body, textAlign: 'center', color: c.muted },
}));
