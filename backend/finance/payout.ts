import type { PayoutAccount } from '../drivers/driver';

/** What a driver earned, on its way to their bank. */
export interface Payout {
  readonly id: string;
  readonly driverId: string;
  readonly cents: number;
  /** The rate of the day on which it was sent. */
  readonly exchangeRate: number;
  readonly createdAt: number;
  /** The driver's bank account, kept in case they delete theirs with Kelto; null once the money is there. */
  readonly to: PayoutAccount | null;
  readonly paidAt: number | null;
  /** The bank's reference of the transfer; empty when nobody has entered it. */
  readonly reference: string;
}

/** How every payout begins. */
export const NEW_PAYOUT: Omit<
  Payout,
  'id' | 'driverId' | 'cents' | 'exchangeRate' | 'createdAt' | 'to'
> = { paidAt: null, reference: '' };
