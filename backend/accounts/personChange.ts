import { DAY_MS } from '@/domain/venezuelaTime';

import { refuseFlood } from '../floods';
import type { World } from '../world';
import type { Account } from './account';

/** How long the former address counts: time enough to notice that somebody else has changed it. */
const KEPT_MS = 7 * DAY_MS;

/** What people say of themselves, in either mode. An address or phone of somebody else is refused. */
export function changePerson(
  world: World,
  account: Account,
  changes: Partial<Account> & Pick<Account, 'name' | 'email' | 'phone'>,
): void {
  const { accounts, clock } = world;
  const { email, phone } = changes;
  // Two people may have the same phone since before both ways to write it were one: each keeps it.
  accounts.refuseTaken({ email, ...(phone !== account.phone && { phone }) }, account);
  // Of whoever came by an invitation each phone and document is kept for good, so that it counts once.
  refuseFlood(world, account.id, 'profile');
  if (email === account.email) {
    accounts.update(account, changes);
    return;
  }
  // Of several changes in a row, the address before the first one.
  const kept = accounts.toRecover(account.email)?.email ?? account.email;
  const until = clock.now() + KEPT_MS;
  const formerEmail = kept && kept !== email ? { email: kept, until } : null;
  accounts.update(account, { ...changes, formerEmail });
  if (formerEmail) world.raise({ type: 'email-changed', account, former: kept });
}

/** Somebody else has shown that they read the address to which this account has changed lately. */
export function giveAddressBack(world: World, account: Account): void {
  const former = world.accounts.toRecover(account.email)?.email ?? '';
  world.accounts.update(account, { email: former, formerEmail: null });
  world.raise({ type: 'email-changed', account, former });
}
