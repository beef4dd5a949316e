import { AsyncLocalStorage } from 'node:async_hooks';
import { setTimeout as pause } from 'node:timers/promises';

import { ALL_PAST, PICTURE, Replaced, Unstorable } from './store';
import type { Change, Store } from './store';

const RETRY_MS = 5000;
/**
 * How long a read waits until other calls' changes are saved. After that, it may show some that
 * aren't saved yet.
 */
const READ_PATIENCE_MS = 1000;
/** The pause between two attempts while the service is stopping and only waits for the database. */
const LAST_RETRY_MS = 1000;

/**
 * Saves every changed record. Changes that come together share a write, and after a failure the
 * next write includes them. A record that the store refuses is left out until it changes again, so
 * that the others can be saved. Without a store, nothing is saved.
 */
export class Journal {
  #changes = new Map<string, Change>();
  #running: Promise<void> = Promise.resolve();
  #next: Promise<void> | null = null;
  /** The changes that are being written. */
  #writing = new Map<string, Change>();
  #isFailing = false;
  #isClosed = false;
  #retry: ReturnType<typeof setTimeout> | undefined;

  #refused = new Set<string>();
  /** The keys of the records that the current call has changed; null once its work is done. */
  #call = new AsyncLocalStorage<{ changed: string[] | null }>();

  #kept = new Map<string, object[]>();

  /** Opens the journal of a store and loads the store's records. */
  static async open(store?: Store, onReplaced?: () => void): Promise<Journal> {
    const journal = new Journal(store, onReplaced);
    journal.#keep((await store?.load()) ?? []);
    return journal;
  }

  /** A journal with these records, which saves no changes. */
  static of(written: readonly Change[]): Journal {
    const journal = new Journal();
    journal.#keep(written);
    return journal;
  }

  /** An empty journal, which saves no changes. */
  static forNothing(): Journal {
    return new Journal();
  }

  private constructor(
    private readonly store?: Store,
    private readonly onReplaced = () => {},
  ) {}

  #keep(written: readonly Change[]): void {
    for (const { kind, document } of written) {
      if (!document) continue;
      const same = this.#kept.get(kind) ?? [];
      same.push(document);
      this.#kept.set(kind, same);
    }
  }

  /** Whether changes are saved at all. */
  get isKept(): boolean {
    return this.store !== undefined;
  }

  /** The records of a kind as they were saved before the restart. They are returned only once. */
  take(kind: string): object[] {
    const kept = this.#kept.get(kind) ?? [];
    this.#kept.delete(kind);
    return kept;
  }

  note(kind: string, id: string, document: object | null): void {
    if (!this.store) return;
    const key = `${kind}/${id}`;
    this.#changes.set(key, { kind, id, document });
    this.#call.getStore()?.changed?.push(key);
    // Save it even if no call waits for that, since the town also changes by itself.
    void this.saved().catch(() => undefined);
  }

  /**
   * Saves these changes in a write of their own, all or nothing. It tries until it succeeds, the
   * service stops, or `areMeant` returns false because the changes are no longer wanted.
   */
  async writeTogether(changes: readonly Change[], areMeant: () => boolean): Promise<void> {
    for (let tries = 1; areMeant() && !this.#isClosed; tries += 1) {
      try {
        await this.store?.write(changes);
        return;
      } catch (error) {
        if (tries === 1)
          console.error(`Old rides can’t be moved to the history yet: ${reasonOf(error)}`);
        await pause(RETRY_MS, undefined, { ref: false });
      }
    }
  }

  async pastOf(accountId: string): Promise<Change[]> {
    return (await this.store?.pastOf(accountId)) ?? [];
  }

  /** Finds a picture, even if it isn't written yet. */
  async picture(id: string): Promise<object | null> {
    const key = `${PICTURE}/${id}`;
    const change = this.#changes.get(key) ?? this.#writing.get(key);
    return change ? change.document : ((await this.store?.picture(id)) ?? null);
  }

  async forgetPast(): Promise<void> {
    this.note(ALL_PAST, 'all', null);
    await this.saved().catch(() => undefined);
  }

  /**
   * Runs the work of a call, then returns whether all its changes are saved. For a call that only
   * reads, that is always true.
   */
  async follow<T>(
    work: () => Promise<T>,
    isRead: boolean,
  ): Promise<{ result: T; isSaved: boolean }> {
    if (isRead) {
      const result = await work();
      await this.#savedSoon();
      return { result, isSaved: true };
    }
    const call: { changed: string[] | null } = { changed: [] };
    const result = await this.#call.run(call, work);
    const changed = call.changed ?? [];
    // Timers that the call has started still run in its context, and must not add to the list.
    call.changed = null;
    const isSaved = await this.saved().then(
      () => !changed.some((key) => this.#refused.has(key)),
      () => false,
    );
    return { result, isSaved };
  }

  /**
   * Waits until everything is saved, but only for a short time, so that people can read while the
   * database is unavailable.
   */
  async #savedSoon(): Promise<void> {
    const isAllWritten = this.#changes.size === 0 && this.#writing.size === 0;
    if (this.#isFailing || isAllWritten) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const limit = new Promise<void>((resolve) => {
      timer = setTimeout(resolve, READ_PATIENCE_MS);
    });
    await Promise.race([this.saved().catch(() => undefined), limit]);
    clearTimeout(timer);
  }

  /** Resolves when all changes so far are written or refused. Rejects when the store fails. */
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

  /** Waits until everything is saved, since reads may have shown changes that aren't yet. */
  async close(): Promise<void> {
    this.#isClosed = true;
    const notice = setTimeout(() => {
      const waiting = this.#changes.size + this.#writing.size;
      console.error(
        `Changes waiting for the database: ${waiting}. The service stops once they are saved.`,
      );
    }, LAST_RETRY_MS);
    while (!(await this.#isDone())) await pause(LAST_RETRY_MS);
    clearTimeout(notice);
    clearTimeout(this.#retry);
    await this.store?.close();
  }

  async #isDone(): Promise<boolean> {
    clearTimeout(this.#retry);
    return this.saved().then(
      () => true,
      (error) => error instanceof Replaced,
    );
  }

  async #write(): Promise<void> {
    const changes = this.#changes;
    this.#changes = new Map();
    this.#writing = changes;
    try {
      await this.#writeAccepted([...changes]);
      if (this.#isFailing) console.info('Saving works again.');
      this.#isFailing = false;
    } catch (error) {
      this.#changes = new Map([...changes, ...this.#changes]);
      if (!this.#isFailing) console.error(`Changes can’t be saved: ${reasonOf(error)}`);
      this.#isFailing = true;
      if (error instanceof Replaced) this.onReplaced();
      clearTimeout(this.#retry);
      this.#retry = setTimeout(() => void this.saved().catch(() => undefined), RETRY_MS);
      this.#retry.unref();
      throw error;
    } finally {
      this.#writing = new Map();
    }
  }

  /**
   * One refused record makes the whole write fail, so the write is halved again and again until
   * that record is found.
   */
  async #writeAccepted(changes: [key: string, change: Change][]): Promise<void> {
    try {
      await this.store?.write(changes.map(([, change]) => change));
      for (const [key] of changes) this.#refused.delete(key);
    } catch (error) {
      if (!(error instanceof Unstorable)) throw error;
      const half = Math.ceil(changes.length / 2);
      if (half < changes.length) {
        await this.#writeAccepted(changes.slice(0, half));
        await this.#writeAccepted(changes.slice(half));
      } else {
        for (const [key] of changes) this.#leaveOut(key, error);
      }
    }
  }

  #leaveOut(key: string, { message }: Error): void {
    if (!this.#refused.has(key)) {
      console.error(
        `"${key.slice(0, 100)}" can’t be saved until it changes. Everything else is saved. ${message}`,
      );
    }
    this.#refused.add(key);
  }
}

/**
 * The beginning of an error's text, since some databases add everything that should have been
 * written.
 */
function reasonOf(error: unknown): string {
  const { code = '', message = '' } = Object(error) as { code?: string; message?: string };
  return `${message} ${code}`.trim().slice(0, 300);
}
