import type { Clock } from '../clock';

/** When each account's app was last heard: by any call, or by a channel that is open now. */
export class Presence {
  #heardAt = new Map<string, number>();
  #channels = new Map<string, number>();

  /** Nobody was heard before the service ran. */
  readonly since: number;

  constructor(private readonly clock: Clock) {
    this.since = clock.now();
  }

  hear(accountId: string): void {
    this.#heardAt.set(accountId, this.clock.now());
  }

  /** A channel has opened; the function returned closes it. */
  open(accountId: string): () => void {
    this.#count(accountId, 1);
    let isOpen = true;
    return () => {
      if (!isOpen) return;
      isOpen = false;
      this.#count(accountId, -1);
      this.hear(accountId);
    };
  }

  /** Null before the first sign since the service runs. */
  heardAt(accountId: string): number | null {
    const now = this.clock.now();
    if (this.#channels.get(accountId)) return now;
    const heardAt = this.#heardAt.get(accountId) ?? null;
    return heardAt !== null && heardAt <= now ? heardAt : null;
  }

  #count(accountId: string, more: number): void {
    const open = (this.#channels.get(accountId) ?? 0) + more;
    if (open > 0) this.#channels.set(accountId, open);
    else this.#channels.delete(accountId);
  }
}
