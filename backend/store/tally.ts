/** Sums over the records with the same key. They follow each change, so nobody adds up all records again. */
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

  /** Adds a record to the sums. With -1 it is subtracted, which must happen before each of its changes. */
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
