import type { Journal } from './journal';
import type { Change } from './store';

/** The past of this many people is held in memory, since whoever reads one page of it often reads the next. */
const MOST_HELD = 20;

/**
 * Records that have left memory for good. The database keeps them as the past of one person, and they are read
 * again while that person looks at them. Nobody changes them any more.
 */
export class Archive {
  /** Records that are being written as somebody's past: the database may have them already or not. */
  #leaving = new Set<Change>();
  #written: Promise<void> = Promise.resolve();
  /** For each person an object that is replaced whenever their past changes. */
  #editions = new Map<string, object>();
  #held = new Map<string, readonly Change[]>();
  #forgotten: Promise<void> = Promise.resolve();

  constructor(private readonly journal: Journal) {}

  /** Whether there is an archive: without a database everything stays in memory. */
  get isThere(): boolean {
    return this.journal.isKept;
  }

  /**
   * Writes records that have just left memory, together with the sums that stand for them from now on: all of
   * it or nothing. Each sum includes the earlier ones, so they are written in their order.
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
      // More has left memory while the database was read, and may be missing in both: read again.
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
