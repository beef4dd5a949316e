import { read } from '@/core/api/read';
import { tell } from '@/core/api/tell';
import type { DriverFinance } from '@/domain/finance';
import type { DebtPaymentOrder } from '@/domain/money';
import type { RidePaymentIncident } from '@/domain/payments';
import { isManualKeltoPayment, tripTotalCents } from '@/domain/tripPayment';

import type { Chance } from './chance';

/**
 * Pays back Kelto's share of the cash that the driver has taken, by transfer, in full or in part.
 * Also settles rides that weren't paid.
 */
export async function settleWithKelto(chance: Chance): Promise<void> {
  const { walletPositionUsd } = await read<DriverFinance>('/driver/finance');
  const path = '/driver/finance/debt-payment';
  const order = await read<DebtPaymentOrder | null>(path);
  const isWaiting = order?.status === 'PENDING' || order?.status === 'REVIEW';
  if (walletPositionUsd < -1 && !isWaiting) {
    const amountUsd = chance.percent(50) ? -walletPositionUsd : 0.5;
    await tell(path, { amountUsd });
  }
  const incidents = '/driver/ride-payment-incidents';
  const { items } = await read<{ items: RidePaymentIncident[] }>(incidents);
  const isOpen = ({ report, paymentMethod }: RidePaymentIncident) =>
    !report || isManualKeltoPayment(paymentMethod);
  const unpaid = items.find(isOpen);
  if (!unpaid) return;
  // Some passengers pay the next day.
  const isPaid = isManualKeltoPayment(unpaid.paymentMethod) && chance.percent(50);
  if (isPaid) {
    await tell(`${incidents}/${unpaid.id}/confirm`, { expectedTotalCents: tripTotalCents(unpaid) });
  } else await tell(`${incidents}/${unpaid.id}`, { note: 'No pagó al bajar.' });
}
