import { read } from '@/core/api/read';
import { objectRows } from '@/core/tools/rows';

interface LegalStatus {
  type?: string;
  accepted?: boolean;
}

/** Asks the service which documents the user has accepted. */
export const readLegalStatus = () => read<unknown>('/legal/status', { retry: false });

export const passengerTerms = (rows: unknown) =>
  objectRows<LegalStatus>(rows).find(({ type }) => type === 'PASSENGER_TERMS');
