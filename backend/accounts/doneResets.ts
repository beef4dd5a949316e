import type { Clock } from '../clock';
import type { Account } from './account';
import { isPassword } from './passwords';

const REPEAT_MS = 5 * 60_000;

interface Shown {
  email: string;
  code: string;
  password: string;
}

interface Done {
  code: string;
  account: Account;
  passwordHash: string;
  /** Somebody is trying a password, or has tried a wrong one: who knows the code alone has one guess. */
  isSpent: boolean;
}

/**
 * Passwords that were replaced by code a moment ago. When the answer was lost, the same code comes again with
 * the same password: its owner must not read that it has run out.
 */
export class DoneResets {
  readonly #done = new Map<string, Done>();

  constructor(private readonly clock: Clock) {}

  add({ email, code }: Shown, account: Account): void {
    const { passwordHash } = account;
    const done = { code: code.trim(), account, passwordHash, isSpent: false };
    this.#done.set(email, done);
    this.clock.after(REPEAT_MS, () => this.#done.get(email) === done && this.#done.delete(email));
  }

  /** The account whose password was replaced with this code and this password. */
  async find({ email, code, password }: Shown, caller: string): Promise<Account | undefined> {
    const done = this.#done.get(email);
    if (!done || done.code !== code.trim() || done.isSpent) return undefined;
    done.isSpent = true;
    done.isSpent = !(await isPassword(password, done.passwordHash, caller));
    const isSame = !done.isSpent && done.account.passwordHash === done.passwordHash;
    return isSame ? done.account : undefined;
  }
}
