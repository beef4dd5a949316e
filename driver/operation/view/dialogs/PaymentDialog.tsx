import { Button } from '@/core/ui/Button';
import { ChoiceRow, DialogCard, DialogHead } from '@/core/ui/DialogCard';
import { passengerPaymentClaim } from '@/domain/tripPayment';
import { keltoPaymentShort } from '@/driver/journey/paymentTexts';

import { payingPassenger } from '../../figures';
import { isReady, useActions, useOperation } from '../operationContext';
import { PaymentBox } from './PaymentBox';

/** Here the driver confirms that they have received the cash. */
export function PaymentDialog() {
  const { confirmBoardedPayment, confirmCashLater } = useActions();
  const passenger = useOperation(payingPassenger);
  const ready = useOperation(isReady);
  const busy = useOperation((state) => state.busy);
  if (!passenger) return null;
  const name = passenger.passengerName || 'el pasajero';
  return (
    <DialogCard title="Confirma el cobro" onBack={confirmCashLater} onClose={confirmCashLater}>
      <DialogHead
        icon="wallet"
        kicker="PASAJERO A BORDO"
        title="Confirma el cobro"
        text={`Ya confirmaste que ${name} se montó. Ahora registra el pago recibido.`}
      />
      <PaymentBox
        icon="cash"
        caption="PAGO DEL VIAJE"
        amount={keltoPaymentShort(passenger)}
        text={passengerPaymentClaim(passenger) || 'Pendiente de confirmar'}
      />
      <Button
        large
        icon="checkmark-done"
        label="Confirmar que recibí el pago"
        loading={busy}
        disabled={!ready}
        onPress={confirmBoardedPayment}
      />
      <ChoiceRow
        icon="time"
        title="Confirmar después"
        text="El cobro seguirá pendiente. Si el pasajero se retiró, contacta con soporte; no confirmes dinero que no recibiste."
        disabled={busy}
        onPress={confirmCashLater}
      />
    </DialogCard>
  );
}
