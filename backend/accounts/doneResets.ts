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
  /**
   * Whether somebody is trying a password right now, or has tried a wrong one. Somebody who knows
   * only the code gets one guess.
   */
  isSpent: boolean;
}

/**
 * Passwords that were reset with a code in the last minutes. If the answer was lost, the app sends
 * the same code and password again. That must succeed, although the code has been used.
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

  /** The account whose password was reset with this code and this password. */
  async find({ email, code, password }: Shown, caller: string): Promise<Account | undefined> {
    const done = this.#done.get(email);
    if (!done || done.code !== code.trim() || done.isSpent) return undefined;
    done.isSpent = true;
    done.isSpent = !(await isPassword(password, done.passwordHash, caller));
    const isSame = !done.isSpent && done.account.passwordHash === done.passwordHash;
    return isSame ? done.account : undefined;
  }
}
