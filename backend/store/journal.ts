import type { Change, Store } from './store';

const RETRY_MS = 5000;

/**
 * Writes every changed record. Changes that come together share a write; one that fails keeps its
 * changes for the next. Without a store all ends with the process.
 */
export class Journal {
  #changes = new Map<string, Change>();
  #running: Promise<void> = Promise.resolve();
  #next: Promise<void> | null = null;
  #isFailing = false;
  #retry: ReturnType<typeof setTimeout> | undefined;

  #kept = new Map<string, object[]>();

  /** Without a store nothing is kept. */
  static async open(store?: Store): Promise<Journal> {
    const journal = new Journal(store);
    for (const { kind, document } of (await store?.load()) ?? []) {
      if (!document) continue;
      const same = journal.#kept.get(kind) ?? [];
      same.push(document);
      journal.#kept.set(kind, same);
    }
    return journal;
  }

  /** Of what ends with the process. */
  static forNothing(): Journal {
    return new Journal();
  }

  private constructor(private readonly store?: Store) {}

  /** The records of a kind as they were before the restart; handed out once. */
  take(kind: string): object[] {
    const kept = this.#kept.get(kind) ?? [];
    this.#kept.delete(kind);
    return kept;
  }

  note(kind: string, id: string, document: object | null): void {
    if (!this.store) return;
    this.#changes.set(`${kind}/${id}`, { kind, id, document });
    // Also when no call waits for it: the town changes by itself.
    void this.saved().catch(() => undefined);
  }

  /** When all that has changed so far is written. Rejects when it can't be. */
  saved(): Promise<void> {
    if (this.#changes.size === 0) return this.#running;
    this.#next ??= this.#running
      .catch(() => undefined)
      .then(() => {
        this.#next = null;
        this.#running = this.#write();
        return this.#running;
      });
    return this.#next;
  }

  async close(): Promise<void> {
    clearTimeout(this.#retry);
    await this.saved().catch(() => undefined);
    clearTimeout(this.#retry);
    await this.store?.close();
  }

  async #write(): Promise<void> {
    const changes = this.#changes;
    this.#changes = new Map();
    try {
      await this.store?.write([...changes.values()]);
      if (this.#isFailing) console.info('The town is written down again.');
      this.#isFailing = false;
    } catch (error) {
      this.#changes = new Map([...changes, ...this.#changes]);
      if (!this.#isFailing) console.error('The town can’t be written down:', error);
      this.#isFailing = true;
      clearTimeout(this.#retry);
      this.#retry = setTimeout(() => void this.saved().catch(() => undefined), RETRY_MS);
      this.#retry.unref();
      throw error;
    }
  }
}
