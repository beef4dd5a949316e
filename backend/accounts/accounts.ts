import { notNow } from '../refusal';
import type { Account } from './account';

/** Every account of the service, found by its id, e-mail or phone. */
export class Accounts {
  #byId = new Map<string, Account>();

  constructor(private readonly changed: () => void = () => {}) {}

  all(): Account[] {
    return [...this.#byId.values()];
  }

  get(id: string): Account | undefined {
    return this.#byId.get(id);
  }

  find(emailOrPhone: string): Account | undefined {
    const text = emailOrPhone.trim();
    const email = text.toLowerCase();
    const phone = phoneDigits(text);
    return this.all().find(
      (account) =>
        account.email === email ||
        (!text.includes('@') && phone.length >= 7 && phoneDigits(account.phone) === phone),
    );
  }

  add(account: Account): Account {
    this.#byId.set(account.id, account);
    this.changed();
    return account;
  }

  /** Every change of an account goes through here, so that none is lost with a restart. */
  update(account: Account, changes: Partial<Omit<Account, 'id'>>): void {
    Object.assign(account, changes);
    this.changed();
  }

  refuseTaken({ email, phone }: { email?: string; phone?: string }, self?: Account): void {
    const isOther = (found: Account | undefined) => found !== undefined && found !== self;
    if (email && isOther(this.find(email))) throw notNow('Ese correo ya tiene una cuenta Kelto.');
    if (phone && isOther(this.find(phone))) throw notNow('Ese teléfono ya tiene una cuenta Kelto.');
  }

  clear(): void {
    this.#byId.clear();
  }
}

/** "+58 414-1234567" and "0414 1234567" are one phone. */
function phoneDigits(text: string): string {
  return text
    .replace(/\D/g, '')
    .replace(/^(00)?58(?=\d{10}$)/, '')
    .replace(/^0/, '');
}
