import type { Journal } from './journal';
import type { Change } from './store';

/** So many people's past is held at a time, for whoever turns its pages. */
const MOST_HELD = 20;

/**
 * What has left memory for good. It stays written as the past of one person, who gets it back into memory
 * while they look at it; nobody changes it any more.
 */
export class Archive {
  /** On its way: the database may have it already or not. */
  #leaving = new Set<Change>();
  #written: Promise<void> = Promise.resolve();
  /** By person: another one whenever more of them has left, or what has left is written. */
  #editions = new Map<string, object>();
  #held = new Map<string, readonly Change[]>();
  #forgotten: Promise<void> = Promise.resolve();

  constructor(private readonly journal: Journal) {}

  /** Without a database all stays in memory. */
  get isThere(): boolean {
    return this.journal.isKept;
  }

  /**
   * What has just left memory, with the sums that stand for it from now on: all of it is written or nothing.
   * Each sum holds the ones before, so they are written in their order.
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
      // Something has left meanwhile, and may stand in neither.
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
