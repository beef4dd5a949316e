import type { Clock } from './clock';

const TIDY_MS = 60_000;

/** Counts how often something happens. Each count starts again some time after its first event. */
export class Counts {
  readonly #counts = new Map<string, { count: number; until: number }>();
  #tidyAt = 0;

  constructor(private readonly clock: Clock) {}

  add(key: string, forMs: number): void {
    const now = this.clock.now();
    if (now >= this.#tidyAt) this.#tidy(now);
    const known = this.#known(key);
    if (known) known.count += 1;
    else this.#counts.set(key, { count: 1, until: now + forMs });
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
    return known && known.until > this.clock.now() ? known : undefined;
  }

  #tidy(now: number): void {
    this.#tidyAt = now + TIDY_MS;
    for (const [key, { until }] of this.#counts) if (until <= now) this.#counts.delete(key);
  }
}
