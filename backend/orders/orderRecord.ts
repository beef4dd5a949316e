import type { RechargeOrder } from '@/domain/money';
import type { TransferOrder } from '@/domain/payments';
import type { RidePaymentOrder } from '@/domain/rides';

import { iso, isoOrNull } from '../clock';
import { usd } from '../ledger/money';
import type { Ride } from '../rides/ride';
import type { World } from '../world';
import type { Order } from './order';
import { isPaidByOrder, orderOfRide } from './orders';

/** Kelto's account, which all transfers go to. */
const RECEIVER: TransferOrder['payment'] = {
  bankCode: '0102',
  phone: '0414-5550000',
  document: 'J-50000000-0',
  holder: 'Kelto',
  country: 'Venezuela',
};

export const orderRecord = ({
  id,
  code,
  status,
  cents,
  amountVes,
  expiresAt,
}: Order): TransferOrder => ({
  id,
  code,
  status,
  amountUsd: usd(cents),
  amountVes,
  expiresAt: iso(expiresAt),
  payment: RECEIVER,
});

export const rechargeRecord = (order: Order): RechargeOrder => ({
  ...orderRecord(order),
  walletUsd: usd(order.cents),
  automaticDetection: true,
});

export function ridePaymentRecord(world: World, ride: Ride): RidePaymentOrder {
  if (!isPaidByOrder(ride)) return { status: 'NOT_REQUIRED' };
  const order = orderOfRide(world, ride);
  if (!order) return { status: 'NOT_AVAILABLE' };
  const paidAt = isoOrNull(order.paidAt);
  return { ...orderRecord(order), requestId: ride.id, paidAt };
}
