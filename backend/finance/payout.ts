import type { PayoutAccount } from '../drivers/driver';

/** What a driver earned, on its way to their bank. */
export interface Payout {
  readonly id: string;
  readonly driverId: string;
  readonly cents: number;
  /** Of its day. */
  readonly exchangeRate: number;
  readonly createdAt: number;
  /** Where it goes, also if its driver leaves meanwhile; null once it is there. */
  readonly to: PayoutAccount | null;
  readonly paidAt: number | null;
  /** By which the bank knows the transfer, if anybody has said so. */
  readonly reference: string;
}

/** How every payout begins. */
export const NEW_PAYOUT: Omit<
  Payout,
  'id' | 'driverId' | 'cents' | 'exchangeRate' | 'createdAt' | 'to'
> = { paidAt: null, reference: '' };
