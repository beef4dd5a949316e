import { displayedNumber } from '@/core/tools/rows';

/** "$25.00"; "$0.00" for what is no amount. */
export const dollars = (value: unknown) => `$${(displayedNumber(value) ?? 0).toFixed(2)}`;
