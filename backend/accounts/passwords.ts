import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';

import type { Account } from './account';
import { FairQueue } from './fairQueue';

const KEY_BYTES = 32;
/** Each password takes a processor for a while, on which others wait for an answer. */
const queue = new FairQueue({ atOnce: 2, mostWaiting: 400 });

/** `caller` is who has to wait when many passwords come from there. */
export async function hashPassword(password: string, caller = ''): Promise<string> {
  const salt = randomBytes(16);
  return `${salt.toString('hex')}:${(await derive(password, salt, caller)).toString('hex')}`;
}

export async function isPassword(password: string, hash: string, caller = ''): Promise<boolean> {
  const [salt = '', key = ''] = hash.split(':');
  const derived = await derive(password, Buffer.from(salt, 'hex'), caller);
  return timingSafeEqual(derived, Buffer.from(key.padEnd(KEY_BYTES * 2, '0'), 'hex'));
}

/** Also says no when the password was changed while the answer was worked out. */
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
