import { DAY_MS } from '@/domain/venezuelaTime';

import type { Clock } from '../clock';

/**
 * When each account's app was last heard, and each session of it: by any call, or by a channel that is
 * open now.
 */
export class Presence {
  #heardAt = new Map<string, number>();
  #channels = new Map<string, number>();

  /** Nobody was heard before the service ran. */
  readonly since: number;

  constructor(private readonly clock: Clock) {
    this.since = clock.now();
  }

  hear(...ids: [accountId: string, sessionId?: string]): void {
    for (const id of ids) if (id) this.#heardAt.set(id, this.clock.now());
  }

  /** A channel has opened; the function returned closes it. */
  open(...ids: [accountId: string, sessionId?: string]): () => void {
    this.#count(ids, 1);
    let isOpen = true;
    return () => {
      if (!isOpen) return;
      isOpen = false;
      this.#count(ids, -1);
      this.hear(...ids);
    };
  }

  /** When an account or a session was last heard; null before its first sign since the service runs. */
  heardAt(id: string): number | null {
    const now = this.clock.now();
    if (this.#channels.get(id)) return now;
    const heardAt = this.#heardAt.get(id) ?? null;
    return heardAt !== null && heardAt <= now ? heardAt : null;
  }

  /** Whoever was heard that long ago counts as silent either way. */
  forgetOld(): void {
    const since = this.clock.now() - DAY_MS;
    for (const [id, at] of this.#heardAt) if (at < since) this.#heardAt.delete(id);
  }

  #count(ids: readonly (string | undefined)[], more: number): void {
    for (const id of ids) {
      if (!id) continue;
      const open = (this.#channels.get(id) ?? 0) + more;
      if (open > 0) this.#channels.set(id, open);
      else this.#channels.delete(id);
    }
  }
}
