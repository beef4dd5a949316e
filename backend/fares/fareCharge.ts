import type { FareCharge } from '@/domain/money';

import { FIRST_RATE } from '../ledger/money';

/** A fare that a driver charges on board. The passenger confirms it and pays from their balance. */
export interface Charge {
  readonly id: string;
  readonly accountId: string;
  readonly unitId: string;
  readonly status: FareCharge['status'];
  readonly fareCents: number;
  /** Kelto's fee, on top of the fare. */
  readonly feeCents: number;
  readonly exchangeRate: number;
  readonly createdAt: number;
  readonly expiresAt: number;
  readonly endedAt: number | null;
}

export const NEW_CHARGE: Omit<
  Charge,
  'id' | 'accountId' | 'unitId' | 'fareCents' | 'feeCents' | 'createdAt' | 'expiresAt'
> = { status: 'PENDING', exchangeRate: FIRST_RATE, endedAt: null };
