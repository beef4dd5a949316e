import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { DialogCard, DialogHead } from '@/core/ui/DialogCard';
import { tripTotalCents } from '@/domain/tripPayment';

import { moneyUsd, moneyVes } from '../../money';
import { showsPaidDialog } from '../figures';
import { useRide, useRideActions } from '../rideContext';
import type { LiveRideState } from '../state';

const FREE = 'Kelto paga este viaje: es tu viaje gratis.';
const LINES: Record<string, string> = {
  KELTO_BALANCE: 'Tu Saldo KELTO fue aplicado al viaje.',
  PAGO_MOVIL: 'Tu Pago Móvil fue verificado por KELTO.',
};

/** The amount that Kelto has received. Empty if the driver was paid directly. */
function paidAmount({ ride, order }: LiveRideState): string {
  if (ride?.paymentMethod === 'KELTO_BALANCE') {
    const cents = tripTotalCents(ride);
    return cents > 0 ? moneyUsd(cents / 100) : '';
  }
  const isOurs = order && 'requestId' in order && order.requestId === ride?.id;
  const amount = (isOurs && order.amountVes) || ride?.paymentAmountVes || 0;
  return ride?.paymentMethod === 'PAGO_MOVIL' && amount > 0 ? moneyVes(amount) : '';
}

export function PaidDialog() {
  const { styles, colors } = useThemed(sheet);
  const { dismissPaidNotice } = useRideActions();
  const isOpen = useRide(showsPaidDialog);
  const method = useRide(({ ride }) => ride?.paymentMethod ?? '');
  const isFree = useRide(({ ride }) => ride?.freeRide === true);
  const amount = useRide(paidAmount);
  if (!isOpen) return null;
  return (
    <DialogCard title="Pago confirmado" onBack={dismissPaidNotice}>
      <DialogHead
        icon="checkmark-circle"
        color={colors.green}
        title="Pago confirmado"
        text={isFree ? FREE : (LINES[method] ?? 'El pago de tu viaje está confirmado.')}
      />
      {method in LINES && (
        <View style={styles.box}>
          {!!amount && !isFree && <Text style={styles.amount}>{amount}</Text>}
          <Text style={styles.text}>
            {isFree ? 'No debes pagar nada.' : 'No debes pagar nuevamente.'}
          </Text>
        </View>
      )}
      <Button label="Entendido" onPress={dismissPaidNotice} />
    </DialogCard>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  box: { gap: 2, padding: 12, borderRadius: 14, backgroundColor: c.successSoft },
  amount: { fontFamily: fonts.black, fontSize: 22, textAlign: 'center', color: c.text },
  text: { fontFamily: fonts.bold, fontSize: 13, textAlign: 'center', color: c.text },
}));
