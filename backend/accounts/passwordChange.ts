import type { World } from '../world';
import type { Account } from './account';
import type { Sessions } from './sessions';

/** Changes the password and signs out all devices. */
export function changePassword(
  { world, sessions }: { world: World; sessions: Sessions },
  account: Account,
  passwordHash: string,
): void {
  world.accounts.update(account, { passwordHash });
  // Raise the event first, since phones whose session has ended get no notifications.
  world.raise({ type: 'password-changed', account });
  sessions.end(...sessions.of(account.id));
}
