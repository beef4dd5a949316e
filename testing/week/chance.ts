export interface Chance {
  /** Returns true in `share` percent of all cases. */
  percent(share: number): boolean;
  /** A whole number from `least` to `most`. */
  between(least: number, most: number): number;
  of<T>(list: readonly T[]): T;
}

/** Random choices that are the same each time for the same seed. */
export function chanceFrom(seed: number): Chance {
  let state = seed;
  function next(): number {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  }
  const between = (least: number, most: number) => least + Math.floor(next() * (most - least + 1));
  return {
    percent: (share) => next() * 100 < share,
    between,
    of: (list) => list[between(0, list.length - 1)]!,
  };
}
