import type { FinanceMovement } from '@/domain/finance';
import type { PaymentMethod } from '@/domain/tripPayment';

import { iso } from '../clock';
import type { Entry } from '../ledger/ledger';
import { usd } from '../ledger/money';
import { publicPlaces } from '../rides/publicPlaces';
import { commissionCents, paidCents } from '../rides/ride';
import type { World } from '../world';
import { channelOf, settledRide } from './earnings';

const METHODS = {
  KELTO_BALANCE: 'WALLET',
  PAGO_MOVIL: 'PAGO_MOVIL',
  CASH: 'CASH',
  USD_CASH: 'USD_CASH',
  USDT: 'USDT',
} as const satisfies Record<PaymentMethod, string>;

/** The row for an entry in the driver's account; null if another row already includes it. */
export function movementOf(world: World, entry: Entry): FinanceMovement | null {
  const { id, at } = entry;
  const row = { id: id.replace('/', '-'), requestId: null, createdAt: iso(at) };
  const ride = settledRide(world, entry);
  if (ride) {
    const channel = channelOf(ride);
    const { pickup, dropoff } = publicPlaces(ride);
    const fare = paidCents(ride);
    // Includes Kelto's share of a surcharge that was paid after the ride was settled.
    const cents = commissionCents(ride);
    const netUsd = usd(fare - cents);
    return {
      ...row,
      requestId: ride.id,
      description: `Viaje a ${dropoff.label}`,
      amountUsd: netUsd,
      type: 'KELTO_RIDE_SETTLEMENT',
      collectionChannel: channel,
      walletImpactUsd: channel === 'DRIVER' ? usd(-cents) : netUsd,
      grossUsd: usd(fare),
      commissionUsd: usd(cents),
      commissionPercent: ride.commissionPercent ?? 0,
      paymentMethod: METHODS[ride.paymentMethod],
      originLabel: pickup.label,
      destinationLabel: dropoff.label,
      ...(ride.timeSurcharge && { timeSurcharge: ride.timeSurcharge }),
    };
  }
  const amountUsd = usd(entry.cents);
  if (id.startsWith('charge/')) {
    return { ...row, type: 'FARE_EARNING', description: 'Pasaje cobrado', amountUsd };
  }
  if (id.startsWith('debt/')) {
    return { ...row, type: 'DEBT_PAYMENT', description: 'Pago de deuda', amountUsd };
  }
  if (id.startsWith('payout/')) {
    return { ...row, type: 'LIQUIDATION', description: 'Liquidación', amountUsd: -amountUsd };
  }
  return null;
}
