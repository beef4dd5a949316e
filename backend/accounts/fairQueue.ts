import { Refusal } from '../refusal';

interface Waiting {
  begin: () => void;
  refuse: (reason: Refusal) => void;
}

/**
 * Runs only a few tasks at once. Callers take turns, so that nobody waits for the hundreds of calls
 * of somebody else. If too many calls are waiting, the caller with the most of them loses the last
 * one.
 */
export class FairQueue {
  /** The waiting calls, by caller. The first caller has the next turn. */
  readonly #lines = new Map<string, Waiting[]>();
  #running = 0;
  #waiting = 0;

  constructor(private readonly limits: { atOnce: number; mostWaiting: number }) {}

  async run<T>(caller: string, work: () => Promise<T>): Promise<T> {
    if (this.#running < this.limits.atOnce) this.#running += 1;
    else await this.#turn(caller);
    try {
      return await work();
    } finally {
      // Pass the place on to the next waiting call.
      const next = this.#next();
      if (next) next.begin();
      else this.#running -= 1;
    }
  }

  #turn(caller: string): Promise<void> {
    return new Promise((begin, refuse) => {
      const line = this.#lines.get(caller) ?? [];
      line.push({ begin, refuse });
      this.#lines.set(caller, line);
      this.#waiting += 1;
      if (this.#waiting > this.limits.mostWaiting) this.#sendAway();
    });
  }

  #next(): Waiting | undefined {
    const [first] = this.#lines;
    if (!first) return undefined;
    const [caller, line] = first;
    const next = line.shift();
    this.#lines.delete(caller);
    if (line.length > 0) this.#lines.set(caller, line);
    this.#waiting -= 1;
    return next;
  }

  #sendAway(): void {
    const lines = [...this.#lines];
    const [caller, line] = lines.reduce((one, other) =>
      other[1].length > one[1].length ? other : one,
    );
    const last = line.pop();
    if (line.length === 0) this.#lines.delete(caller);
    this.#waiting -= 1;
    last?.refuse(
      new Refusal(503, 'Hay muchas personas entrando. Inténtalo nuevamente en unos segundos.'),
    );
  }
}
