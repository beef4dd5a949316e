import type { Clock } from '../clock';
import { notNow } from '../refusal';
import type { Journal } from '../store/journal';
import { Records } from '../store/records';

/**
 * Where money lies: the balance of an account, what a ride holds, a driver's account with Kelto (below 0
 * it is a debt), a payout on its way. Outside stand the bank, cash and Kelto itself.
 */
export type Pot =
  | `${'wallet' | 'ride' | 'driver' | 'payout'}/${string}`
  | 'bank'
  | 'cash'
  | 'kelto';

/** An amount that moved from one pot to another. It never changes. */
export interface Entry {
  /** What it was for, such as "hold/viaje-1": nothing is booked twice. */
  readonly id: string;
  readonly from: Pot;
  readonly to: Pot;
  readonly cents: number;
  readonly at: number;
}

const NEW_ENTRY: Omit<Entry, 'id' | 'from' | 'to' | 'cents' | 'at'> = {};

/** Those whose story somebody reads. */
type Followed = `${'wallet' | 'driver'}/${string}`;
const isFollowed = (pot: Pot): pot is Followed => /^(wallet|driver)\//.test(pot);

/** Few beside those of rides, and looked for by themselves. */
type Rare = 'payout' | 'charge' | 'gift';
const RARE = /^(payout|charge|gift)\//;

/** Only what somebody really has can leave these. */
const NEVER_BELOW_ZERO = /^(wallet|ride|payout)\//;

/** The money of the town. Balances follow from its entries alone, so that none can differ from them. */
export class Ledger {
  #entries: Records<Entry>;
  readonly #rare: (key: string) => readonly Entry[];
  /** Of every pot that isn't empty. */
  #balances = new Map<Pot, number>();
  /** Oldest first. */
  #stories = new Map<Pot, Entry[]>();

  constructor(
    private readonly clock: Clock,
    journal: Journal,
  ) {
    this.#entries = new Records('entry', journal, NEW_ENTRY);
    this.#rare = this.#entries.index(({ id, from, to }) => {
      const [kind] = RARE.exec(id) ?? [];
      return kind ? `${kind}${kind === 'payout/' ? from : to}` : null;
    });
    for (const entry of this.#entries.all().sort((a, b) => a.at - b.at)) this.#count(entry);
  }

  balance(pot: Pot): number {
    return this.#balances.get(pot) ?? 0;
  }

  /** All that came into a pot or left it, oldest first. */
  entriesOf(pot: Followed): readonly Entry[] {
    return this.#stories.get(pot) ?? [];
  }

  /** The same since a time, newest first. */
  entriesSince(pot: Followed, time: number): Entry[] {
    const entries = this.entriesOf(pot);
    const before = entries.findLastIndex(({ at }) => at < time);
    return entries.slice(before + 1).toReversed();
  }

  /** The payouts of a driver, or the charges or gifts that somebody got. */
  rareEntriesOf(kind: Rare, pot: Followed): readonly Entry[] {
    return this.#rare(`${kind}/${pot}`);
  }

  find(id: string): Entry | undefined {
    return this.#entries.get(id);
  }

  /** Every pot that isn't empty, with its balance; together they are always zero. */
  balances(): [Pot, number][] {
    return [...this.#balances];
  }

  /**
   * Moves an amount, once for each id. Together with it, in the same moment, change the record that it
   * belongs to: both are then written as one.
   */
  move(id: string, from: Pot, to: Pot, cents: number): void {
    if (this.#entries.get(id) || cents === 0) return;
    if (!Number.isSafeInteger(cents) || cents < 0) throw new Error(`${id} can't move ${cents}`);
    if (NEVER_BELOW_ZERO.test(from) && this.balance(from) < cents) {
      throw notNow('No tienes saldo suficiente.', 'INSUFFICIENT_BALANCE');
    }
    this.#count(this.#entries.add({ id, from, to, cents, at: this.clock.now() }));
  }

  clear(): void {
    this.#entries.clear();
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

  /** What is played of the past stands where it happened. */
  #tell(pot: Pot, entry: Entry): void {
    const entries = this.#stories.get(pot) ?? [];
    const before = entries.findLastIndex(({ at }) => at <= entry.at);
    entries.splice(before + 1, 0, entry);
    this.#stories.set(pot, entries);
  }
}
