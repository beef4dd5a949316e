import type { Journal } from './journal';
import type { Change } from './store';

/** How many people's history is cached. Somebody who reads one page of it often reads the next. */
const MOST_HELD = 20;

/**
 * Old records that are only in the database, each as part of one person's history. They are read
 * while that person looks at them, and nobody changes them any more.
 */
export class Archive {
  /**
   * Records that are being moved to the history. The database may or may not have them there
   * already.
   */
  #leaving = new Set<Change>();
  #written: Promise<void> = Promise.resolve();
  /** For each person, an object that is replaced whenever their history changes. */
  #editions = new Map<string, object>();
  #held = new Map<string, readonly Change[]>();
  #forgotten: Promise<void> = Promise.resolve();

  constructor(private readonly journal: Journal) {}

  /** Whether there is an archive. Without a database, everything stays in memory. */
  get isThere(): boolean {
    return this.journal.isKept;
  }

  /**
   * Saves records that have just left memory, together with the totals that replace them, all or
   * nothing. Each total includes the earlier ones, so these writes keep their order.
   */
  add(changes: readonly Change[]): Promise<void> {
    const leaving = changes.filter(({ pastOf }) => pastOf);
    for (const change of leaving) this.#leaving.add(change);
    this.#turn(leaving);
    const areMeant = () => leaving.every((change) => this.#leaving.has(change));
    this.#written = this.#written.then(async () => {
      await this.journal.writeTogether(changes, areMeant);
      for (const change of leaving) this.#leaving.delete(change);
      this.#turn(leaving);
    });
    return this.#written;
  }

  async of(accountId: string): Promise<readonly Change[]> {
    for (;;) {
      const edition = this.#editions.get(accountId);
      const forgotten = this.#forgotten;
      await forgotten;
      const held = this.#held.get(accountId);
      if (held) return held;
      const written = await this.journal.pastOf(accountId);
      // Read again if the history has changed in the meantime: records that were just written to it
      // may be missing from both lists.
      const isSame = edition === this.#editions.get(accountId) && forgotten === this.#forgotten;
      if (!isSame) continue;
      const leaving = [...this.#leaving].filter(({ pastOf }) => pastOf === accountId);
      const known = new Map(
        [...written, ...leaving].map((each) => [`${each.kind}/${each.id}`, each]),
      );
      const past = [...known.values()];
      const [oldest] = this.#held.keys();
      if (oldest && this.#held.size >= MOST_HELD) this.#held.delete(oldest);
      this.#held.set(accountId, past);
      return past;
    }
  }

  clear(): void {
    this.#leaving.clear();
    this.#held.clear();
    this.#forgotten = this.journal.forgetPast();
  }

  #turn(changes: readonly Change[]): void {
    const edition = {};
    for (const { pastOf = '' } of changes) {
      this.#editions.set(pastOf, edition);
      this.#held.delete(pastOf);
    }
  }
}
