import { TOKEN_KEY } from '@/core/storage/keys';
import { getStoredItem } from '@/core/storage/secureItems';

import { accountOf } from './accessToken';
import { ApiError } from './errors';

/**
 * Another account has signed in on this phone since the call began. The call isn't sent for that
 * account, and its failure isn't shown, because the person who now uses the app has done nothing.
 */
export class AccountLeft extends ApiError {
  static readonly text = 'Otra cuenta ha iniciado sesión.';

  constructor() {
    super(421, AccountLeft.text);
  }
}

/** Throws if the two tokens name different accounts. Either may be missing or name none. */
export function mustBeSameAccount(before: string | null, now: string | null): void {
  const [owner, present] = [accountOf(before), accountOf(now)];
  if (owner && present && owner !== present) throw new AccountLeft();
}

const storedToken = () => getStoredItem(TOKEN_KEY).catch(() => null);

/** Remembers who is signed in. Returns a check that rejects once somebody else is. */
export function rememberAccount(): () => Promise<void> {
  const owner = storedToken();
  return async () => mustBeSameAccount(await owner, await storedToken());
}
