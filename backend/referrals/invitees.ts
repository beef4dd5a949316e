import { createHmac } from 'node:crypto';

import { invitedWith } from '../accounts/account';
import type { Account } from '../accounts/account';
import type { Accounts } from '../accounts/accounts';
import { signInName } from '../accounts/accounts';
import { documentNumber } from '../accounts/personalFields';
import type { Journal } from '../store/journal';
import { Records } from '../store/records';

interface Detail {
  /** A hash, which says nothing without the service's key. */
  readonly id: string;
  /** The first account that had this detail. */
  readonly accountId: string;
}

/**
 * Remembers the e-mail addresses, phones and documents of invited people, so that each person
 * counts as invited only once. Each of these details belongs to the first account that had it, even
 * after it was changed or the account was deleted.
 */
export class Invitees {
  readonly #details: Records<Detail>;

  constructor(
    journal: Journal,
    private readonly secret: string,
  ) {
    this.#details = new Records('invitee', journal, { accountId: '' });
  }

  /** Notes the details that all accounts have now, and those that they change to. */
  follow(accounts: Accounts): void {
    const note = (account: Account) => this.#note(accounts, account);
    accounts.all().forEach(note);
    accounts.onChange(note);
  }

  clear(): void {
    this.#details.clear();
  }

  #note(accounts: Accounts, account: Account): void {
    if (account.isSimulated || !invitedWith(account)) return;
    const { id: accountId, firstPaidTripAt } = account;
    const hashes = this.#hashes(account);
    const isOthers = (id: string) => (this.#details.get(id)?.accountId ?? accountId) !== accountId;
    if (firstPaidTripAt === null && hashes.some(isOthers)) {
      accounts.update(account, { referredBy: '' });
      return;
    }
    for (const id of hashes) if (!this.#details.get(id)) this.#details.add({ id, accountId });
  }

  #hashes(account: Account): string[] {
    const { phone, documentId, application, driver } = account;
    // After a change of address, use the former one until the owner has proved that they can read
    // the new one, which may belong to somebody who registers later.
    const { email } = account.formerEmail ?? account;
    const documents = [documentId, application?.personal.documentId, driver?.documentId]
      .map((text = '') => documentNumber(text))
      .filter(Boolean);
    const names = [email, phone].map(signInName).filter(Boolean);
    const details = new Set([...names, ...documents.map((number) => `documento/${number}`)]);
    return [...details].map((detail) =>
      createHmac('sha256', this.secret).update(`invitee/${detail}`).digest('hex'),
    );
  }
}
