import { displayedNumber } from '@/core/tools/rows';

/**
 * "$25.00", or "—" while the amount isn't known, since "$0.00" would look like an empty balance.
 */
export function dollars(value: unknown): string {
  const amount = displayedNumber(value);
  return amount === null ? '—' : `$${amount.toFixed(2)}`;
}
