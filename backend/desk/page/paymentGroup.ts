import type { AccessWalletSummary } from '@/domain/money';
import type { RidePaymentOrder } from '@/domain/rides';

import { actions } from './actions';
import { element, group } from './elements';
import { askAsPhone, ownEmail, pull } from './service';

const FARE_USD = 0.75;
const STEPS = { PAID: 'Pago recibido', REVIEW: 'En revisión', EXPIRED: 'Orden vencida' };

/** What the bank reports about a transfer, and a driver who charges a fare on board. */
export function paymentGroup(): HTMLElement {
  const { action, refusal } = actions();
  return group(
    'Pagos',
    element(
      'div',
      { className: 'row' },
      ...Object.entries(STEPS).map(([status, text]) =>
        action(text, async () => pull(`orders/${await ownOrder()}`, { status })),
      ),
      action('Cobrar pasaje', async () =>
        pull('fare-charges', { email: await ownEmail(), amountUsd: FARE_USD }),
      ),
    ),
    refusal,
  );
}

/** The order that the passenger is paying: the one for their ride, or else the last recharge. */
async function ownOrder(): Promise<string> {
  const ride = await askAsPhone<{ id: string }>('/client/ride-requests/active');
  const fare =
    ride && (await askAsPhone<RidePaymentOrder>(`/client/ride-requests/${ride.id}/payment`));
  if (fare && 'id' in fare) return fare.id;
  const wallet = await askAsPhone<AccessWalletSummary>('/client/access-wallet');
  const recharge = wallet?.recharges.lastOrder;
  if (!recharge) throw new Error('No hay ninguna orden de pago.');
  return recharge.id;
}
