import type { World } from '../world';
import type { Account } from './account';
import type { Sessions } from './sessions';

/** Every signed-in device has to show the new password. */
export function changePassword(
  { world, sessions }: { world: World; sessions: Sessions },
  account: Account,
  passwordHash: string,
): void {
  world.accounts.update(account, { passwordHash });
  // The event comes first: no notice reaches a phone whose session has ended.
  world.raise({ type: 'password-changed', account });
  sessions.end(...sessions.of(account.id));
}
