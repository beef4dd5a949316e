import { showKeltoActions } from '@/core/ui/dialogs';
import type { RidePayment } from '@/domain/payments';
import type { QuickTarget } from '@/domain/rides';
import { isKeltoPaymentSettled, isManualKeltoPayment, tripTotalCents } from '@/domain/tripPayment';

import { surchargeOf } from './passengers';
import { keltoPaymentAmount } from './paymentTexts';

export interface CashOutcome {
  cashOutcome: 'RECEIVED' | 'NOT_RECEIVED';
  expectedTotalCents: number;
}

/**
 * Asks when a passenger who may get off anywhere did so. Null if the driver has changed their mind.
 * Names the passenger, since the driver may have pressed the button next to the right one.
 */
export async function askWhenDropped(passengerName = ''): Promise<'now' | 'late' | null> {
  const answer = await showKeltoActions({
    title: `Registrar bajada · ${passengerName || 'Pasajero'}`,
    message:
      'Cuando estés detenido en un lugar seguro, confirma que todas las personas de la reserva ya bajaron dentro del trayecto.',
    actions: [
      { id: 'now', text: 'Acaba de bajar', role: 'primary' },
      { id: 'late', text: 'Ya bajó antes', role: 'secondary' },
      { id: 'cancel', text: 'Cancelar', role: 'secondary' },
    ],
  });
  return answer === 'now' || answer === 'late' ? answer : null;
}

interface Dropped extends Partial<RidePayment> {
  quickTarget?: Pick<QuickTarget, 'stopChange'>;
}

/**
 * Asks whether the driver has received the cash, before a passenger is dropped off. Names them, since
 * several may be getting off and paying. Undefined if there is nothing to ask. Null if the driver has
 * changed their mind, so that nobody is dropped off.
 */
export async function chooseDropoffCash(
  request: Dropped,
  passengerName = '',
): Promise<CashOutcome | null | undefined> {
  const { paymentMethod, paymentStatus } = request;
  const payment = { ...request, stopChange: request.quickTarget?.stopChange };
  const surcharge = surchargeOf(payment);
  const whose = passengerName && `${passengerName} · `;
  if (surcharge) {
    return askForCash(`${whose}Recargo: ${keltoPaymentAmount(payment)}`, surcharge.cents);
  }
  if (isKeltoPaymentSettled(paymentStatus)) return undefined;
  const isOrderOpen = ['DUE', 'PENDING', 'REVIEW'].includes(paymentStatus ?? '');
  if (paymentMethod === 'PAGO_MOVIL' && isOrderOpen) return undefined;
  if (!isManualKeltoPayment(paymentMethod)) {
    throw new Error('El pago electrónico requiere verificación de KELTO.');
  }
  const expectedTotalCents = tripTotalCents(request);
  if (!Number.isSafeInteger(expectedTotalCents) || expectedTotalCents <= 0) {
    throw new Error('Importe inválido. Actualiza el viaje.');
  }
  return askForCash(`${whose}Importe: ${keltoPaymentAmount(request)}`, expectedTotalCents);
}

async function askForCash(amount: string, expectedTotalCents: number): Promise<CashOutcome | null> {
  const answer = await showKeltoActions({
    title: '¿Recibiste el efectivo?',
    message: `${amount}. Si bajó sin pagar, el puesto se libera y el cobro queda en revisión.`,
    actions: [
      { id: 'RECEIVED', text: 'Sí, recibí el pago', role: 'primary' },
      { id: 'NOT_RECEIVED', text: 'Bajó y no pagó', role: 'danger' },
      { id: 'cancel', text: 'Cancelar', role: 'secondary' },
    ],
  });
  const isOutcome = answer === 'RECEIVED' || answer === 'NOT_RECEIVED';
  return isOutcome ? { cashOutcome: answer, expectedTotalCents } : null;
}
