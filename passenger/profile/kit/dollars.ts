import { displayedNumber } from '@/core/tools/rows';

/** "$25.00"; "—" while the amount isn't known: nobody should read of an empty purse for that. */
export function dollars(value: unknown): string {
  const amount = displayedNumber(value);
  return amount === null ? '—' : `$${amount.toFixed(2)}`;
}
