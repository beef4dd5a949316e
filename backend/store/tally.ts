/** Adds records up by key and keeps up with each change, so that nobody goes through all of them again. */
export class Tally<T, Amounts extends Record<string, number>> {
  #sums = new Map<string, Amounts>();

  constructor(
    /** Null for what doesn't count (yet). */
    private readonly keyOf: (record: T) => string | null,
    private readonly amountsOf: (record: T) => Amounts,
  ) {}

  sumOf(key: string): Amounts | undefined {
    return this.#sums.get(key);
  }

  /** Counts a record, or with -1 takes it out again as it is: so before each of its changes. */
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
