import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';

import type { Account } from './account';
import { FairQueue } from './fairQueue';

const KEY_BYTES = 32;
/** Each password keeps a processor busy for a while, and other calls have to wait for it. */
const queue = new FairQueue({ atOnce: 2, mostWaiting: 400 });

/** If many passwords come from one `caller`, that caller has to wait. */
export async function hashPassword(password: string, caller = ''): Promise<string> {
  const salt = randomBytes(16);
  return `${salt.toString('hex')}:${(await derive(password, salt, caller)).toString('hex')}`;
}

export async function isPassword(password: string, hash: string, caller = ''): Promise<boolean> {
  const [salt = '', key = ''] = hash.split(':');
  const derived = await derive(password, Buffer.from(salt, 'hex'), caller);
  return timingSafeEqual(derived, Buffer.from(key.padEnd(KEY_BYTES * 2, '0'), 'hex'));
}

/** Also returns false if the password was changed during the check. */
export async function knowsPassword(
  account: Pick<Account, 'passwordHash'>,
  password: string,
  caller?: string,
): Promise<boolean> {
  const { passwordHash } = account;
  const isRight = await isPassword(password, passwordHash, caller);
  return isRight && account.passwordHash === passwordHash;
}

const derive = (password: string, salt: Buffer, caller: string) =>
  queue.run(
    caller,
    () =>
      new Promise<Buffer>((resolve, reject) => {
        scrypt(password, salt, KEY_BYTES, (error, key) => (error ? reject(error) : resolve(key)));
      }),
  );
