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

/** Every account of the service, found by its id; real people also by their e-mail or phone. */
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

  /** Somebody who can be signed in. The town's own people can't, nor can anybody who has left. */
  person(id: string): Account | undefined {
    const account = this.get(id);
    return account?.isSimulated ? undefined : account;
  }

  find(emailOrPhone: string): Account | undefined {
    const name = signInName(emailOrPhone);
    return (name.includes('@') ? this.#withEmail(name) : this.#withPhone(name))[0];
  }

  /**
   * Whose forgotten password is meant, by any of their addresses, and to which one its code goes: whoever
   * held the phone for a minute and changed the address doesn't get it.
   */
  toRecover(email: string): { account: Account; email: string } | undefined {
    const [account] = [...this.#withEmail(email), ...this.#stillWith(email)];
    if (!account) return undefined;
    const { formerEmail } = account;
    const isKept = formerEmail !== null && this.#stillWith(formerEmail.email).includes(account);
    return { account, email: isKept ? formerEmail.email : account.email };
  }

  /** Who has changed to this address lately: they haven't shown yet that they read it. */
  newlyWith(email: string): Account | undefined {
    return this.#withEmail(email).find((account) => this.toRecover(email)?.email !== account.email);
  }

  /** Who had this address until some days ago. */
  #stillWith(email: string): readonly Account[] {
    const now = this.clock.now();
    return this.#withFormerEmail(email).filter(
      ({ formerEmail }) => now < (formerEmail?.until ?? 0),
    );
  }

  /** Which of both somebody else has already, as people call it. */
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

/** One for all the ways in which people write their e-mail address or phone. */
export const signInName = (emailOrPhone: string): string =>
  emailOrPhone.includes('@') ? emailOrPhone.trim().toLowerCase() : phoneDigits(emailOrPhone);

/** "+58 414-1234567", "+58 0414-1234567" and "0414 1234567" are one phone. */
function phoneDigits(text: string): string {
  return text
    .replace(/\D/g, '')
    .replace(/^(00)?58(?=0?\d{10}$)/, '')
    .replace(/^0/, '');
}
