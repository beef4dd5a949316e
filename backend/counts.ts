import type { Clock } from './clock';

const TIDY_MS = 60_000;

interface Count {
  count: number;
  from: number;
  until: number;
}

/** After the machine's clock was set back, a count from the future would last much too long. */
const isValid = ({ from, until }: Count, now: number): boolean => from <= now && now < until;

/** Counts how often something happens. Each count starts again some time after its first event. */
export class Counts {
  readonly #counts = new Map<string, Count>();
  #tidiedAt = 0;

  constructor(private readonly clock: Clock) {}

  add(key: string, forMs: number): void {
    const now = this.clock.now();
    if (Math.abs(now - this.#tidiedAt) >= TIDY_MS) this.#tidy(now);
    const known = this.#known(key);
    if (known) known.count += 1;
    else this.#counts.set(key, { count: 1, from: now, until: now + forMs });
  }

  /** When the limit no longer applies; 0 if the count hasn't reached it. */
  endOf(key: string, most: number): number {
    const known = this.#known(key);
    return known && known.count >= most ? known.until : 0;
  }

  forget(key: string): void {
    this.#counts.delete(key);
  }

  clear(): void {
    this.#counts.clear();
  }

  #known(key: string) {
    const known = this.#counts.get(key);
    return known && isValid(known, this.clock.now()) ? known : undefined;
  }

  #tidy(now: number): void {
    this.#tidiedAt = now;
    for (const [key, count] of this.#counts) if (!isValid(count, now)) this.#counts.delete(key);
  }
}
