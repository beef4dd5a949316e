import { DriverUnpaidReports } from '@/driver/dispatch/unpaid/DriverUnpaidReports';
import { selectedPassenger } from '@/driver/journey/figures';
import { PaymentAlertCard } from '@/driver/journey/PaymentAlertCard';

import { alertToRead, canAct } from '../figures';
import { isSureFix } from '../rules';
import { useActions, useDay } from './context';
import { PassengerDialog } from './PassengerDialog';

/** One at a time; while the unit moves they wait. */
export function Dialogs() {
  const { openUnpaid } = useActions();
  const mayAct = useDay(canAct);
  // A driver who has parked is never told to stop.
  const isVague = useDay((state) => !canAct(state) && !isSureFix(state.fix, state.nowMs));
  // While another screen is in front, which a notice may have opened, the dialog would lie over that.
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
