import { DriverUnpaidReports } from '@/driver/dispatch/unpaid/DriverUnpaidReports';
import { selectedPassenger } from '@/driver/journey/figures';
import { PaymentAlertCard } from '@/driver/journey/PaymentAlertCard';

import { alertToRead, canAct } from '../figures';
import { isSureFix } from '../rules';
import { useActions, useDay } from './context';
import { PassengerDialog } from './PassengerDialog';

/** Shows one dialog at a time. Messages wait while the unit is moving. */
export function Dialogs() {
  const { openUnpaid } = useActions();
  const mayAct = useDay(canAct);
  // Don't ask drivers to stop if their position is uncertain, since they may have parked already.
  const isVague = useDay((state) => !canAct(state) && !isSureFix(state.fix, state.nowMs));
  // Hide the dialog while another screen is in front, which a notification may have opened. It
  // would cover that one.
  const unpaidIsOpen = useDay((state) => state.unpaidIsOpen && state.focused);
  const passenger = useDay(selectedPassenger);
  return (
    <>
      <PaymentDialog />
      {passenger && mayAct && !unpaidIsOpen && <PassengerDialog passenger={passenger} />}
      <DriverUnpaidReports
        open={unpaidIsOpen}
        canAct={mayAct}
        hindrance={isVague ? 'Espera una ubicación más precisa' : undefined}
        onClose={() => openUnpaid(false)}
      />
    </>
  );
}

function PaymentDialog() {
  const { dismissPaymentAlert } = useActions();
  const alert = useDay(alertToRead);
  if (!alert) return null;
  return <PaymentAlertCard alert={alert} label="Entendido" onRead={dismissPaymentAlert} />;
}
