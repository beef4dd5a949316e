import { PaymentAlertCard } from '@/driver/journey/PaymentAlertCard';

import { useActions, useOperation } from '../operationContext';

export function PaymentAlertDialog() {
  const { dismissPaymentAlert } = useActions();
  const alert = useOperation(({ paymentAlerts }) => paymentAlerts[0]);
  if (!alert) return null;
  return (
    <PaymentAlertCard alert={alert} label="Entendido · continuar" onRead={dismissPaymentAlert} />
  );
}
