import { createHmac } from 'node:crypto';

import { signInName } from '../accounts/accounts';
import type { Journal } from '../store/journal';
import { Records } from '../store/records';

interface Contact {
  email: string;
  phone: string;
}

/**
 * Who had come by an invitation and has left: each person counts once as invited. All that is kept of
 * them is a hash of e-mail and phone, which says nothing without the service's key.
 */
export class Invitees {
  readonly #gone: Records<{ id: string }>;

  constructor(
    journal: Journal,
    private readonly secret: string,
  ) {
    this.#gone = new Records('invitee', journal, {});
  }

  remember(contact: Contact): void {
    for (const id of this.#hashes(contact)) this.#gone.add({ id });
  }

  isKnown(contact: Contact): boolean {
    return this.#hashes(contact).some((id) => this.#gone.get(id));
  }

  clear(): void {
    this.#gone.clear();
  }

  #hashes({ email, phone }: Contact): string[] {
    return [email, phone]
      .map(signInName)
      .filter(Boolean)
      .map((name) => createHmac('sha256', this.secret).update(`invitee/${name}`).digest('hex'));
  }
}
