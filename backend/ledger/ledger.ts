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

interface Account {
  cents: number;
  /** Oldest first. */
  entries: Entry[];
}

const EMPTY: Account = { cents: 0, entries: [] };

/** Only what somebody really has can leave these. */
const NEVER_BELOW_ZERO = /^(wallet|ride|payout)\//;

/** The money of the town. Balances follow from its entries alone, so that none can differ from them. */
export class Ledger {
  #entries: Records<Entry>;
  #accounts = new Map<Pot, Account>();

  constructor(
    private readonly clock: Clock,
    journal: Journal,
  ) {
    this.#entries = new Records('entry', journal);
    for (const entry of this.#entries.all().sort((a, b) => a.at - b.at)) this.#count(entry);
  }

  balance(pot: Pot): number {
    return (this.#accounts.get(pot) ?? EMPTY).cents;
  }

  /** All that came into a pot or left it, oldest first. */
  entriesOf(pot: Pot): readonly Entry[] {
    return (this.#accounts.get(pot) ?? EMPTY).entries;
  }

  find(id: string): Entry | undefined {
    return this.#entries.get(id);
  }

  /** Every pot with its balance; together they are always zero. */
  balances(): [Pot, number][] {
    return [...this.#accounts].map(([pot, { cents }]) => [pot, cents]);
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
    this.#accounts.clear();
  }

  #count(entry: Entry): void {
    this.#book(entry.from, entry, -entry.cents);
    this.#book(entry.to, entry, entry.cents);
  }

  #book(pot: Pot, entry: Entry, cents: number): void {
    const account = this.#accounts.get(pot) ?? { cents: 0, entries: [] };
    account.cents += cents;
    if (account.entries.at(-1) !== entry) account.entries.push(entry);
    this.#accounts.set(pot, account);
  }
}
