import type { TransferOrder } from '@/domain/payments';

/** A transfer by Pago Móvil that somebody is expected to make to Kelto's account. */
export interface Order {
  readonly id: string;
  /** A short code by which people can name the order, for example when they write to support. */
  readonly code: string;
  readonly purpose: 'RIDE' | 'RECHARGE' | 'DEBT';
  readonly accountId: string;
  /** The ride that it pays for. */
  readonly rideId: string | null;
  readonly status: TransferOrder['status'];
  readonly cents: number;
  /** The exact amount to transfer. */
  readonly amountVes: number;
  /** The currency in which the amount was chosen. */
  readonly currency: 'USD' | 'VES';
  readonly createdAt: number;
  readonly expiresAt: number;
  readonly report: Report | null;
  readonly paidAt: number | null;
  readonly endedAt: number | null;
}

export const NEW_ORDER: Omit<
  Order,
  'id' | 'code' | 'purpose' | 'accountId' | 'cents' | 'amountVes' | 'createdAt' | 'expiresAt'
> = {
  rideId: null,
  status: 'PENDING',
  currency: 'USD',
  report: null,
  paidAt: null,
  endedAt: null,
};

/** What a person has reported about their transfer. */
export interface Report {
  readonly reference: string;
  readonly bank: string;
  readonly senderPhone: string;
  readonly at: number;
}
