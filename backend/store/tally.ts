/**
 * Totals of the records with the same key. They are updated with each change, so that nobody has to
 * add up all records.
 */
export class Tally<T, Amounts extends Record<string, number>> {
  #sums = new Map<string, Amounts>();

  constructor(
    /** Null for a record that doesn't count, or not yet. */
    private readonly keyOf: (record: T) => string | null,
    private readonly amountsOf: (record: T) => Amounts,
  ) {}

  sumOf(key: string): Amounts | undefined {
    return this.#sums.get(key);
  }

  /**
   * Adds a record to the totals, or subtracts it with -1. Subtract it before each of its changes.
   */
  count(record: T, times: 1 | -1): void {
    const key = this.keyOf(record);
    if (key === null) return;
    const sum: Record<string, number> = this.#sums.get(key) ?? {};
    for (const [name, amount] of Object.entries(this.amountsOf(record))) {
      sum[name] = (sum[name] ?? 0) + times * amount;
    }
    this.#sums.set(key, sum as Amounts);
  }
}
