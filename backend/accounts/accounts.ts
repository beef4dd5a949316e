import { notNow } from '../refusal';
import type { Journal } from '../store/journal';
import { Records } from '../store/records';
import { newAccount } from './account';
import type { Account } from './account';

/** Every account of the service, found by its id; real people also by their e-mail or phone. */
export class Accounts extends Records<Account> {
  constructor(journal: Journal) {
    super('account', journal, newAccount);
  }

  /** Somebody who can be signed in. The town's own people can't, nor can anybody who has left. */
  person(id: string): Account | undefined {
    const account = this.get(id);
    return account?.isSimulated ? undefined : account;
  }

  find(emailOrPhone: string): Account | undefined {
    const text = emailOrPhone.trim();
    const email = text.toLowerCase();
    const phone = phoneDigits(text);
    return this.all().find(
      (account) =>
        !account.isSimulated &&
        (account.email === email ||
          (!text.includes('@') && phone.length >= 7 && phoneDigits(account.phone) === phone)),
    );
  }

  refuseTaken({ email, phone }: { email?: string; phone?: string }, self?: Account): void {
    const isOther = (found: Account | undefined) => found !== undefined && found !== self;
    if (email && isOther(this.find(email))) throw notNow('Ese correo ya tiene una cuenta Kelto.');
    if (phone && isOther(this.find(phone))) throw notNow('Ese teléfono ya tiene una cuenta Kelto.');
  }
}

/** "+58 414-1234567" and "0414 1234567" are one phone. */
function phoneDigits(text: string): string {
  return text
    .replace(/\D/g, '')
    .replace(/^(00)?58(?=\d{10}$)/, '')
    .replace(/^0/, '');
}
