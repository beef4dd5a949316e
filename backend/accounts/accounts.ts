import type { Clock } from '../clock';
import { notNow } from '../refusal';
import type { Journal } from '../store/journal';
import { Records } from '../store/records';
import { newAccount } from './account';
import type { Account } from './account';

interface Reachable {
  email?: string;
  phone?: string;
}

/** All accounts, by id. Those of real people can also be found by their e-mail address or phone. */
export class Accounts extends Records<Account> {
  readonly #withEmail: (email: string) => readonly Account[];
  readonly #withFormerEmail: (email: string) => readonly Account[];
  readonly #withPhone: (digits: string) => readonly Account[];

  constructor(
    journal: Journal,
    private readonly clock: Clock,
  ) {
    super('account', journal, newAccount);
    this.#withEmail = this.index(({ isSimulated, email }) => (isSimulated ? null : email));
    this.#withFormerEmail = this.index(({ formerEmail }) => formerEmail?.email);
    this.#withPhone = this.index(({ isSimulated, phone }) =>
      isSimulated ? null : phoneDigits(phone),
    );
  }

  /** An account that somebody can be signed in to. Simulated and deleted accounts don't count. */
  person(id: string): Account | undefined {
    const account = this.get(id);
    return account?.isSimulated ? undefined : account;
  }

  find(emailOrPhone: string): Account | undefined {
    const name = signInName(emailOrPhone);
    return (name.includes('@') ? this.#withEmail(name) : this.#withPhone(name))[0];
  }

  /**
   * Finds the account for a password reset by its current or former address. The code goes to the
   * former one while it is kept, so that nobody can take over an account by changing its address.
   */
  toRecover(email: string): { account: Account; email: string } | undefined {
    const [account] = [...this.#withEmail(email), ...this.#stillWith(email)];
    if (!account) return undefined;
    const { formerEmail } = account;
    const isKept = formerEmail !== null && this.#stillWith(formerEmail.email).includes(account);
    return { account, email: isKept ? formerEmail.email : account.email };
  }

  /**
   * The account that has recently changed to this address. Its owner hasn't proved yet that they
   * can read it.
   */
  newlyWith(email: string): Account | undefined {
    return this.#withEmail(email).find((account) => this.toRecover(email)?.email !== account.email);
  }

  /** The accounts that had this address until some days ago. */
  #stillWith(email: string): readonly Account[] {
    const now = this.clock.now();
    return this.#withFormerEmail(email).filter(
      ({ formerEmail }) => now < (formerEmail?.until ?? 0),
    );
  }

  /** Which of the two another account already has, as the Spanish word for the message. */
  taken({ email, phone }: Reachable, self?: Account): 'correo' | 'teléfono' | null {
    const isOther = (account: Account) => account !== self;
    const owners = (address: string) => [...this.#withEmail(address), ...this.#stillWith(address)];
    if (email && owners(email.toLowerCase()).some(isOther)) return 'correo';
    if (phone && this.#withPhone(phoneDigits(phone)).some(isOther)) return 'teléfono';
    return null;
  }

  refuseTaken(person: Reachable, self?: Account): void {
    const taken = this.taken(person, self);
    if (!taken) return;
    const way = self ? 'Usa otro.' : 'Usa otro o inicia sesión con él.';
    throw notNow(`Ese ${taken} ya tiene una cuenta Kelto. ${way}`);
  }
}

/** Returns the same text for all the ways in which people write an e-mail address or phone. */
export const signInName = (emailOrPhone: string): string =>
  emailOrPhone.includes('@') ? emailOrPhone.trim().toLowerCase() : phoneDigits(emailOrPhone);

/** "+58 414-1234567", "+58 0414-1234567" and "0414 1234567" are the same phone. */
function phoneDigits(text: string): string {
  return text
    .replace(/\D/g, '')
    .replace(/^(00)?58(?=0?\d{10}$)/, '')
    .replace(/^0/, '');
}
