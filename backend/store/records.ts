import type { Journal } from './journal';

interface Identified {
  readonly id: string;
}

type KeyOf<T> = (record: T) => string | null | undefined;

/**
 * All records of one kind, and the one door through which they change: each change is written down
 * before the call that made it is answered. Everybody else reads them.
 */
export class Records<T extends Identified> {
  #records = new Map<string, T>();
  #indexes: Index<T>[] = [];
  #onChange: (record: T) => void = () => {};

  constructor(
    private readonly kind: string,
    private readonly journal: Journal,
    /** Adds what an older edition of the service didn't write yet. */
    complete: (record: T) => T = (record) => record,
  ) {
    for (const kept of journal.take(kind)) this.#file(complete(kept as T));
  }

  get size(): number {
    return this.#records.size;
  }

  get(id: string | null | undefined): T | undefined {
    return id ? this.#records.get(id) : undefined;
  }

  all(): T[] {
    return [...this.#records.values()];
  }

  add(record: T): T {
    this.#file(record);
    this.journal.note(this.kind, record.id, record);
    this.#onChange(record);
    return record;
  }

  update(record: T, changes: Partial<Omit<T, 'id'>>): void {
    Object.assign(record, changes);
    // Somebody may still hold a record that is gone.
    if (this.#records.get(record.id) !== record) return;
    this.#file(record);
    this.journal.note(this.kind, record.id, record);
    this.#onChange(record);
  }

  remove(id: string): void {
    if (!this.#records.delete(id)) return;
    for (const index of this.#indexes) index.drop(id);
    this.journal.note(this.kind, id, null);
  }

  clear(): void {
    for (const id of this.#records.keys()) this.remove(id);
  }

  /** Hears of each record that is new or has changed. */
  onChange(listener: (record: T) => void): void {
    this.#onChange = listener;
  }

  /** Finds records by something else than their id, without looking at all of them. */
  index(keyOf: KeyOf<T>): (key: string) => readonly T[] {
    const index = new Index(keyOf);
    for (const record of this.#records.values()) index.file(record);
    this.#indexes.push(index);
    return (key) => index.find(key);
  }

  #file(record: T): void {
    this.#records.set(record.id, record);
    for (const index of this.#indexes) index.file(record);
  }
}

class Index<T extends Identified> {
  #keys = new Map<string, string>();
  #found = new Map<string, Map<string, T>>();

  constructor(private readonly keyOf: KeyOf<T>) {}

  find(key: string): readonly T[] {
    const found = this.#found.get(key);
    return found ? [...found.values()] : [];
  }

  file(record: T): void {
    const key = this.keyOf(record);
    if (this.#keys.get(record.id) === key) {
      if (key) this.#found.get(key)?.set(record.id, record);
      return;
    }
    this.drop(record.id);
    if (!key) return;
    this.#keys.set(record.id, key);
    const found = this.#found.get(key) ?? new Map<string, T>();
    this.#found.set(key, found.set(record.id, record));
  }

  drop(id: string): void {
    const key = this.#keys.get(id);
    if (!key) return;
    this.#keys.delete(id);
    const found = this.#found.get(key);
    found?.delete(id);
    if (found?.size === 0) this.#found.delete(key);
  }
}
