import type { PayoutAccount } from '../drivers/driver';

/** Money that a driver has earned, on its way to their bank account. */
export interface Payout {
  readonly id: string;
  readonly driverId: string;
  readonly cents: number;
  /** The exchange rate of the day on which it was sent. */
  readonly exchangeRate: number;
  readonly createdAt: number;
  /**
   * The driver's bank account, kept in case they delete their Kelto account; null once the money
   * has arrived.
   */
  readonly to: PayoutAccount | null;
  readonly paidAt: number | null;
  /** The bank's reference for the transfer; empty if nobody has entered it. */
  readonly reference: string;
}

export const NEW_PAYOUT: Omit<
  Payout,
  'id' | 'driverId' | 'cents' | 'exchangeRate' | 'createdAt' | 'to'
> = { paidAt: null, reference: '' };
