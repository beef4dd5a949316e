/** Reads the service's answers defensively, so that a screen shows what it can understand. */

export type Row = Record<string, unknown>;

/** The records of a list, or none for anything else. */
export function objectRows<T extends object = Row>(value: unknown): T[] {
  if (!Array.isArray(value)) return [];
  return value.filter((row) => row !== null && typeof row === 'object' && !Array.isArray(row));
}

/** The records that have an id. */
export function identifiedRows<T extends object = Row>(value: unknown): (T & { id: string })[] {
  return objectRows<T & { id: string }>(value).filter(
    ({ id }) => typeof id === 'string' && id.trim() !== '',
  );
}

const DECIMAL = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;

/** A number to show, or null. "12.50" counts as one; "", "1,5" and true don't. */
export function displayedNumber(value: unknown): number | null {
  const isNumber =
    typeof value === 'number' || (typeof value === 'string' && DECIMAL.test(value.trim()));
  return isNumber && Number.isFinite(Number(value)) ? Number(value) : null;
}
