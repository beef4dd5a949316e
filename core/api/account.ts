import { TOKEN_KEY } from '@/core/storage/keys';
import { getStoredItem } from '@/core/storage/secureItems';

import { accountOf } from './accessToken';
import { ApiError } from './errors';

/**
 * Somebody else has signed in on this phone since. What the account before had begun goes on under no other
 * one, and nobody is told: who reads the screen now has done nothing.
 */
export class AccountLeft extends ApiError {
  static readonly text = 'Otra cuenta ha iniciado sesión.';

  constructor() {
    super(421, AccountLeft.text);
  }
}

/** Nobody who is signed out, and no token that doesn't tell its account, is another one. */
export function mustBeSameAccount(before: string | null, now: string | null): void {
  const [owner, present] = [accountOf(before), accountOf(now)];
  if (owner && present && owner !== present) throw new AccountLeft();
}

const storedToken = () => getStoredItem(TOKEN_KEY).catch(() => null);

/** Remembers who is signed in. What it yields rejects once it is somebody else. */
export function rememberAccount(): () => Promise<void> {
  const owner = storedToken();
  return async () => mustBeSameAccount(await owner, await storedToken());
}
