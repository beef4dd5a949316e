import { DAY_MS } from '@/domain/venezuelaTime';

import type { Clock } from '../clock';

/**
 * After a restart, phones may need this long to connect again. Until then, nobody knows which drivers
 * are there, and notifications may reach nobody.
 */
export const RETURN_MS = 15_000;
/**
 * After this time without contact, people may have no connection. They are also silent while their
 * screen is off, but look at it more often than this while they wait for a vehicle.
 */
export const GAP_MS = 10 * 60_000;

/**
 * When each account and each session was last heard from, by any call or by a live connection that
 * is open now.
 */
export class Presence {
  /** The last time, and the first one since a long gap. */
  #heardAt = new Map<string, { last: number; sinceGap: number }>();
  #channels = new Map<string, number>();

  /** When the service started. Nobody was heard from before. */
  readonly since: number;

  constructor(private readonly clock: Clock) {
    this.since = clock.now();
  }

  hear(...ids: [accountId: string, sessionId?: string]): void {
    const last = this.clock.now();
    for (const id of ids) if (id) this.#heardAt.set(id, { last, sinceGap: this.reachedSince(id) });
  }

  /**
   * Since when an account or a session has been in contact without a long gap. During such a gap,
   * this is the current time.
   */
  reachedSince(id: string): number {
    const now = this.clock.now();
    const heardAt = this.heardAt(id);
    if (heardAt === null || now - heardAt > GAP_MS) return now;
    return this.backAt(id);
  }

  /** When the latest contact began, after a long gap. It may have ended since. */
  backAt(id: string): number {
    return this.#heardAt.get(id)?.sinceGap ?? this.clock.now();
  }

  /** Notes that a live connection has opened. The returned function notes its end. */
  open(...ids: [accountId: string, sessionId?: string]): () => void {
    this.hear(...ids);
    this.#count(ids, 1);
    let isOpen = true;
    return () => {
      if (!isOpen) return;
      isOpen = false;
      this.hear(...ids);
      this.#count(ids, -1);
    };
  }

  /**
   * When an account or a session was last heard from; null if it wasn't since the service started,
   * or if that was forgotten (`forgetOld`).
   */
  heardAt(id: string): number | null {
    const now = this.clock.now();
    if (this.#channels.get(id)) return now;
    const heardAt = this.#heardAt.get(id)?.last ?? null;
    return heardAt !== null && heardAt <= now ? heardAt : null;
  }

  forget(id: string): void {
    this.#heardAt.delete(id);
  }

  /** Forgets entries that are so old that they make no difference any more. */
  forgetOld(): void {
    const since = this.clock.now() - DAY_MS;
    for (const [id, { last }] of this.#heardAt) if (last < since) this.#heardAt.delete(id);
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
