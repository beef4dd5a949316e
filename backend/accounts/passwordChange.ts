import type { World } from '../world';
import type { Account } from './account';
import { hashPassword } from './passwords';
import type { Sessions } from './sessions';

/** Every signed-in device has to show the new password. */
export async function changePassword(
  { world, sessions }: { world: World; sessions: Sessions },
  account: Account,
  password: string,
): Promise<void> {
  world.accounts.update(account, { passwordHash: await hashPassword(password) });
  sessions.end(...sessions.of(account.id));
  world.raise({ type: 'password-changed', account });
}
