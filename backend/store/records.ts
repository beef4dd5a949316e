import type { Journal } from './journal';
import type { Change } from './store';
import { Tally } from './tally';

interface Identified {
  readonly id: string;
}

type KeyOf<T> = (record: T) => string | null | undefined;

/**
 * All records of one kind. Change them only through this class: it saves each change before the
 * call that made it is answered.
 */
export class Records<T extends Identified> {
  #records = new Map<string, T>();
  #indexes: Index<T>[] = [];
  #tallies: { count(record: T, times: 1 | -1): void }[] = [];
  #onChange: (record: T) => void = () => {};

  constructor(
    private readonly kind: string,
    private readonly journal: Journal,
    /**
     * The starting values of the record. They fill in fields that older versions of the service
     * didn't save. Where that isn't enough, a function completes a saved record.
     */
    start: NoInfer<Partial<T> | ((kept: T) => T)>,
  ) {
    const complete = typeof start === 'function' ? start : (kept: T): T => ({ ...start, ...kept });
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
    this.#count(this.#records.get(record.id), -1);
    this.#file(record);
    this.journal.note(this.kind, record.id, record);
    this.#onChange(record);
    return record;
  }

  update(record: T, changes: Partial<Omit<T, 'id'>>): void {
    // The caller may still hold a record that was deleted in the meantime.
    const isThere = this.#records.get(record.id) === record;
    if (isThere) this.#count(record, -1);
    Object.assign(record, changes);
    if (!isThere) return;
    this.#file(record);
    this.journal.note(this.kind, record.id, record);
    this.#onChange(record);
  }

  remove(id: string): void {
    this.#count(this.#records.get(id), -1);
    if (!this.#records.delete(id)) return;
    for (const index of this.#indexes) index.drop(id);
    this.journal.note(this.kind, id, null);
  }

  /**
   * Removes a record from memory for good, and moves it to the history of the account `pastOf`. The
   * caller must save the returned change, together with the totals that replace the record.
   */
  rest(record: T, pastOf: string): Change {
    const { id } = record;
    this.#count(record, -1);
    this.#records.delete(id);
    for (const index of this.#indexes) index.drop(id);
    return { kind: this.kind, id, document: record, pastOf };
  }

  /**
   * Adds a record without saving it. The caller saves the returned change together with others, or
   * not at all.
   */
  place(record: T): Change {
    this.#count(this.#records.get(record.id), -1);
    this.#file(record);
    return { kind: this.kind, id: record.id, document: record };
  }

  clear(): void {
    for (const id of this.#records.keys()) this.remove(id);
  }

  /** Calls `listener` for each record that is added or changed. There can be only one listener. */
  onChange(listener: (record: T) => void): void {
    this.#onChange = listener;
  }

  /**
   * Creates an index, which finds records by a key other than their id, without going through all
   * of them.
   */
  index(keyOf: KeyOf<T>): (key: string) => readonly T[] {
    const index = new Index(keyOf);
    for (const record of this.#records.values()) index.file(record);
    this.#indexes.push(index);
    return (key) => index.find(key);
  }

  /** Adds up amounts of the records with the same key, and keeps the sums up to date. */
  tally<Amounts extends Record<string, number>>(
    keyOf: (record: T) => string | null,
    amountsOf: (record: T) => Amounts,
  ): (key: string) => Amounts | undefined {
    const tally = new Tally(keyOf, amountsOf);
    for (const record of this.#records.values()) tally.count(record, 1);
    this.#tallies.push(tally);
    return (key) => tally.sumOf(key);
  }

  #file(record: T): void {
    this.#records.set(record.id, record);
    for (const index of this.#indexes) index.file(record);
    this.#count(record, 1);
  }

  #count(record: T | undefined, times: 1 | -1): void {
    if (record) for (const tally of this.#tallies) tally.count(record, times);
  }
}

/** All records with the same key. */
interface Group<T> {
  readonly key: string;
  readonly records: Map<string, T>;
}

class Index<T extends Identified> {
  #groups = new Map<string, Group<T>>();
  #groupOf = new Map<string, Group<T>>();

  constructor(private readonly keyOf: KeyOf<T>) {}

  find(key: string): readonly T[] {
    const group = this.#groups.get(key);
    return group ? [...group.records.values()] : [];
  }

  file(record: T): void {
    const key = this.keyOf(record);
    const former = this.#groupOf.get(record.id);
    if (key && former?.key === key) {
      former.records.set(record.id, record);
      return;
    }
    this.drop(record.id);
    if (!key) return;
    const group = this.#groups.get(key) ?? { key, records: new Map<string, T>() };
    group.records.set(record.id, record);
    this.#groups.set(key, group);
    this.#groupOf.set(record.id, group);
  }

  drop(id: string): void {
    const group = this.#groupOf.get(id);
    if (!group) return;
    this.#groupOf.delete(id);
    group.records.delete(id);
    if (group.records.size === 0) this.#groups.delete(group.key);
  }
}
