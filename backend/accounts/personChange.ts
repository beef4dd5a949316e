import { DAY_MS } from '@/domain/venezuelaTime';

import { refuseFlood } from '../floods';
import type { World } from '../world';
import type { Account } from './account';

/**
 * How long the former address still counts, so that the owner has time to notice if somebody else
 * has changed it.
 */
const KEPT_MS = 7 * DAY_MS;

/**
 * Changes a person's details, in either mode. An address or phone that belongs to somebody else is
 * refused.
 */
export function changePerson(
  world: World,
  account: Account,
  changes: Partial<Account> & Pick<Account, 'name' | 'email' | 'phone'>,
): void {
  const { accounts, clock } = world;
  const { email, phone } = changes;
  // Limit these changes: every phone and document of an invited user is kept for good, so that it
  // counts only once. Refused changes count, too, since each tells whose phone has an account.
  refuseFlood(world, account.id, 'profile');
  // Two accounts may have the same phone in different spellings, from before these counted as the
  // same. Both keep it.
  accounts.refuseTaken({ email, ...(phone !== account.phone && { phone }) }, account);
  if (email === account.email) {
    accounts.update(account, changes);
    return;
  }
  // After several changes in a row, keep the address from before the first one.
  const kept = accounts.toRecover(account.email)?.email ?? account.email;
  const until = clock.now() + KEPT_MS;
  const formerEmail = kept && kept !== email ? { email: kept, until } : null;
  accounts.update(account, { ...changes, formerEmail });
  if (formerEmail) world.raise({ type: 'email-changed', account, former: kept });
}

/**
 * Gives an account its former address back, because somebody else has proved that they can read the
 * address to which it has recently changed.
 */
export function giveAddressBack(world: World, account: Account): void {
  const former = world.accounts.toRecover(account.email)?.email ?? '';
  world.accounts.update(account, { email: former, formerEmail: null });
  world.raise({ type: 'email-changed', account, former });
}
