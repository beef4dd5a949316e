import type { Clock } from '../clock';
import { notNow } from '../refusal';
import type { Journal } from '../store/journal';
import { Records } from '../store/records';
import type { Change } from '../store/store';

/**
 * Where money can be: a passenger's balance, the money held for a ride, a driver's account with
 * Kelto (below 0, it is a debt), and a payout on its way. Outside the town are the bank, cash and
 * Kelto itself.
 */
export type Pot =
  | `${'wallet' | 'ride' | 'driver' | 'payout'}/${string}`
  | 'bank'
  | 'cash'
  | 'kelto';

/** An amount that moved from one pot to another. It never changes. */
export interface Entry {
  /** Says what the money was for, such as "hold/viaje-1", so that nothing is booked twice. */
  readonly id: string;
  readonly from: Pot;
  readonly to: Pot;
  readonly cents: number;
  readonly at: number;
}

const NEW_ENTRY: Omit<Entry, 'id' | 'from' | 'to' | 'cents' | 'at'> = {};

/** The pots whose entries are shown to people. Each of these has its own list. */
type Followed = `${'wallet' | 'driver'}/${string}`;
const isFollowed = (pot: Pot): pot is Followed => /^(wallet|driver)\//.test(pot);

/** Pots that can't be overdrawn. */
const NEVER_BELOW_ZERO = /^(wallet|ride|payout)\//;

/** The part of a pot's balance that comes from entries which are no longer in memory. */
interface Opening {
  readonly id: Pot;
  readonly cents: number;
}

/**
 * The money of the town. Balances are always calculated from the entries, so the two can't
 * disagree.
 */
export class Ledger {
  #entries: Records<Entry>;
  #openings: Records<Opening>;
  readonly #charges: (pot: string) => readonly Entry[];
  /** The balance of every pot that isn't empty. */
  #balances = new Map<Pot, number>();
  /** The entries of each followed pot, oldest first. */
  #stories = new Map<Pot, Entry[]>();

  constructor(
    private readonly clock: Clock,
    journal: Journal,
  ) {
    this.#entries = new Records('entry', journal, NEW_ENTRY);
    this.#charges = this.#entries.index(({ id, to }) => (id.startsWith('charge/') ? to : null));
    this.#openings = new Records('opening', journal, { cents: 0 });
    for (const { id, cents } of this.#openings.all()) this.#change(id, cents);
    for (const entry of this.#entries.all().sort((a, b) => a.at - b.at)) this.#count(entry);
  }

  balance(pot: Pot): number {
    return this.#balances.get(pot) ?? 0;
  }

  /** All entries into and out of a pot, oldest first. */
  entriesOf(pot: Followed): readonly Entry[] {
    return this.#stories.get(pot) ?? [];
  }

  /** The entries of a pot since a time, newest first. */
  entriesSince(pot: Followed, time: number): Entry[] {
    const entries = this.entriesOf(pot);
    const before = entries.findLastIndex(({ at }) => at < time);
    return entries.slice(before + 1).toReversed();
  }

  /**
   * The fare charges that were paid into a pot. They are few compared to the entries of its rides.
   */
  chargesOf(pot: Followed): readonly Entry[] {
    return this.#charges(pot);
  }

  find(id: string): Entry | undefined {
    return this.#entries.get(id);
  }

  /** Every pot that isn't empty, with its balance. The balances always add up to zero. */
  balances(): [Pot, number][] {
    return [...this.#balances];
  }

  /**
   * Moves an amount, only once for each id. Change the record that it belongs to at the same time,
   * without waiting for anything in between: then both are saved together.
   */
  move(id: string, from: Pot, to: Pot, cents: number): void {
    if (this.#entries.get(id) || cents === 0) return;
    if (!Number.isSafeInteger(cents) || cents < 0) throw new Error(`${id} can't move ${cents}`);
    if (NEVER_BELOW_ZERO.test(from) && this.balance(from) < cents) {
      throw notNow('No tienes saldo suficiente.', 'INSUFFICIENT_BALANCE');
    }
    this.#count(this.#entries.add({ id, from, to, cents, at: this.clock.now() }));
  }

  /**
   * Adds an entry from another ledger, for pages that show the history together with current
   * entries.
   */
  include(entry: Entry): void {
    if (this.#entries.get(entry.id)) return;
    this.#entries.place(entry);
    this.#count(entry);
  }

  /**
   * Moves entries out of memory, to the history of the account `pastOf`. The pots keep their
   * balances. The caller must save the returned changes.
   */
  rest(entries: readonly Entry[], pastOf: string): Change[] {
    const left = new Map<Pot, number>();
    for (const entry of entries) {
      const { from, to, cents } = entry;
      left.set(from, (left.get(from) ?? 0) - cents);
      left.set(to, (left.get(to) ?? 0) + cents);
      for (const pot of [from, to]) {
        const story = this.#stories.get(pot) ?? [];
        const place = story.indexOf(entry);
        if (place >= 0) story.splice(place, 1);
      }
    }
    const openings = [...left]
      .filter(([, cents]) => cents !== 0)
      .map(([id, cents]) =>
        this.#openings.place({ id, cents: (this.#openings.get(id)?.cents ?? 0) + cents }),
      );
    return [...entries.map((entry) => this.#entries.rest(entry, pastOf)), ...openings];
  }

  clear(): void {
    this.#entries.clear();
    this.#openings.clear();
    this.#balances.clear();
    this.#stories.clear();
  }

  #count(entry: Entry): void {
    const { from, to, cents } = entry;
    this.#change(from, -cents);
    this.#change(to, cents);
    for (const pot of new Set([from, to])) if (isFollowed(pot)) this.#tell(pot, entry);
  }

  #change(pot: Pot, cents: number): void {
    const balance = this.balance(pot) + cents;
    if (balance === 0) this.#balances.delete(pot);
    else this.#balances.set(pot, balance);
  }

  /**
   * Inserts an entry by its time, since entries that are created for a past day come before
   * today's.
   */
  #tell(pot: Pot, entry: Entry): void {
    const entries = this.#stories.get(pot) ?? [];
    const before = entries.findLastIndex(({ at }) => at <= entry.at);
    entries.splice(before + 1, 0, entry);
    this.#stories.set(pot, entries);
  }
}
